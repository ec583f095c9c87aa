#include "src/battle/obstacles/InteractionBlock.h"

#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockAttack.h"
#include "src/battle/obstacles/BlockInteraction.h"
#include "src/battle/obstacles/BlockMng.h"
#include "tables/Tables.h"

InteractionBlock::InteractionBlock(Battle& battle, const ObstacleRow& row, const Grid& corner)
    : ArmatureBlock(battle, row, corner, battle.blocks->hpOf(row)) {
    mHpBar->setPosition(getArmaturePosition());
    node->every(0.1, [this](double) { tick(); });
}

void InteractionBlock::claim() {
    mClaimed = true;
    mBattle.focus->lose(*this);
}

InteractionBlock::Bite InteractionBlock::interactionAttack() {
    if (!canBeAttacked || getHp() <= 0) return {0, true};
    if (++mBites == 1) mBitten = getHp();
    const double left = getHp() - mBitten / csv.BossAttackTimes;
    if (mBites < csv.BossAttackTimes && left > 0) {
        setHp(left);
        mArmature.play(text(csv.BossHitAct, mBites));
        return {csv.HpReply, false};
    }
    mEaten = true;
    die();
    return {csv.HpReply, true};
}

bool InteractionBlock::die() {
    setHp(0);
    canBeAttacked = mClaimed = false;
    mBattle.focus->lose(*this);
    mArmature.stop();
    fall();
    mBattle.mission->judgeUseComplete(MissionType::UseBlocks);
    return false;
}

void InteractionBlock::fall() {
    cool();
    if (mEaten) return mArmature.play(csv.CoolingAct);
    if (csv.FriendlyArmy.empty()) return lurk();
    mArmature.play(csv.PlayerSkillAct);
    Node& display = *mBattle.hud->display;
    const auto unit =
        make<BlockInteraction>(mBattle, tables().BlockInteraction.at(csv.FriendlyArmy), getPosition());
    unit->setPosition(display.fromWindow(getArmaturePosition()));
    display.add(unit, -1);
}

void InteractionBlock::lurk() {
    mWaitingTime = csv.ActivationTime / TENTH;
    mArmature.play(csv.TriggerIdle);
}

void InteractionBlock::cool() { mCoolCD = csv.CoolingTime / TENTH; }

void InteractionBlock::standUp() {
    mBites = 0;
    canBeAttacked = true;
    setHp(getMaxHp());
    mArmature.play(csv.IdleAct);
}

void InteractionBlock::tick() {
    if (mCoolCD && --mCoolCD == 0)
        standUp();
    else if (mCoolCD)
        setHp(std::min(getHp() + getMaxHp() * TENTH / csv.CoolingTime, getMaxHp()));
    if (mWaitingTime) watch();
}

void InteractionBlock::watch() {
    --mWaitingTime;
    const auto inReach = [this] {
        for (Monster& monster : *mBattle.monsters)
            if (BlockAttack::reaches(*this, monster)) return true;
        return false;
    };
    if (!csv.PlayerSkillAct.empty() && inReach()) {
        mWaitingTime = 0;
        mArmature.play(csv.PlayerSkillAct);
    } else if (!mWaitingTime) {
        mArmature.stop();
        mArmature.play(csv.CoolingAct);
        cool();
    }
}

void InteractionBlock::ended(const std::string& animation) {
    ArmatureBlock::ended(animation);
    if (animation != csv.PlayerSkillAct) return;
    mArmature.play(csv.CoolingAct);
    cool();
}

void InteractionBlock::frame(const std::string& event) {
    if (event == "onEffect") BlockAttack::sphinxAttack(mBattle, *this);
}
