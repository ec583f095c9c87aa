#include "src/battle/obstacles/MoveBlock.h"

#include "src/battle/GameMap.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSell.h"
#include "tables/Tables.h"

namespace {
constexpr double SPEED = 120; ///< points a second
constexpr int RAIL_SOUND = 1;
}

MoveBlock::MoveBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, int rail)
    : ArmatureBlock(battle, row, corner, 0), mRail(rail) {
    if (battle.preview) return;
    node->setTouch({.began =
                        [this](const Touch& touch) {
                            return mBattle.takesOrders() && !mTower && mArmature.containsWindow(touch.at)
                                       ? Claim::Take
                                       : Claim::Ignore;
                        },
                    .ended = [this](const Touch&) { pull(); }});
    node->onUpdate([this](double seconds) {
        if (mTower) ride(seconds);
    });
    node->onExit([this] { stop(); }); // its sound has no end of its own
}

Grid& MoveBlock::cell(size_t number) const {
    const std::vector<int>& rail = mBattle.map->rails().at(mRail);
    return *mBattle.map->getGrid(rail.at(mBack ? rail.size() - 1 - number : number));
}

size_t MoveBlock::last() const { return mBattle.map->rails().at(mRail).size() - 1; }

void MoveBlock::pull() {
    mBattle.towerSell->hideTowerSell();
    const auto cart = std::ranges::find(mBattle.blocks->towerPosAll, mRail, &RailTowerPos::path);
    if (mTower || cart == mBattle.blocks->towerPosAll.end()) return;
    Tower* const tower = cell(0).getTower();
    if (!tower || tower->isTaken()) return;
    mTower = tower;
    mCart = cart->bg;
    mWay = 0;
    if (!mBack) { // only the way back goes on with the last burst
        mBurst = 0;
        mLongNext = true;
    }
    cell(0).type = GridType::Road; // nothing can be built there while it is away
    mArmature.play(csv.TriggerIdle);
    engine().audio.playEffect(tables().MonsterEffectCsv.at(csv.ID).soundFile());
    node->run(sequence(delay(1), call([this] { playRail(); })), RAIL_SOUND);
    mBattle.mission->judgeUseComplete(MissionType::UseBlocks);
}

void MoveBlock::playRail() {
    const char* const sound = csv.ID == "Level2_Alien_1ob1" ? "Level2_UFO_1ob" : "Level1_rail_1ob1";
    if (const EffectRow* row = tables().MonsterEffectCsv.find(sound))
        mSound = engine().audio.playEffect(row->soundFile(), true);
}

void MoveBlock::ride(double seconds) {
    if (mBattle.isOver()) return stop();
    if (!mTower->alive() || mTower->isTaken()) return breakOff();
    if (mBurst <= 0) {
        mBurst = double(mBattle.random.range(1, 2)) + (mLongNext ? 10 : 0);
        mLongNext = !mLongNext;
        return;
    }
    const double distance = std::min(SPEED * seconds, mBurst);
    mBurst -= distance;
    moveTo(mWay + float(distance));
    if (mWay >= float(last()) * CELL) arrive();
}

void MoveBlock::moveTo(float way) {
    mWay = std::min(way, float(last()) * CELL);
    const size_t passed = std::min(size_t(mWay / CELL), last() - 1);
    const MapPoint from = cell(passed).getPosition(), to = cell(passed + 1).getPosition();
    const MapPoint place = from + (to - from) * (mWay / CELL - float(passed));
    if (!mTower->kind->isAway()) mTower->setPosition(place);
    mTower->node->setZ(MAP_ROWS - mBattle.map->getGrid(place)->gridY); // lower ones in front
    mCart->setPosition(place.inMapLayer());
}

void MoveBlock::arrive() {
    Grid &from = cell(0), &to = cell(last());
    from.setTower(nullptr);
    to.setTower(mTower.get());
    to.type = GridType::Tower;
    mBack = !mBack;
    stop();
    mTower = nullptr;
    mArmature.play(csv.IdleAct);
}

void MoveBlock::breakOff() {
    Grid& from = cell(0);
    mCart->setPosition(from.getPosition().inMapLayer());
    from.type = from.getTower() ? GridType::Tower : GridType::Build;
    stop();
    mTower = nullptr;
    mArmature.play(csv.IdleAct);
}

void MoveBlock::stop() {
    node->stopAction(RAIL_SOUND);
    engine().audio.stopEffect(std::exchange(mSound, 0));
}
