#include "src/battle/obstacles/DropBlock.h"

#include "src/battle/GameMap.h"
#include "src/battle/Signals.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "tables/Tables.h"

namespace {
constexpr float CAUGHT = 1.1f * CELL;
}

DropBlock::DropBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, bool goesOnce)
    : ArmatureBlock(battle, row, corner, battle.blocks->hpOf(row)), IsDie(goesOnce), mHome(node->position()) {
    canBeAttacked = false;
    if (!IsDie) { // something keeps its place
        const auto marker = make<Armature>(row.ModelID);
        marker->setPosition(mHome);
        marker->play("Lengque");
        battle.blocks->layer->add(marker, -1);
    }
    if (battle.preview) return;
    const auto mine = [this](auto handle) {
        return [=, this](const Touch& touch) {
            if (touch.finger == mFinger) handle(touch);
        };
    };
    node->setTouch({.began = [this](const Touch& touch) { return touched(touch); },
                    .moved = mine([this](const Touch& touch) {
                        node->setPosition(MapPoint::fromWindow(touch.at).inMapLayer());
                        node->setZ(ABOVE_ALL);
                    }),
                    .ended = mine([this](const Touch& touch) {
                        letGo();
                        drop(MapPoint::fromWindow(touch.at));
                    }),
                    .cancelled = mine([this](const Touch&) {
                        letGo();
                        node->setZ(0);
                        node->setPosition(mDragStart);
                    })});
}

// --- In the player's hand ---

Claim DropBlock::touched(const Touch& touch) {
    if (!mBattle.takesOrders() || mFinger || mState != State::Idle || !mArmature.containsWindow(touch.at))
        return Claim::Ignore;
    mBattle.towerSelect->hideTowerSelect();
    mFinger = touch.finger;
    mDragStart = node->position();
    return Claim::Take;
}

void DropBlock::drop(MapPoint place) {
    node->setZ(0);
    Grid* const cell = mBattle.map->getGrid(place);
    if (!cell || !accepts(*cell)) return node->setPosition(mDragStart);
    engine().events.send(MSG_TRAP);
    changeState(*cell);
    if (IsDie) leaveCells();
}

bool DropBlock::suits(const Grid& cell) const { return cell.type == GridType::Road; }

bool DropBlock::accepts(const Grid& cell) const {
    if (!mBattle.isShowMonster && cell.getID() != lessonCell()) return false;
    if (&cell == grid) return true;
    return suits(cell) && cell.gridY > 1 && cell.gridY < MAP_ROWS && !mBattle.blocks->traps.isReserved(cell);
}

// --- On the road ---

void DropBlock::changeState(Grid& cell) {
    if (&cell != grid) {
        leaveGrid();
        grid = &cell;
        if (cell.type == GridType::Build) cell.setBlock(this); // no tower can be built there meanwhile
    }
    node->setPosition(cell.getPosition().inMapLayer());
    arm();
}

void DropBlock::enter(State state) {
    mState = state;
    mArmature.bone("grip").setVisible(state == State::Idle); // the sign that it can be dragged
}

void DropBlock::leaveGrid() {
    if (grid && grid->getBlock() == this) grid->setBlock(nullptr);
    grid = nullptr;
}

bool DropBlock::catches(Monster& monster) const {
    Grip& grip = mBattle.blocks->traps.grip;
    if (distance(monster.getPosition(), getPosition()) >= CAUGHT || grip.holds(monster)) return false;
    const Grid* const cell = mBattle.map->getGrid(monster.getPosition());
    if (cell == grid) {
        int point = monster.way.mCurPoint - 1;
        if (mBattle.map->getPathGrid(monster.way.mPath, point) == grid) --point;
        monster.standOn(std::max(point, 1));
    } else {
        const MapPoint ahead = monster.getPosition() + step(monster.getMoveDirection()) * CELL;
        if (!monster.isNextGrid(grid->getID()) || mBattle.map->getGrid(ahead) != grid) return false;
    }
    grip.seize(monster);
    return true;
}

double DropBlock::damage(Formula::Blow blow, double hp) const {
    return Formula::getBombABlockHurt(blow, hp, mBattle.level.ID, csv.Damage);
}

void DropBlock::spent() {
    bombEffect();
    goHome();
}

void DropBlock::goHome() {
    leaveGrid();
    enter(State::Spent);
    if (IsDie) {
        leaveCells();
        mBattle.kills->fallen();
        return mBattle.blocks->remove(*this);
    }
    node->setPosition(mHome);
    node->setZ(0);
    mArmature.play(csv.CoolingAct);
}

// --- Figure and sound ---

void DropBlock::ended(const std::string& animation) {
    if (animation == csv.TriggerIdle) {
        spent();
    } else if (animation == csv.CoolingAct) {
        enter(State::Idle);
        mArmature.play(csv.IdleAct);
    }
}

void DropBlock::frame(const std::string& event) {
    if (event == "onSoundCB") playEffect();
    if (event == "onChushengCB" && !mBattle.isOver()) engine().audio.playEffect("music/ObstacleCD.mp3");
}

void DropBlock::playEffect() const {
    const EffectRow* const row = tables().MonsterEffectCsv.find(csv.ID);
    if (mIsPlaySound && row) engine().audio.playEffect(row->soundFile());
}

void DropBlock::bombEffect() const {
    FrameHandlers handlers;
    if (csv.IsInteractionOrNot == BlockKind::Bomb)
        handlers.emplace_back("onSoundCB", [trap = Ref(this)] { trap->playEffect(); });
    const auto end = [trap = Ref(this)](Armature& burst, Movement, const std::string&) {
        trap->burstEnds();
        burst.remove();
    };
    const auto burst = createCCSEffect(csv.Animation2, std::move(handlers), end, false);
    burst->setScale(node->scaleX());
    burst->setPosition(grid->getPosition().inMapLayer());
    mBattle.under->add(burst, 500);
}
