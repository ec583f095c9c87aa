#include "src/battle/obstacles/BlockMng.h"

#include "engine/Sprite.h"
#include "src/account/Account.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/Bog.h"
#include "src/battle/obstacles/NormalBlock.h"
#include "src/frame/Global.h"
#include "src/tables/Tables.h"

BlockMng::BlockMng(Battle& battle) : mBattle(battle) { battle.under->add(layer, Global::UNDER_ZORDER_BLOCK); }

void BlockMng::createOneBlock(const std::string& id, const Grid& corner) {
    const ObstacleRow* const row = tables().BlockCsv.find(id);
    if (!row) throw std::runtime_error(text("name:", id, " is nil"));
    switch (row->IsInteractionOrNot) {
    case BlockKind::Plain:
        blockList.push_back(make<NormalBlock>(mBattle, *row, corner));
        ++mNormalBlockCount;
        break;
    case BlockKind::Interactive:
        if (id == "Level3_Bog")
            addInFront(make<Bog>(mBattle, *row, corner));
        else
            addInFront(make<InteractionBlock>(mBattle, *row, corner));
        break;
    default: logLine("no obstacle of this kind can be made yet:", id);
    }
}

void BlockMng::addInFront(const Ref<Block>& block) { blockList.insert(blockList.begin(), block); }

void BlockMng::crateMoveBlockCase(int rail, Grid& cell) {
    engine().frames.load("level1/obstacle.plist");
    const auto cart = make<Sprite>("bogie_1x1ob1.png");
    cart->setPosition(cell.getPosition().inMapLayer());
    layer->add(cart, 1);
    cell.type = GridType::Build;
    towerPosAll.push_back({&cell, cart, rail});
}

// --- Target of all towers ---

bool BlockMng::clickBlock(Block& block) {
    if (!block.alive()) return false;
    const bool chosen = mBattle.focus.get() == &block;
    mBattle.monsters->removeMonsterTarget();
    mBattle.targetMark->hide();
    mBattle.focus = chosen ? nullptr : &block;
    if (!chosen) mBattle.targetMark->show(block.getArmaturePosition());
    return true;
}

void BlockMng::loseTarget(const Block& block) {
    if (mBattle.focus.get() != &block) return;
    mBattle.targetMark->hide();
    mBattle.focus = {};
}

// --- Damage ---

Struck BlockMng::attackBlock(Block& block, double damage, AttackKind kind, const std::string& effect,
                             Attacker* attacker) {
    if (!block.alive() || mBattle.isOver()) return {};
    if (kind == AttackKind::Basic) damage *= 1 + tables().globalCsv.at(1).ShinyDamge;
    block.setHp(block.getHp() - damage);
    if (block.getHp() > 0) {
        block.playHitAnimation(effect);
        return {Struck::Alive, HitResult::Hit, damage};
    }
    if (block.die()) pay(block, kind, effect, attacker);
    return {Struck::Killed, HitResult::Hit, damage};
}

void BlockMng::pay(Block& block, AttackKind kind, const std::string& effect, Attacker* attacker) {
    if (effect.size() > 1)
        if (const EffectRow& row = tables().MonsterEffectCsv.at(effect); !row.Sound.empty())
            engine().audio.playEffect(row.soundFile());
    if (attacker) {
        if (kind != AttackKind::Active) attacker->increasePower(tables().globalCsv.at(1).PowerKill);
        ++account().game.tower(attacker->csv().ID).kill_obstacle;
    }
    if (const int gold = block.isGiveMoney ? block.csv.GetGold : 0) {
        mBattle.gold += gold;
        showMoney(*mBattle.under, block.getPosition().inMapLayer(), gold);
    }
    loseTarget(block);
    block.clear();
    std::erase(blockList, &block);
    if (!plainLeft()) mBattle.mission->judgeBlockCleanUpComplete();
}

void BlockMng::dropFrom(const ObstacleRow& destroyed, const std::vector<Grid*>& cells) {
    // The last obstacle within the limit may go beyond it with its other cells.
    if (mDropCount >= mBattle.level.MaxDrop) return;
    for (Grid* cell : cells) {
        if (mBattle.random.range(1, 100) > destroyed.Drop) continue;
        // The other half of the drops are traps, none of which can be made yet.
        if (mBattle.random.range(1, 2) == 2) mBattle.map->createRoadGrid("rg9", *cell);
        ++mDropCount;
    }
}

int BlockMng::plainLeft() const {
    return int(std::ranges::count_if(blockList, [](const Ref<Block>& block) { return block->isPlain(); }));
}

int BlockMng::clearBlockPercent() const {
    return mNormalBlockCount ? (mNormalBlockCount - plainLeft()) * 100 / mNormalBlockCount : 0;
}

double BlockMng::level() const {
    return mBattle.IsInfinite() ? mBattle.entry.hpLevel : mBattle.waves->getBlockLevel();
}

double BlockMng::hpOf(const ObstacleRow& row) const { return row.hp(level()) * mBattle.level.ObstacleHP; }

double BlockMng::getEquipLevel() {
    int sum = 0, least = 0;
    for (const auto& [id, tower] : account().player.towers) {
        least = sum ? std::min(least, tower.upgradeLevel) : tower.upgradeLevel;
        sum += tower.upgradeLevel;
    }
    return (sum - least) / 4.0;
}
