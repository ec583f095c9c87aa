#include "src/battle/TouchLayer.h"

#include "src/battle/Control.h"
#include "src/battle/GameMap.h"
#include "src/battle/Signals.h"
#include "src/battle/SkillControl.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/battle/towers/TowerSell.h"

namespace {
constexpr double TREMBLE_SECONDS = 0.1; ///< a finger that comes back sooner has only trembled

/// The first and the last row carry bars and buttons.
bool isPlayArea(MapPoint place) {
    return place.x >= 0 && place.x <= MAP_COLUMNS * CELL && place.y >= CELL
           && place.y <= (MAP_ROWS - 1) * CELL;
}
}

TouchLayer::TouchLayer(Battle& battle) : mBattle(battle) {
    const auto mine = [this](void (TouchLayer::*handle)(const Touch&)) {
        return [=, this](const Touch& touch) {
            if (touch.finger == mFinger) (this->*handle)(touch);
        };
    };
    mLayer->setTouch({.began = [this](const Touch& touch) { return began(touch); },
                      .moved = mine(&TouchLayer::moved),
                      .ended = mine(&TouchLayer::ended),
                      .cancelled = mine(&TouchLayer::cancelled)});
    battle.under->add(mLayer, -1);
}

void TouchLayer::drop() {
    mFinger.reset();
    mBattle.skills->hideRange();
}

Tower* TouchLayer::tower() const { return mGrid->getTower(); }

Claim TouchLayer::began(const Touch& touch) {
    if (mFinger) return Claim::Ignore;
    const MapPoint place = MapPoint::fromWindow(touch.at);
    Grid* const grid = mBattle.map->getGrid(place);

    // The touch that closes the build menu does nothing else; the other menu may move on to another tower.
    const Tower* const shown = mBattle.towerSell->tower();
    mOpensMenu = !mBattle.towerSelect->hideTowerSelect() && !(shown && grid && grid->getTower() == shown);
    mBattle.towerSell->hideTowerSell();
    if (!grid) return Claim::Ignore;
    if (engine().device.getRunningMode() == 1 && grid == &mBattle.map->getEndGrid(1)) {
        mBattle.control->showPanel();
        return Claim::Take;
    }
    const bool treasures = grid->type == GridType::Road && mBattle.drops->collect(place);
    if (!grid->getTower() && chooseMonster(place, true)) return Claim::Take;

    switch (grid->type) {
    case GridType::Road: return chooseMonster(place, false) || treasures ? Claim::Take : Claim::Ignore;
    case GridType::Block:
    case GridType::BlockOnRoad: return mBattle.focus->choose(*grid->getBlock()) ? Claim::Take : Claim::Ignore;
    case GridType::Build: break;
    case GridType::Tower:
    case GridType::TowerOnRoad:
        if (grid->getTower()->getTransfiguration()) return Claim::Ignore;
    }
    const double now = engine().clock.now();
    if (std::abs(now - mLastTime) < TREMBLE_SECONDS) return Claim::Take; // clocks are set back, too
    mLastTime = now;
    mFinger = touch.finger;
    mGrid = grid;
    return Claim::Take;
}

bool TouchLayer::chooseMonster(MapPoint place, bool beside) {
    GameMap& map = *mBattle.map;
    for (Monster& monster : *mBattle.monsters) {
        if (!monster.alive()) continue;
        if (beside && !monster.flies() && map.getGrid(monster.getDisplayPosition()) != map.getGrid(place))
            continue;
        const bool onShadow = monster.flies() && distance(monster.getPosition(), place) < CELL / 2;
        if (!onShadow && !monster.getRect().contains(place.inWindow())) continue;
        return mBattle.focus->choose(monster);
    }
    return false;
}

void TouchLayer::moved(const Touch& touch) {
    SkillControl& skills = *mBattle.skills;
    const MapPoint place = MapPoint::fromWindow(touch.at);
    if (!isPlayArea(place)) {
        if (skills.tower()) drop();
        return;
    }
    Tower* const aiming = tower();
    if (!aiming || !aiming->isFullyRaised()) return;
    const bool away = mBattle.map->getGrid(place) != mGrid;
    if (!skills.tower()) {
        if (!away) return;
        skills.showRange(*aiming);
        mOpensMenu = false;
    } else if (!away && !skills.strikesAround()) {
        return skills.hideRange();
    }
    skills.showSelectRange(place);
}

void TouchLayer::ended(const Touch& touch) {
    mFinger.reset();
    const MapPoint place = MapPoint::fromWindow(touch.at);
    Tower* const touched = tower();
    if (mSlides && touched && !touched->isFullyRaised() && touch.at.y - touch.start.y > CELL / 2) {
        engine().events.send(MSG_SLIDE);
        touched->upGrade();
    } else if (mBattle.skills->tower()) {
        mBattle.skills->useSkill(place);
        mBattle.skills->hideRange();
    } else if (mOpensMenu && mBattle.map->getGrid(place) == mGrid) {
        if (touched)
            mBattle.towerSell->showTowerSell(*touched);
        else if (mGrid->type == GridType::Build)
            mBattle.towerSelect->showTowerSelect(*mGrid);
    }
}
