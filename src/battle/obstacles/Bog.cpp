#include "src/battle/obstacles/Bog.h"

#include "src/battle/Battle.h"
#include "src/battle/Formula.h"
#include "src/battle/GameMap.h"
#include "src/battle/kinds/Zones.h"
#include "src/battle/monsters/MonsterManager.h"
#include "tables/Tables.h"

namespace {
constexpr float GRAB = 2.1f * CELL;
constexpr int PAUSE = 30;
constexpr int HUNT = 6; ///< times as long as others lurk
}

void Bog::fall() {
    if (mEaten) {
        cool();
        return mArmature.play("lengque02");
    }
    mHpBar->setVisible(false);
    mActivationWaitTime = HUNT * csv.ActivationTime / TENTH;
    mArmature.play("jihuo03");
}

void Bog::tick() {
    if (!mActivationWaitTime) return InteractionBlock::tick();
    --mActivationWaitTime;
    if (mFree) mActivationWaitTime ? hunt() : rest();
}

void Bog::rest() {
    mArmature.play(csv.CoolingAct);
    cool();
}

void Bog::standUp() {
    InteractionBlock::standUp();
    if (mEaten) mArmature.play("jihuo02");
}

std::string Bog::sideOf(MapPoint place) const {
    const Grid *const cell = mBattle.map->getGrid(place), *const corner = cells().front();
    if (!cell) return "";
    const auto side = [](int steps, const char* before, const char* behind) {
        return steps == -1 ? before : steps == 2 ? behind : "";
    };
    return text(side(cell->gridX - corner->gridX, "L", "R"), side(cell->gridY - corner->gridY, "B", "T"));
}

void Bog::hunt() {
    if (mPause) {
        --mPause;
        return;
    }
    if (mBattle.isOver()) return; // the score is settled
    for (Monster& monster : *mBattle.monsters) {
        if (!monster.alive() || distance(monster.getPosition(), getPosition()) > GRAB) continue;
        if (const std::string side = sideOf(monster.getPosition()); !side.empty()) return grab(monster, side);
    }
}

void Bog::grab(Monster& monster, const std::string& side) {
    mHeld = &monster;
    mFree = false;
    mPause = PAUSE;
    if (!monster.isBoss()) {
        monster.isGiveMoney = false;
        monster.enter(Life::Doomed);
        monster.mDisplay->getHpBar().setVisible(false);
    }
    mArmature.play("Cast_" + side);
}

void Bog::frame(const std::string& event) {
    if (event != "onEffect") return;
    const Ref<Monster> held(std::exchange(mHeld, {}).get());
    if (!held || held->life() >= Life::Dying || mBattle.isOver()) return;
    if (held->isBoss()) {
        held->changeHp(
            -Formula::getBombABlockHurt(Formula::Blow::Weak, held->getHp(), mBattle.level.ID, csv.Damage));
    } else {
        held->mDisplay->sink(getPosition(), [monster = held.get()] {
            if (!monster->battle.isOver()) monster->die();
        });
    }
}

void Bog::ended(const std::string& animation) {
    if (animation.starts_with("Cast_")) {
        mFree = true;
        if (!mActivationWaitTime) return rest();
        mArmature.play("jihuo03");
    } else if (animation == "jihuo02") {
        mArmature.play(csv.IdleAct);
    } else {
        InteractionBlock::ended(animation);
        if (animation == csv.PlayerSkillAct) spill();
    }
}

void Bog::spill() {
    const MapPoint corner = cells().front()->getPosition();
    for (const float x : {-1, 0, 1, 2})
        for (const float y : {-1, 0, 1, 2})
            if (Grid* const cell = mBattle.map->getGrid(corner + MapPoint{x, y} * CELL);
                cell && cell->type == GridType::Road)
                createAfterSkill(mBattle, tables().AfterSkill.at(csv.AfterSkill), *cell);
}
