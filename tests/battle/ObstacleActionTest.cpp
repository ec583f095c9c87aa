#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/obstacles/BlockInteraction.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/obstacles/InteractionBlock.h"
#include "tests/battle/TowerField.h"

/// Obstacles that do something once they are destroyed. One stands below the road, at cells 73, 74, 83 and
/// 84.
class ObstacleActionTest : public TowerField {
protected:
    void SetUp() override {
        TowerField::SetUp();
        addArt();
    }
    InteractionBlock& stand(const std::string& id, int level = 1) {
        lay(level, {{91, 98}}, {{73, id}}).changeStatus(BattleStatus::Start);
        return dynamic_cast<InteractionBlock&>(*battle->map->getGrid(73)->getBlock());
    }
    void destroy(Block& block) { block.beAttackByHurt(nullptr, AttackKind::Trigger, 1e9, ""); }
    MapPoint at(int cell) { return battle->map->getGrid(cell)->getPosition(); }
    double lost(const Monster& monster) { return std::round(monster.mMaxHp - monster.getHp()); }
};

TEST_F(ObstacleActionTest, GrowsBackWhileNobodyCanStrikeIt) {
    InteractionBlock& sphinx = stand("Level2_Sphinx01_4ob3");
    battle->focus->choose(sphinx);
    destroy(sphinx);
    EXPECT_FALSE(battle->focus->target());
    EXPECT_FALSE(battle->focus->choose(sphinx));
    seconds(4.9);
    EXPECT_EQ(sphinx.getAnimation().current(), "jinengdaiji") << "it waits for somebody to come";
    seconds(30);
    EXPECT_EQ(sphinx.getAnimation().current(), "lengque");
    EXPECT_NEAR(sphinx.getHp() / sphinx.getMaxHp(), 0.58, 0.02);
    EXPECT_FALSE(sphinx.beAttackByHurt(nullptr, AttackKind::Trigger, 1, ""));
    seconds(29.8);
    EXPECT_FALSE(sphinx.alive());
    seconds(0.4);
    EXPECT_TRUE(sphinx.alive());
    EXPECT_EQ(sphinx.getHp(), sphinx.getMaxHp());
    EXPECT_EQ(sphinx.getAnimation().current(), "jihuo");
}

TEST_F(ObstacleActionTest, TheSphinxFiresAtEachMonsterOnTheMap) {
    InteractionBlock& sphinx = stand("Level2_Sphinx01_4ob3");
    destroy(sphinx);
    seconds(3);
    const Ref<Monster> first(&place(at(91))), second(&place(at(12))), third(&place(at(98)));
    seconds(0.75);
    kill(*second);
    seconds(0.15);
    EXPECT_EQ(lost(*first), 0) << "rays need a moment";
    seconds(0.6);
    EXPECT_EQ(lost(*first), 300);
    EXPECT_EQ(lost(*third), 300);
    seconds(10);
    EXPECT_EQ(lost(*first), 300) << "it fires once";
    EXPECT_TRUE(battle->bullets->layer->children().empty());
}

TEST_F(ObstacleActionTest, TheHiveSendsABeeThatStingsAndLeaves) {
    InteractionBlock& hive = stand("Level1_2x2ob5");
    const auto bees = [&] {
        return std::ranges::count_if(battle->hud->display->children(), [](const Ref<Node>& node) {
            return dynamic_cast<const BlockInteraction*>(node.get()) != nullptr;
        });
    };
    const Ref<Monster> far(&place(at(98))), near(&place(at(94))), boss(&place(at(95), "M00113"));
    destroy(hive);
    EXPECT_EQ(bees(), 1);
    seconds(12);
    EXPECT_EQ(bees(), 0) << "after eight stings";
    EXPECT_EQ(lost(*boss), 1600) << "bosses first";
    EXPECT_EQ(lost(*near) + lost(*far), 0);
}

TEST_F(ObstacleActionTest, SmallChestsPayAndLargeOnesStayOpen) {
    InteractionBlock& large = stand("Chest_4ob1");
    const int gold = battle->gold;
    destroy(large);
    seconds(60);
    EXPECT_EQ(battle->gold, gold);
    EXPECT_FALSE(large.alive());
    EXPECT_EQ(battle->map->getGrid(73)->getBlock(), &large);

    destroy(stand("Chest_1ob1"));
    EXPECT_EQ(battle->gold, battle->level.InitGold + 30);
    EXPECT_TRUE(battle->blocks->blockList.empty());
    EXPECT_EQ(battle->map->getGrid(73)->type, GridType::Build);
}

TEST_F(ObstacleActionTest, TheBogGrabsAlongItsEdge) {
    const std::map<int, std::string> sides = {{72, "L"}, {62, "LB"}, {63, "B"}, {64, "B"}, {65, "RB"},
                                              {75, "R"}, {85, "R"},  {94, "T"}, {93, "T"}, {82, "L"},
                                              {73, ""},  {84, ""},   {76, ""},  {53, ""}};
    for (const auto& [cell, side] : sides) {
        SCOPED_TRACE(cell);
        InteractionBlock& bog = stand("Level3_Bog");
        const MapPoint inwards = bog.getPosition() - at(cell);
        const Ref<Monster> monster(&place(at(cell) + inwards * (30 / inwards.length())));
        destroy(bog);
        seconds(0.12);
        EXPECT_EQ(bog.getAnimation().current(), side.empty() ? "jihuo03" : "Cast_" + side);
        const int gold = battle->gold;
        seconds(1);
        EXPECT_EQ(monster->life(), side.empty() ? Life::Walking : Life::Gone);
        EXPECT_EQ(battle->gold, gold);
    }
}

TEST_F(ObstacleActionTest, TheBogHuntsForAWhileAndOnlyHurtsBosses) {
    InteractionBlock& bog = stand("Level3_Bog");
    const Ref<Monster> boss(&place(at(93), "M00113"));
    destroy(bog);
    seconds(0.6);
    EXPECT_EQ(lost(*boss), std::round(boss->mMaxHp / 10 + 150));
    boss->remove();
    const Ref<Monster> next(&place(at(94)));
    seconds(3);
    EXPECT_TRUE(next->alive()) << "it rests between two grabs";
    seconds(0.7);
    EXPECT_FALSE(next->alive());
    seconds(25.5);
    EXPECT_EQ(bog.getAnimation().current(), "jihuo03");
    seconds(0.5);
    EXPECT_EQ(bog.getAnimation().current(), "lengque");
    seconds(60);
    EXPECT_TRUE(bog.alive());
}

TEST_F(ObstacleActionTest, SyrupOfTheBogCoversTheRoadAroundIt) {
    InteractionBlock& bog = stand("Level3_Bog");
    const Ref<Monster> near(&place(at(95))), far(&place(at(96)));
    bog.getAnimation().play(bog.csv.PlayerSkillAct);
    seconds(1);
    EXPECT_TRUE(near->buffExist(StatusKind::SlowByPercent));
    EXPECT_FALSE(far->buffExist(StatusKind::SlowByPercent));
}

TEST_F(ObstacleActionTest, NobodyIsSwallowedAfterTheEnd) {
    InteractionBlock& bog = stand("Level3_Bog");
    const Ref<Monster> monster(&place(at(93)));
    destroy(bog);
    seconds(0.12);
    battle->gameOver(false);
    seconds(5);
    EXPECT_EQ(battle->score, 0);
    EXPECT_NE(monster->life(), Life::Gone);
}

TEST_F(ObstacleActionTest, WhatABossHasEatenOnlyComesBack) {
    InteractionBlock& hive = stand("Level1_2x2ob5");
    const double life = hive.getMaxHp();
    hive.claim();
    EXPECT_FALSE(hive.beAttackByHurt(nullptr, AttackKind::Trigger, 1, "")) << "the boss has it";
    for (int bite : {1, 2}) {
        const auto [reply, eaten] = hive.interactionAttack();
        EXPECT_EQ(reply, 5);
        EXPECT_FALSE(eaten);
        EXPECT_NEAR(hive.getHp(), life * (3 - bite) / 3, 0.01);
        EXPECT_EQ(hive.getAnimation().current(), text("bossjizhong", bite));
    }
    EXPECT_TRUE(hive.interactionAttack().eaten);
    EXPECT_EQ(hive.interactionAttack().hpReply, 0);
    seconds(61);
    ASSERT_TRUE(hive.alive());
    destroy(hive);
    EXPECT_EQ(hive.getAnimation().current(), "lengque") << "without a bee";
}

TEST_F(ObstacleActionTest, ASecondMealFinishesWhatIsLeft) {
    for (const auto& [lost, bites] : {std::pair{0.1, 2}, {0.4, 1}}) {
        SCOPED_TRACE(lost);
        InteractionBlock& hive = stand("Level1_2x2ob5");
        battle->focus->choose(hive);
        hive.claim();
        EXPECT_FALSE(battle->focus->target()) << "nobody can strike it now";
        hive.interactionAttack();
        hive.letGo();
        hive.beAttackByHurt(nullptr, AttackKind::Trigger, hive.getMaxHp() * lost, "");
        hive.claim();
        for (int bite = 1; bite <= bites; ++bite) EXPECT_EQ(hive.interactionAttack().eaten, bite == bites);
        seconds(61);
        EXPECT_TRUE(hive.alive());
        EXPECT_FALSE(hive.interactionAttack().eaten) << "a new meal";
    }
}

TEST_F(ObstacleActionTest, TriggersWaitForEachOther) {
    for (int cycle : {1, 2}) {
        SCOPED_TRACE(cycle);
        if (cycle == 1)
            lay(1, {{91, 98}}, {{73, "Level2_Trigger_2ob1"}, {53, "Level2_Trigger_2ob1"}})
                .changeStatus(BattleStatus::Start);
        auto& first = dynamic_cast<ArmatureBlock&>(*battle->map->getGrid(73)->getBlock());
        auto& second = dynamic_cast<ArmatureBlock&>(*battle->map->getGrid(54)->getBlock());
        destroy(first);
        seconds(70);
        EXPECT_EQ(first.getHp(), 0) << "it waits";
        destroy(second);
        EXPECT_EQ(first.getAnimation().current(), "Cast");
        EXPECT_EQ(second.getAnimation().current(), "Cast");
        seconds(35);
        EXPECT_EQ(first.getAnimation().color().g, 48);
        seconds(30.5);
        for (const ArmatureBlock* one : {&first, &second}) {
            EXPECT_TRUE(one->alive());
            EXPECT_EQ(one->getAnimation().color().g, 255);
        }
    }
}

TEST_F(ObstacleActionTest, HeroesInIceJoinThePlayer) {
    BattleField::build(15).changeStatus(BattleStatus::Start);
    const Ref<Block> ice = battle->blocks->blockList.back();
    const Grid& cell = *ice->cells().front();
    const int gold = battle->gold;
    EXPECT_FALSE(ice->isPlain());
    EXPECT_EQ(cell.type, GridType::Block);
    destroy(*ice);
    ASSERT_EQ(battle->towers->towers.size(), 1u);
    EXPECT_EQ(cell.getTower(), battle->towers->towers.front());
    EXPECT_EQ(cell.getTower()->getLevel(), 2) << "as raised as the map has it";
    EXPECT_EQ(cell.type, GridType::Tower);
    EXPECT_EQ(battle->gold, gold);
}
