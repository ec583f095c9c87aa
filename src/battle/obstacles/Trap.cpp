#include "src/battle/obstacles/Trap.h"

#include "src/battle/GameMap.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/tables/Tables.h"

namespace {
constexpr double IN_HAND = 10000; ///< above all other obstacles
constexpr float CAUGHT = 1.1f * CELL;
}

Trap::Trap(Battle& battle, const ObstacleRow& row, const Grid& corner, bool once)
    : ArmatureBlock(battle, row, corner, battle.blocks->hpOf(row)), goesOnce(once), mHome(node->position()) {
    canBeAttacked = false;
    if (!goesOnce) { // something keeps its place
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
                        node->setZ(IN_HAND);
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

Claim Trap::touched(const Touch& touch) {
    if (mFinger || mState != State::Idle || !mArmature.containsWindow(touch.at)) return Claim::Ignore;
    mBattle.towerSelect->hideTowerSelect();
    mFinger = touch.finger;
    mDragStart = node->position();
    return Claim::Take;
}

void Trap::drop(MapPoint place) {
    node->setZ(0);
    Grid* const cell = mBattle.map->getGrid(place);
    if (!cell || !accepts(*cell)) return node->setPosition(mDragStart);
    engine().events.send("GuildMessageDropBlock");
    putOn(*cell);
    if (goesOnce) leaveCells();
}

bool Trap::suits(const Grid& cell) const { return cell.type == GridType::Road; }

bool Trap::accepts(const Grid& cell) const {
    if (!mBattle.isShowMonster && cell.getID() != lessonCell()) return false;
    if (&cell == grid) return true;
    return suits(cell) && cell.gridY > 1 && cell.gridY < MAP_ROWS && !mBattle.blocks->traps.isReserved(cell);
}

// --- On the road ---

void Trap::putOn(Grid& cell) {
    if (&cell != grid) {
        leaveGrid();
        grid = &cell;
        if (cell.type == GridType::Build) cell.setBlock(this); // no tower can be built there meanwhile
    }
    node->setPosition(cell.getPosition().inMapLayer());
    arm();
}

void Trap::enter(State state) {
    mState = state;
    mArmature.bone("grip").setVisible(state == State::Idle); // the sign that it can be dragged
}

void Trap::leaveGrid() {
    if (grid && grid->getBlock() == this) grid->setBlock(nullptr);
    grid = nullptr;
}

bool Trap::holds(Monster& monster) const {
    if (monster.isTrapped || distance(monster.getPosition(), getPosition()) >= CAUGHT) return false;
    const Grid* const cell = mBattle.map->getGrid(monster.getPosition());
    if (cell == grid) {
        int point = monster.way.mCurPoint - 1;
        if (mBattle.map->getPathGrid(monster.way.mPath, point) == grid) --point;
        monster.standOn(std::max(point, 1));
    } else {
        const MapPoint ahead = monster.getPosition() + step(monster.getMoveDirection()) * CELL;
        if (!monster.isNextGrid(grid->getID()) || mBattle.map->getGrid(ahead) != grid) return false;
    }
    monster.isTrapped = true;
    monster.stopMoving();
    return true;
}

void Trap::spent() {
    bombEffect();
    goHome();
}

void Trap::goHome() {
    leaveGrid();
    enter(State::Spent);
    if (goesOnce) {
        leaveCells();
        mBattle.kills->fallen();
        return mBattle.blocks->remove(*this);
    }
    node->setPosition(mHome);
    node->setZ(0);
    mArmature.play(csv.CoolingAct);
}

// --- Figure and sound ---

void Trap::ended(const std::string& animation) {
    if (animation == csv.TriggerIdle) {
        spent();
    } else if (animation == csv.CoolingAct) {
        enter(State::Idle);
        mArmature.play(csv.IdleAct);
    }
}

void Trap::frame(const std::string& event) {
    if (event == "onSoundCB") playEffect();
    if (event == "onChushengCB" && !mBattle.isOver()) engine().audio.playEffect("music/ObstacleCD.mp3");
}

void Trap::playEffect() const {
    const EffectRow* const row = tables().MonsterEffectCsv.find(csv.ID);
    if (mIsPlaySound && row) engine().audio.playEffect(row->soundFile());
}

void Trap::bombEffect() const {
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
