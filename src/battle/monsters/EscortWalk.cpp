#include "src/battle/monsters/EscortWalk.h"

#include "src/battle/Battle.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/Formula.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"

Ref<Armature> EscortWalk::spawnFlash(MapPoint place) {
    const auto flash = loadArmature("Eff/All/Monster_E_Spawn/Monster_E_Spawn.ExportJson");
    flash->setPosition(place.inMapLayer());
    flash->setSpeed(0.5f); // calm, for some stay all the time
    flash->play(0, true);
    return flash;
}

EscortWalk::EscortWalk(Battle& battle, TerminalMng& goal)
    : mBattle(battle), mGoal(goal), mWay(*battle.map, 1, 1), mSpeed(Formula::ESCORT_SPEED) {
    const MapPoint end = battle.map->getEndGrid(1).getPosition();
    battle.under->add(spawnFlash(end), Global::UNDER_ZORDER_TERMINAL + 2);
    place();
    if (battle.preview) return; // there she stands where she will begin
    goal.play("Run_");
    for (const auto& [cell, figure, life] : goal.goals()) {
        figure->setVisible(false);
        life->setVisible(false);
    }
}

bool EscortWalk::monsterLimit() {
    if (!mHeadStart || mReached < Formula::ESCORT_HEAD_START) return mHeadStart;
    mHeadStart = false;
    if (!stops.empty()) stops.front().playSpawn();
    return false;
}

void EscortWalk::moveAct(double seconds) {
    const bool shown = mPassed > 0.5;
    if (shown && !mFlash && mPassed < 1.6) appear();
    if (mPassed > 1.6) {
        if (mFlash) std::exchange(mFlash, nullptr)->remove();
        catchMonsters();
    }
    mPassed += seconds;
    if (shown) visit(seconds);
    if (mStep == Step::Arrive || mStep == Step::Leave) walk(mSpeed * seconds);
}

void EscortWalk::appear() {
    mFlash = spawnFlash(mWay.mPos);
    mBattle.under->add(mFlash, Global::UNDER_ZORDER_TERMINAL + 2);
    for (const auto& [cell, figure, life] : mGoal.goals()) {
        figure->setVisible(true);
        life->setVisible(true);
    }
}

void EscortWalk::place() {
    const Point here = mWay.mPos.inMapLayer();
    for (const auto& [cell, figure, life] : mGoal.goals()) {
        figure->setPosition(here);
        life->setPosition(here);
    }
    if (mFlash) mFlash->setPosition(here);
}

void EscortWalk::catchMonsters() {
    const Grid* cell = mBattle.map->getGrid(mWay.mPos);
    const MapPoint ahead = step(mWay.mMoveDirection);
    for (Monster& monster : *mBattle.monsters) {
        const MapPoint away = monster.getPosition() - mWay.mPos;
        const bool inFront = away.x * ahead.x + away.y * ahead.y >= 0 && away.x * ahead.y == away.y * ahead.x;
        if (!monster.alive() || !inFront || mBattle.map->getGrid(monster.getPosition()) != cell) continue;
        monster.leak();
        mSpeed -= 2;
    }
}

void EscortWalk::visit(double seconds) {
    if (!mStop) {
        const Grid* const cell = mBattle.map->getGrid(mWay.mPos);
        const auto here = std::ranges::find_if(stops, [&](const Stop& stop) {
            return &stop != &stops.front() && !stop.visited && cell && stop.cell == cell->getID();
        });
        if (here == stops.end()) return;
        here->visited = true;
        mStop = &*here;
    }
    const auto go = [this](Step next, const char* animation) {
        mStep = next;
        mStepTime = 0;
        mGoal.play(animation);
    };
    mStepTime += seconds;
    switch (mStep) {
    case Step::Arrive:
        go(Step::Rest, "Idle2_");
        mBattle.gold += Formula::ESCORT_GOLD;
        showMoney(*mBattle.under, mWay.mPos.inMapLayer(), Formula::ESCORT_GOLD);
        mBattle.towerSelect->endCoolDowns();
        break;
    case Step::Rest:
        if (mStepTime >= Formula::ESCORT_REST_SECONDS) go(Step::Gather, "Energy_");
        break;
    case Step::Gather:
        if (mStepTime < 1) break;
        go(Step::Leave, "Run_");
        mReached = 0;
        break;
    case Step::Leave:
        if (mReached < Formula::ESCORT_HEAD_START) break;
        std::exchange(mStop, nullptr)->playSpawn();
        mStep = Step::Arrive;
        break;
    }
}

void EscortWalk::walk(double distance) {
    if (mBurst <= 0) {
        mShortBurst = !mShortBurst;
        mBurst = double(mBattle.random.range(1, 2)) + (mShortBurst ? 0 : 10);
        return;
    }
    distance = std::min(distance, mBurst);
    mBurst -= distance;
    const bool goesOn = mWay.moveForward(distance, [this] { ++mReached; });
    place();
    if (goesOn) return;
    for (const TerminalMng::Goal& goal : mGoal.goals()) goal.figure->stop();
    if (mGoal.HP > 0) mBattle.gameOver(true, mWay.mPos + MapPoint{0, 200});
}
