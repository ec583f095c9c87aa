#include "src/battle/extras/Mission.h"
#include "src/battle/obstacles/BlockMng.h"
#include "tables/Unlocks.h"
#include "tests/account/Levels.h"
#include "tests/battle/TowerField.h"

class ObstacleTest : public TowerField {
protected:
    /// A small one at cell 74 and a large one at cells 45, 55, 46 and 56.
    void SetUp() override {
        TowerField::SetUp();
        lay(1, {{91, 98}}, {{74, "Level1_1x1ob1"}, {45, "Level1_2x2ob1"}}).changeStatus(BattleStatus::Start);
    }
    Block* at(int cell) { return battle->map->getGrid(cell)->getBlock(); }
    void destroy(Block& block) { block.beAttackByHurt(nullptr, AttackKind::Trigger, 1e9, ""); }
    /// Leaves behind what it may leave on half of the map, on this share of the cells.
    std::vector<Grid*> leaveThings(int percent) {
        std::vector<Grid*> cells;
        for (int row = 2; row <= 7; ++row)
            for (int column = 1; column <= 8; ++column)
                cells.push_back(battle->map->getGrid(column + 10 * row));
        ObstacleRow row = tables().BlockCsv.at("Level1_2x2ob1");
        row.Drop = percent;
        battle->blocks->dropFrom(row, cells);
        return cells;
    }
};

TEST_F(ObstacleTest, StandsOnItsCellsUntilItIsDestroyed) {
    for (int cell : {45, 55, 46, 56}) EXPECT_EQ(at(cell), at(45)) << cell;
    EXPECT_EQ(battle->map->getGrid(56)->type, GridType::Block);
    EXPECT_FALSE(at(57));
    const Ref<Block> large = at(45);
    EXPECT_EQ(large->getPosition(), (MapPoint{400, 320}));
    EXPECT_DOUBLE_EQ(at(74)->getHp(), at(74)->csv.hp(1) * battle->level.ObstacleHP);
    EXPECT_EQ(battle->blocks->clearBlockPercent(), 0);

    const int gold = battle->gold;
    destroy(*large);
    EXPECT_FALSE(large->alive());
    EXPECT_FALSE(large->beAttackByHurt(nullptr, AttackKind::Trigger, 1, "")) << "it pays only once";
    EXPECT_EQ(battle->gold, gold + large->csv.GetGold);
    EXPECT_EQ(battle->map->getGrid(56)->type, GridType::Build);
    EXPECT_EQ(battle->blocks->clearBlockPercent(), 50);
    destroy(*at(74));
    EXPECT_EQ(battle->blocks->clearBlockPercent(), 100);
}

TEST_F(ObstacleTest, SuffersMoreFromBasicAttacks) {
    Block& block = *at(45);
    block.setHp(150);
    tower->attack = {60, 40};
    EXPECT_TRUE(block.beAttacked({.attacker = tower.get(), .kind = AttackKind::Basic}));
    EXPECT_DOUBLE_EQ(block.getHp(), 30);
    block.setHp(150);
    const Struck struck = block.beAttacked({.attacker = tower.get(), .kind = AttackKind::Trigger});
    EXPECT_FALSE(struck.killed());
    EXPECT_DOUBLE_EQ(block.getHp(), 50);
    block.canBeAttacked = false;
    EXPECT_FALSE(block.beAttacked({.attacker = tower.get(), .kind = AttackKind::Trigger}));
    EXPECT_DOUBLE_EQ(block.getHp(), 50);
}

TEST_F(ObstacleTest, ShowsItsLifeForAMoment) {
    const auto seen = [this] {
        return std::ranges::any_of(all<HpBar>(*battle->ui), [](HpBar* bar) { return bar->visible(); });
    };
    at(45)->beAttackByHurt(nullptr, AttackKind::Trigger, 1, "");
    seconds(2.4);
    EXPECT_TRUE(seen());
    seconds(0.2);
    EXPECT_FALSE(seen());
}

TEST_F(ObstacleTest, GivesPowerToWhoeverDestroysIt) {
    tower->attack = {1e6, 0};
    const int before = account().game.tower(tower->csv().ID).kill_obstacle;
    EXPECT_TRUE(at(74)->beAttacked({.attacker = tower.get(), .kind = AttackKind::Active}).killed());
    EXPECT_EQ(tower->gained, 0) << "but not by an active skill";
    EXPECT_TRUE(at(45)->beAttacked({.attacker = tower.get(), .kind = AttackKind::Basic}).killed());
    EXPECT_EQ(tower->gained, tables().globalCsv.at(1).PowerKill);
    EXPECT_EQ(account().game.tower(tower->csv().ID).kill_obstacle, before + 2);
}

TEST_F(ObstacleTest, TowersStrikeTheOneThatThePlayerTaps) {
    build(1, 73);
    const auto tapCell = [&](int cell) { tap(battle->map->getGrid(cell)->getPosition().inWindow()); };
    const Ref<Block> block = at(74);
    seconds(3);
    EXPECT_EQ(block->getHp(), block->getMaxHp()) << "by themselves they look for monsters only";
    tapCell(74);
    EXPECT_EQ(battle->focus->target(), block.get());
    tapCell(74);
    EXPECT_FALSE(battle->focus->target());
    tapCell(55);
    EXPECT_EQ(battle->focus->target(), at(45));
    tapCell(74);
    seconds(10);
    EXPECT_FALSE(block->alive());
    EXPECT_FALSE(battle->focus->target());
    EXPECT_FALSE(at(74));
}

TEST_F(ObstacleTest, ClearingThemAllIsAnObjective) {
    TollgateRow level = battle->level;
    level.Mission[0] = "TG004";
    battle->mission = std::make_unique<Mission>(*battle, level);
    destroy(*at(74));
    EXPECT_EQ(battle->mission->missions()[0].flag, MissionFlag::Open);
    destroy(*at(45));
    EXPECT_EQ(battle->mission->missions()[0].flag, MissionFlag::Achieved);
}

TEST_F(ObstacleTest, LeavesSquaresOnSomeOfItsCells) {
    lay(7, {{91, 98}}, {{45, "Level1_2x2ob1"}});
    const auto squaresAfter = [&](int percent) {
        return std::ranges::count_if(leaveThings(percent),
                                     [](const Grid* cell) { return cell->getRoadGrid() != nullptr; });
    };
    EXPECT_EQ(squaresAfter(0), 0);
    const auto dropped = squaresAfter(50);
    EXPECT_GT(dropped, battle->level.MaxDrop) << "the limit is for the next obstacle";
    EXPECT_LT(dropped, 24) << "half of the drops are of another kind";
    destroy(*at(45));
    EXPECT_EQ(squaresAfter(50), dropped);
}

TEST_F(ObstacleTest, LeavesTrapsOfTheKindsThatThePlayerKnows) {
    size_t known = 0;
    for (const int unlocked : {OPENS_SPRING - 1, OPENS_SPRING, OPENS_ROCK, OPENS_BOMB}) {
        winLevels(1, unlocked - 1);
        lay(7, {{91, 98}});
        leaveThings(100);
        std::set<BlockKind> kinds;
        for (const Ref<Block>& block : battle->blocks->blockList) kinds.insert(block->csv.IsInteractionOrNot);
        EXPECT_EQ(kinds.size(), known++) << unlocked;
    }
}

TEST_F(ObstacleTest, CartsAreForTowers) {
    const GameMap& map = *BattleField::build(9).map;
    ASSERT_EQ(battle->blocks->towerPosAll.size(), 1u);
    const RailTowerPos& cart = battle->blocks->towerPosAll[0];
    EXPECT_EQ(cart.girl->type, GridType::Build);
    EXPECT_TRUE(std::ranges::count(map.rails().at(cart.path), cart.girl->getID()));
    EXPECT_EQ(cart.bg->position(), cart.girl->getPosition().inMapLayer());
}

TEST_F(ObstacleTest, InAnEndlessRunTheyAreAsStrongAsTheTowersOfThePlayer) {
    auto& towers = account().player.towers;
    towers.clear();
    EXPECT_EQ(BlockMng::getEquipLevel(), 0);
    for (int level : {3, 1, 4}) towers.emplace(text(level), onion(level));
    EXPECT_EQ(BlockMng::getEquipLevel(), 1.75);
}
