#include "src/battle/obstacles/Fortress.h"

#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/common/Effects.h"
#include "tables/Tables.h"

namespace {
constexpr const char* WAKE = "Jihuo"; ///< played twice
constexpr float TOP_EDGE = 200;       ///< where the heads-up display would cover the bar

const ObstacleRow& rowOf(const Battle& battle, int path) {
    const std::string id = text("Ex_Level", battle.level.MapID, "_Fortress_", path == 1 ? 4 : 1, "ob");
    const ObstacleRow* const row = tables().BlockCsv.find(id);
    if (!row) throw std::runtime_error(text("castle csv is nil id:", id));
    return *row;
}

/// The first path leads out of the lower right one of four cells.
const Grid& cornerOf(const Battle& battle, int path) {
    const Grid& first = *battle.map->getPathGrid(path, 1);
    const Grid* const corner = path == 1 ? battle.map->getGrid(first.getID() - 1) : &first;
    if (!corner) throw std::runtime_error(text("no room for the fortress on cell ", first.getID()));
    return *corner;
}
}

Fortress::Fortress(Battle& battle, int ofPath)
    : ArmatureBlock(battle, rowOf(battle, ofPath), cornerOf(battle, ofPath),
                    battle.blocks->hpOf(rowOf(battle, ofPath))),
      path(ofPath),
      mShield(loadArmature("Eff/Monster/eff_Fortress_Protection/eff_Fortress_Protection.ExportJson")) {
    const bool last = path == battle.map->getPathCount();
    canBeAttacked = battle.isCastle() && last;

    const Size size = mArmature.size(), shield = mShield->size();
    mShield->setScale(std::max(size.width / shield.width, size.height / shield.height)
                      * (path == 1 ? 1.2f : 2.f));
    mShield->play(path == 1 ? "da" : "xiao");
    mShield->setVisible(!canBeAttacked && (!battle.isOnionGirl() || path == 1));
    node->add(mShield, 1);

    if (battle.isInfinite() || (battle.isOnionGirl() && path > 1)) mArmature.play(csv.CoolingAct);
    if (engine().window().height - mHpBar->position().y < TOP_EDGE)
        mHpBar->setPosition(mHpBar->position() - Point{0, 150});
}

void Fortress::wake() {
    if (isWoken()) return;
    mState = State::Waking;
    mShield->setVisible(!canBeAttacked);
    mArmature.play(WAKE);
}

void Fortress::playSpawn() {
    if (isAwake()) mArmature.play(csv.TriggerIdle);
}

void Fortress::ended(const std::string& animation) {
    if (animation != WAKE) return mArmature.play(csv.IdleAct);
    if (mState == State::Waking) {
        mState = State::WakingOn;
        return mArmature.play(WAKE);
    }
    mState = State::Awake;
    mArmature.play(csv.TriggerIdle);
    if (mBattle.isCastle()) {
        canBeAttacked = true;
        mShield->setVisible(false);
    }
    if (mBattle.isOnionGirl()) mBattle.isShowMonster = true;
}

void Fortress::playHitAnimation(const std::string& effect) {
    // Blows do not keep it from waking.
    const bool waking = isWoken() && !isAwake();
    waking ? Block::playHitAnimation(effect) : ArmatureBlock::playHitAnimation(effect);
}

bool Fortress::die() {
    mState = State::Fallen;
    canBeAttacked = false;
    leaveCells();
    BlockMng& blocks = *mBattle.blocks;
    blocks.layer->add(createDieEff(node->position()));
    if (path == 1) {
        mBattle.monsters->mLastPlace = getPosition();
        return true;
    }
    node->setVisible(false);
    mArmature.stop();
    mHpBar->remove();
    mBattle.focus->lose(*this);
    showStartAct();
    mBattle.waves->fortresses[size_t(path) - 2]->wake();
    return false;
}

void Fortress::showStartAct() {
    const auto mark = loadArmature("Wujian/Level_T_Start/Level_T_Start_Act.ExportJson");
    const Grid* const next = mBattle.map->getPathGrid(path, 2);
    const bool sideways = next && next->gridX != cells().front()->gridX;
    mark->setPosition(node->position() + Point{0, sideways ? 15.f : 0});
    mBattle.blocks->layer->add(mark);
}
