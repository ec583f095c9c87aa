#include "src/battle/Formula.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/obstacles/Traps.h"
#include "src/battle/towers/TowerSelect.h"
#include "tests/battle/TowerField.h"

/// Traps on a road along row 9, which ends at the goal in cell 98.
class ObstacleTrapTest : public TowerField {
protected:
    void SetUp() override {
        TowerField::SetUp();
        addArt();
    }
    /// One at cell 73, beside the road.
    DropBlock& stand(const std::string& id, std::map<int, std::string> others = {}) {
        others[73] = id;
        lay(1, {{91, 98}}, others).changeStatus(BattleStatus::Start);
        return trapAt(73);
    }
    DropBlock& trapAt(int cell) { return dynamic_cast<DropBlock&>(*grid(cell).getBlock()); }
    Grid& grid(int cell) { return *battle->map->getGrid(cell); }
    MapPoint at(int cell) { return grid(cell).getPosition(); }
    void drag(const DropBlock& trap, int cell) {
        engine().touches.began(0, trap.getArmaturePosition());
        engine().touches.moved(0, at(cell).inWindow());
        engine().touches.ended(0, at(cell).inWindow());
    }
    /// One that comes from the left and is about to enter a cell.
    Monster& walker(int cell, const std::string& id = "M00001") {
        Monster& monster = battle->monsters->spawnMonster(id, 1, cell - 91, {0, 1000}, false);
        return monster;
    }
    /// The battle without waves.
    void fight(double time) {
        for (int i = 0; i < std::lround(time * 60); ++i) {
            battle->blocks->traps.beginStep();
            for (Monster& monster : *battle->monsters) {
                battle->blocks->traps.stopMonster(monster, 1 / 60.0);
                monster.update(1 / 60.0);
            }
            steps(1);
        }
    }
};

TEST_F(ObstacleTrapTest, LieOnlyWhereTheyMayLie) {
    struct Case {
        const char* trap;
        int cell;
        bool accepted;
    };
    for (const auto& [id, cell, accepted] : {Case{"Level1_Spring_1ob", 94, true},
                                             {"Level1_Spring_1ob", 91, false},
                                             {"Level1_Spring_1ob", 98, false},
                                             {"Level1_Spring_1ob", 84, false},
                                             {"Level1_Spring_1ob", 14, false},
                                             {"Level1_Rock_1ob", 95, true},
                                             {"Level1_Rock_1ob", 93, false}, // where another trap lies
                                             {"Level1_Bomb_1ob", 84, true},
                                             {"Level1_Bomb_1ob", 55, false}, // an obstacle
                                             {"Level1_Bomb_1ob", 64, false}, // a tower
                                             {"Level1_Bomb_1ob", 124, false}}) {
        SCOPED_TRACE(text(id, " on ", cell));
        DropBlock& trap = stand(id, {{75, "Level1_Rock_1ob"}, {55, "Level1_1x1ob1"}});
        build(1, 64);
        drag(trapAt(75), 93);
        drag(trap, cell);
        EXPECT_EQ(trap.isArmed(), accepted);
        EXPECT_EQ(trap.getPosition(), at(accepted ? cell : 73));
        EXPECT_EQ(grid(73).type, GridType::Block) << "its home waits for it";
    }
}

TEST_F(ObstacleTrapTest, AreNotWastedBeforeTheBattle) {
    lay(1, {{91, 98}}, {{73, "Level1_Bomb_1ob"}});
    DropBlock& trap = trapAt(73);
    drag(trap, 94);
    EXPECT_FALSE(trap.isArmed());
    battle->changeStatus(BattleStatus::Start);
    drag(trap, 94);
    EXPECT_TRUE(trap.isArmed());
}

TEST_F(ObstacleTrapTest, StayWithTheirFinger) {
    DropBlock& trap = stand("Level1_Rock_1ob");
    engine().touches.began(1, trap.getArmaturePosition());
    engine().touches.moved(1, at(94).inWindow());
    engine().touches.began(2, at(94).inWindow());
    engine().touches.ended(2, at(95).inWindow());
    EXPECT_FALSE(trap.isArmed());
    engine().touches.cancelled(1);
    EXPECT_EQ(trap.getPosition(), at(73));
    EXPECT_EQ(trap.node->z(), 0) << "no longer above all others";
    drag(trap, 94);
    EXPECT_TRUE(trap.isArmed());
    drag(trap, 95);
    EXPECT_EQ(trap.getPosition(), at(94)) << "it can't be moved while it acts";
}

TEST_F(ObstacleTrapTest, SpringsThrowOffWhoComesFirst) {
    DropBlock& trap = stand("Level1_Spring_1ob");
    drag(trap, 94);
    const int gold = battle->gold;
    const Ref<Monster> first(&walker(93)), second(&walker(93)), boss(&walker(93, "M00113"));
    while (trap.isArmed()) fight(0.1);
    EXPECT_FALSE(first->alive());
    EXPECT_FALSE(first->beAttackByHurt(nullptr, AttackKind::Tool, 1e9, "")) << "it is paid only once";
    EXPECT_TRUE(second->alive());
    EXPECT_EQ(battle->gold, gold + first->csv.GetMoney);
    fight(1.1);
    EXPECT_EQ(first->life(), Life::Gone);
    EXPECT_EQ(battle->score, 0);
    EXPECT_EQ(trap.getPosition(), at(73));
    EXPECT_FALSE(trap.isArmed());
    seconds(91);
    drag(trap, 95);
    EXPECT_TRUE(trap.isArmed()) << "it has grown again";

    second->remove();
    boss->standOn(5);
    fight(0.2);
    EXPECT_TRUE(boss->alive());
    EXPECT_LT(boss->getHp(), boss->mMaxHp);
}

TEST_F(ObstacleTrapTest, RocksHoldAllKindsOfMonsters) {
    for (const char* id :
         {"M00001", "M00101", "M00210", "M00113"}) { // on foot, flying, under the ground, a boss
        SCOPED_TRACE(id);
        DropBlock& trap = stand("Level1_Rock_1ob");
        const Ref<Monster> monster(&walker(93, id));
        monster->moveForward(165);
        drag(trap, 95);
        fight(7);
        EXPECT_FALSE(monster->canMove());
        EXPECT_NEAR(monster->getPosition().x, at(94).x, 12);
        fight(1.2);
        EXPECT_TRUE(monster->canMove());
        EXPECT_EQ(trap.getPosition(), at(73));
    }
}

TEST_F(ObstacleTrapTest, WhoStandsUnderATrapStepsBack) {
    DropBlock& trap = stand("Level1_Rock_1ob");
    Monster& monster = walker(95);
    monster.moveForward(90);
    ASSERT_EQ(battle->map->getGrid(monster.getPosition()), &grid(95));
    drag(trap, 95);
    fight(0.1);
    EXPECT_EQ(monster.getPosition(), at(94));
    fight(10);
    EXPECT_GT(monster.getPosition().x, at(95).x) << "and walks on afterwards";
}

TEST_F(ObstacleTrapTest, BombsBurstTogether) {
    DropBlock& first = stand("Level1_Bomb_1ob", {{75, "Level1_Bomb_1ob"}, {86, "Level1_1x1ob1"}});
    DropBlock& second = trapAt(75);
    const Ref<Monster> near(&place(at(94))), beside(&place(at(82))), far(&place(at(97)));
    const Ref<Block> obstacle = grid(86).getBlock();
    drag(first, 92);
    seconds(0.15);
    drag(second, 84);
    EXPECT_EQ(grid(84).type, GridType::Block) << "nobody builds on a bomb";
    tap(at(84).inWindow());
    seconds(0.2);
    EXPECT_FALSE(second.isArmed());
    const double once = near->mMaxHp * 0.7 - 50;
    EXPECT_NEAR(near->getHp(), once * 0.7 - 50, 0.1) << "both have struck";
    EXPECT_LT(beside->getHp(), beside->mMaxHp);
    EXPECT_EQ(far->getHp(), far->mMaxHp);
    EXPECT_FALSE(obstacle->alive());
    seconds(1);
    EXPECT_EQ(grid(84).type, GridType::Build);
}

TEST_F(ObstacleTrapTest, CandyBombsThrowOthersAround) {
    DropBlock& trap = stand("Level3_Bomb_tangguo1ob");
    const auto bombs = [&] { return battle->blocks->blockList.size(); };
    drag(trap, 94);
    seconds(0.4);
    EXPECT_EQ(bombs(), 5u);
    seconds(3);
    EXPECT_EQ(battle->blocks->blockList.back().get(), &trap) << "they burst once, and are gone";
    EXPECT_EQ(bombs(), 1u);
    for (int cell : {83, 84, 85, 103, 104, 105}) EXPECT_EQ(grid(cell).type, GridType::Build) << cell;
    for (int cell : {93, 94, 95}) EXPECT_EQ(grid(cell).type, GridType::Road) << cell;
}

TEST_F(ObstacleTrapTest, CactusBombsPushBack) {
    DropBlock& trap = stand("Level2_Bomb_xianrenzhang1ob");
    Monster &last = walker(95), &first = walker(93);
    drag(trap, 93);
    seconds(0.4);
    EXPECT_EQ(last.way.mCurPoint, 2);
    EXPECT_EQ(first.way.mCurPoint, 2) << "not beyond the beginning";
}

TEST_F(ObstacleTrapTest, CactusesPrickWhomTheyHold) {
    DropBlock& trap = stand("Level2_Rock_2Aob");
    Monster& monster = walker(94);
    drag(trap, 95);
    fight(2);
    EXPECT_FALSE(monster.canMove());
    EXPECT_NEAR(monster.mMaxHp - monster.getHp(), (monster.mMaxHp / 10 + 160) / 100, 0.01);
}

TEST_F(ObstacleTrapTest, WhatObstaclesLeaveBehindGoesOffOnce) {
    stand("Level1_Rock_1ob");
    DropBlock& trap = battle->blocks->layTrap("Level1_Spring_1ob", grid(63));
    drag(trap, 94);
    EXPECT_EQ(grid(63).type, GridType::Build);
    build(1, 63);
    const Ref<DropBlock> kept(&trap);
    walker(94);
    fight(3);
    EXPECT_EQ(battle->blocks->blockList.size(), 1u);
    EXPECT_TRUE(grid(63).getTower()) << "whoever stands there now is left alone";
}

TEST_F(ObstacleTrapTest, GarlicSlowsAndMushroomsPoisonBossesToo) {
    for (const auto& [id, kind] : {std::pair("Level1_Bomb_dasuan1ob", StatusKind::MSubSpeed),
                                   {"Level1_Rock_1Aob", StatusKind::MSubHp}}) {
        SCOPED_TRACE(id);
        DropBlock& trap = stand(id);
        const Ref<Monster> near(&place(at(83))), boss(&place(at(95), "M00113")), far(&place(at(97)));
        drag(trap, 94);
        while (trap.grid) seconds(0.1);
        EXPECT_TRUE(near->buffExist(kind));
        EXPECT_TRUE(boss->buffExist(kind));
        EXPECT_FALSE(far->buffExist(kind));
        seconds(1);
        EXPECT_TRUE(all<Armature>(near->mDisplay->getArmature()).back()->playing()) << "its mark stays";
    }
}
