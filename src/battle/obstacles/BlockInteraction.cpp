#include "src/battle/obstacles/BlockInteraction.h"

#include "src/battle/Formula.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockAttack.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"

namespace {
constexpr int TENTH = 100; ///< milliseconds, as the row gives them
constexpr int HURTS = 3;   ///< the only type of attack that does
}

BlockInteraction::BlockInteraction(Battle& battle, const ObstacleUnitRow& row, MapPoint home)
    : mBattle(battle), mCsv(row), mHome(home), mDamage(Formula::countBeeAttack(battle.blocks->level())),
      mArmature(loadArmature(row.file())), mAttTimes(row.AttTimes), mSustainTime(row.SustainTime / TENTH) {
    add(mArmature);
    mArmature->onMovement([this](Armature&, Movement movement, const std::string& animation) {
        if (movement == Movement::Complete) ended(animation);
    });
    mArmature->onFrame([this](Bone&, const std::string& event, int, int) {
        if (event == "onEffect") strike();
    });
    mArmature->play(row.BornArmature);
    every(0.1, [this](double) { tick(); });
}

void BlockInteraction::ended(const std::string& animation) {
    if (animation == "Del") return remove();
    if (!mAttTimes) return leave();
    mBusy = false;
    mArmature->play(mCsv.IdleArmature);
}

void BlockInteraction::leave() {
    mBusy = true;
    mArmature->play("Del");
}

void BlockInteraction::tick() {
    if (mBusy || !mBattle.isPlaying()) return;
    if (--mSustainTime <= 0) return leave();
    if (mAttCount && --mAttCount) return;
    Monster* const target = findTarget();
    if (!target) return;
    mTarget = target;
    mLastPlace = target->getArmaturePosition();
    mBusy = true;
    --mAttTimes;
    mAttCount = mCsv.AttInterval / TENTH;
    face(*target);
    mArmature->play(mCsv.AttArmature);
}

Monster* BlockInteraction::findTarget() const {
    const float range = (float(mCsv.AttRange) + 0.5f) * CELL;
    Monster* found = nullptr;
    for (Monster& monster : *mBattle.monsters)
        if ((!found || monster.isBoss()) && TowerMng::judgeMonsterCanAttack(monster, true)
            && distance(monster.getPosition(), mHome) <= range)
            found = &monster;
    return found;
}

void BlockInteraction::face(const Monster& monster) {
    setScale(monster.getPosition().x > mHome.x ? -1.f : 1.f, 1);
}

void BlockInteraction::strike() {
    Monster* const target = mTarget && mTarget->alive()
                                ? mTarget.get()
                                : mBattle.towers->findAnotherMonsterToAttack(mLastPlace, true);
    if (!target || mCsv.AttType != HURTS) return;
    face(*target);
    if (mCsv.IsRanged)
        BlockAttack::bulletBeam(mBattle, mArmature->bone("weiba01").windowPosition(), *target,
                                mCsv.HitedAnimation, mCsv.Animation, mDamage);
    else
        target->beAttackByHurt(nullptr, AttackKind::Obstacle,
                               double(mBattle.random.range(mCsv.MinTAtt, mCsv.MaxTAtt)), mCsv.HitedAnimation);
}
