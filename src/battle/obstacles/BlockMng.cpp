#include "src/battle/obstacles/BlockMng.h"

#include "engine/Sprite.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/kinds/TowerKind.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/Bog.h"
#include "src/battle/obstacles/Chest.h"
#include "src/battle/obstacles/MoveBlock.h"
#include "src/battle/obstacles/NormalBlock.h"
#include "src/battle/obstacles/OrganBlock.h"
#include "src/battle/obstacles/SealTower.h"
#include "src/battle/obstacles/Traps.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/Global.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"

BlockMng::BlockMng(Battle& battle) : traps(battle), mBattle(battle) {
    battle.under->add(layer, Global::UNDER_ZORDER_BLOCK);
}

void BlockMng::createOneBlock(const std::string& id, const Grid& corner, int rail) {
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
        else if (id == "Chest_1ob1")
            addInFront(make<Chest>(mBattle, *row, corner));
        else
            addInFront(make<InteractionBlock>(mBattle, *row, corner));
        break;
    case BlockKind::Trigger: addInFront(make<OrganBlock>(mBattle, *row, corner)); break;
    case BlockKind::Lever: addInFront(make<MoveBlock>(mBattle, *row, corner, rail)); break;
    case BlockKind::Bomb:
    case BlockKind::Spring:
    case BlockKind::Rock: addInFront(createTrap(mBattle, *row, corner, false)); break;
    case BlockKind::Fortress: throw std::runtime_error(text(id, " stands at the beginning of paths only"));
    }
}

DropBlock& BlockMng::layTrap(const std::string& id, const Grid& cell) {
    const Ref<DropBlock> trap = createTrap(mBattle, tables().BlockCsv.at(id), cell, true);
    addInFront(trap);
    return *trap;
}

void BlockMng::addInFront(const Ref<Block>& block) { blockList.insert(blockList.begin(), block); }

void BlockMng::createOneSealTower(const MapTower& tower, Grid& cell) {
    blockList.push_back(make<SealTower>(mBattle, cell, tower));
}

void BlockMng::createCart(int rail, Grid& cell) {
    engine().frames.load("level1/obstacle.plist");
    const auto cart = make<Sprite>("bogie_1x1ob1.png");
    cart->setPosition(cell.getPosition().inMapLayer());
    layer->add(cart, 1);
    cell.type = GridType::Build;
    towerPosAll.push_back({&cell, cart, rail});
}

// --- Damage ---

Struck BlockMng::attackBlock(Block& block, double damage, AttackKind kind, const std::string& effect,
                             Attacker* attacker) {
    if (!block.alive() || mBattle.isOver()) return {};
    if (kind == AttackKind::Basic) {
        mBattle.fever->thunderAttack(block, *attacker, damage);
        damage *= 1 + tables().globalCsv.at(1).ShinyDamge;
    }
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
    mBattle.kills->obstacle(kind, attacker);
    if (attacker && kind != AttackKind::Active) attacker->increasePower(tables().globalCsv.at(1).PowerKill);
    if (const int gold = block.isGiveMoney ? block.csv.GetGold : 0) {
        mBattle.gold += gold;
        showMoney(*mBattle.under, block.getPosition().inMapLayer(), gold);
    }
    mBattle.focus->lose(block);
    remove(block);
    if (!plainLeft()) mBattle.mission->judgeBlockCleanUpComplete();
}

void BlockMng::remove(Block& block) {
    block.clear();
    std::erase(blockList, &block);
}

void BlockMng::dropFrom(const ObstacleRow& destroyed, const std::vector<Grid*>& cells) {
    // The last obstacle within the limit may go beyond it with its other cells.
    if (mDropCount >= mBattle.level.MaxDrop) return;
    for (Grid* cell : cells) {
        if (mBattle.random.range(1, 100) > destroyed.Drop) continue;
        if (mBattle.random.range(1, 2) == 2)
            mBattle.map->createRoadGrid("rg9", *cell);
        else
            dropTrap(*cell);
        ++mDropCount;
    }
}

void BlockMng::dropTrap(const Grid& cell) {
    const int unlocked = account().tollgate.getLastUnlock();
    const std::string& world = mBattle.level.MapID;
    if (!mBattle.hasStars() || unlocked < OPENS_SPRING || (world != "1" && world != "2" && world != "3"))
        return;
    constexpr const char* KINDS[] = {"Spring", "Rock", "Bomb"};
    const int known = unlocked < OPENS_ROCK ? 1 : unlocked < OPENS_BOMB ? 2 : 3;
    DropBlock& trap =
        layTrap(text("Level", world, '_', KINDS[mBattle.random.range(1, known) - 1], "_1ob"), cell);
    trap.node->setScale(0);
    trap.node->run(scaleTo(0.5, 1));
}

int BlockMng::plainLeft() const {
    return int(std::ranges::count_if(blockList, [](const Ref<Block>& block) { return block->isPlain(); }));
}

int BlockMng::clearBlockPercent() const {
    return mNormalBlockCount ? (mNormalBlockCount - plainLeft()) * 100 / mNormalBlockCount : 0;
}

double BlockMng::level() const {
    return mBattle.isInfinite() ? mBattle.entry.hpLevel : mBattle.waves->getBlockLevel();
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
