#include "src/battle/obstacles/BlockMng.h"
#include "tests/account/Levels.h"
#include "tests/battle/TowerField.h"

using testing::ElementsAre;

class RoadSquareTest : public TowerField {
protected:
    void SetUp() override {
        TowerField::SetUp();
        lay(4, {{91, 98}}).changeStatus(BattleStatus::Start);
    }
    Grid& cell(int id) { return *battle->map->getGrid(id); }
    Grid& put(const std::string& square, int id = 84) {
        battle->map->createRoadGrid(square, cell(id));
        return cell(id);
    }
    bool marked(const Tower& hero) { return hero.display.front->child(ROAD_SQUARE_EFFECT); }
};

TEST_F(RoadSquareTest, LieWhereTheMapSaysFromTheFourthLevelOn) {
    for (const auto& [level, squares] : {std::pair{3, 0}, {9, 1}, {8, 2}}) {
        const Battle& field = BattleField::build(level);
        EXPECT_EQ(
            std::ranges::count_if(field.map->grids(), [](const Grid& one) { return one.getRoadGrid(); }),
            squares)
            << level;
    }
}

TEST_F(RoadSquareTest, StrengthenTheTowerOnThem) {
    struct Case {
        const char* square;
        StatChange expected;
        bool marks; ///< the tower
    };
    const TowerStats plain = build(2, 22).stats();
    int at = 32;
    for (const auto& [square, expected, marks] : {
             Case{"rg1_4", {&TowerStats::pAtt, 1.3}, true},
             Case{"rg2_3", {&TowerStats::pAtt, 1}, false},
             Case{"rg3", {&TowerStats::speed, 1.1}, true},
             Case{"rg5_4", {&TowerStats::crit, 1.12}, true},
             Case{"rg6", {&TowerStats::pAtt, 1}, false},
             Case{"rg8_4", {&TowerStats::pAtt, 1.25}, true},
         }) {
        put(square, at);
        Tower& hero = build(2, at++);
        EXPECT_DOUBLE_EQ(hero.stats().*expected.stat, plain.*expected.stat * expected.factor) << square;
        EXPECT_EQ(marked(hero), marks) << square;
    }
    // The magic attack of a swordsman, who has none, grows all the same.
    EXPECT_DOUBLE_EQ(cell(33).getRoadGrid()->changes().at(0).factor, 1.15);
}

TEST_F(RoadSquareTest, FertileOnesChangeAllPrices) {
    EXPECT_EQ(TowerMng::priceOn(put("rg7_2"), 101), 81);
    EXPECT_EQ(TowerMng::priceOn(put("rg7_4", 82), 100), 55);
}

TEST_F(RoadSquareTest, PayGoldOrGivePowerAsTimePasses) {
    put("rg6_2", 32);
    put("rg4_4", 34);
    build(1, 32);
    Tower &hero = build(3, 34), &young = build(2, 22);
    put("rg4_4", 22);
    const int gold = battle->gold;
    seconds(4.9);
    EXPECT_EQ(battle->gold, gold);
    EXPECT_EQ(hero.getNowPower(), 6);
    seconds(10.3);
    EXPECT_EQ(battle->gold, gold + 3 * 15);
    EXPECT_EQ(hero.getNowPower(), 5 * 6);
    battle->gamePause();
    seconds(6);
    EXPECT_EQ(battle->gold, gold + 3 * 15);
    EXPECT_EQ(young.getNowPower(), 0);
}

TEST_F(RoadSquareTest, ShowWhileTheirCellIsFree) {
    const size_t before = battle->under->children().size();
    Grid& grid = put("rg1");
    ASSERT_EQ(battle->under->children().size(), before + 1);
    const auto shown = [&] {
        return std::ranges::any_of(battle->under->children(), [&](const Ref<Node>& node) {
            return node->visible() && node->position() == grid.getPosition().inMapLayer();
        });
    };
    EXPECT_TRUE(shown());
    Tower& hero = build();
    EXPECT_FALSE(shown());
    hero.disappear();
    EXPECT_TRUE(shown());
    battle->blocks->createOneBlock("Level1_1x1ob1", grid);
    EXPECT_FALSE(shown());
    grid.getBlock()->beAttackByHurt(nullptr, AttackKind::Trigger, 1e9, "");
    EXPECT_TRUE(shown());
}

TEST_F(RoadSquareTest, AreDrawnFromTheTypesThatThePlayerKnows) {
    const auto drawMany = [](int lastUnlock) {
        Random random;
        int last = 1;
        std::vector<int> types;
        for (int i = 0; i < 300; ++i) {
            const std::string id = RoadGrid::draw(random, lastUnlock, last);
            types.push_back(int(tables().RoadGridConfig.at(id).Type));
        }
        return types;
    };
    const auto kinds = [&](int lastUnlock) {
        const std::vector<int> types = drawMany(lastUnlock);
        return std::set<int>(types.begin(), types.end());
    };
    EXPECT_THAT(kinds(7), ElementsAre(1));
    EXPECT_THAT(kinds(16), ElementsAre(1, 2, 3, 4));
    EXPECT_THAT(kinds(31), ElementsAre(1, 2, 3, 4));
    EXPECT_THAT(kinds(49), ElementsAre(1, 2, 3, 4, 5, 7, 8));
    EXPECT_THAT(kinds(50), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    const std::vector<int> late = drawMany(60);
    for (size_t i = 0; i < late.size(); ++i) EXPECT_EQ(late[i] == 1, i % 2 == 1) << i;

    winLevel(60);
    for (int i = 0; i < 6; ++i) {
        lay(4, {{91, 98}});
        EXPECT_EQ(put("rg9").getRoadGrid()->csv.Type == RoadGridType::PAttack, i % 2 == 1)
            << "they also take turns from battle to battle";
    }
}
