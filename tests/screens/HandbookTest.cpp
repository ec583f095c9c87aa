#include "src/screens/AllScreens.h"

#include "src/screens/ItemView.h"
#include "tests/screens/ScreenTest.h"

using testing::AllOf, testing::Contains, testing::HasSubstr, testing::Not;

/// A player with an onion, all pieces of a second hero and some of a third looks things up.
class HandbookTest : public ScreenTest {
protected:
    const Screen handbook = makeHandbookUI();

    void SetUp() override {
        ScreenTest::SetUp();
        giveTowers({hero("a", "T0101")});
        account().apply({{"update_backpack", {{"tower_piece", {{{"T0201_pi", 45}}, {{"T0301_pi", 12}}}}}}});
        reopen();
    }
    void reopen() {
        if (panel) close(*panel);
        open(handbook);
        screens().emplace("ItemView", makeItemView());
        settle();
    }
    /// Waits for the pictures.
    void settle() {
        const auto come = [this] {
            return std::ranges::all_of(cells(), [](const Node* cell) { return cell->shown(); });
        };
        EXPECT_TRUE(wait(come));
        seconds(0.5);
    }
    std::vector<Node*> cells() {
        std::vector<Node*> found;
        for (const int row : {1, 2})
            for (int column = 1; column <= 5; ++column)
                for (const Ref<Node>& cell : place(row, column).children()) found.push_back(cell.get());
        return found;
    }
    Node& place(int row, int column) { return panel->get<Node>(text("CCNode", row, column)); }
    void choose(int row, int column, float way = 0) {
        const Point at = place(row, column).toWindow({56, 90});
        engine().touches.began(0, at);
        engine().touches.ended(0, at + Point{way, 0});
        settle();
    }
};

TEST_F(HandbookTest, AHeroIsMadeFromPieces) {
    EXPECT_THAT(texts(), AllOf(Contains("12/30"), Not(Contains("45/30"))));
    EXPECT_TRUE(panel->get<Node>("TipReward").visible());
    press("Recruit");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("T0201"));
    std::exchange(sent, {})[0].reply(refusal("HintInsufficientMaterial"));
    EXPECT_THAT(texts(), Contains(getMessage("HintInsufficientMaterial")));
    press(ok());

    press("Recruit");
    ASSERT_EQ(sent.size(), 1u);
    sent[0].reply(gameReply(Json{{"update_tower", {hero("b", "T0201")}},
                                 {"update_backpack", {{"tower_piece", {{{"T0201_pi", 15}}}}}}}
                                .dump()));
    seconds(0.5);
    EXPECT_FALSE(panel->get<Node>("TipReward").visible());
    press("Hooray!");
    steps(1);
    EXPECT_THAT(texts(), AllOf(Not(Contains("Hooray!")), Not(Contains("Recruit")),
                               Not(Contains(getMessage("HintTowerPiece")))));
}

TEST_F(HandbookTest, EveryTabTellsOfWhatIsChosen) {
    struct Case {
        const char* tab;
        int column;
        std::vector<std::string> told;
    };
    for (const auto& [tab, column, told] :
         {Case{"Heroes", 3, {"TowerName_T0301", "TowerDescription_T0301"}},
          Case{"Monsters", 1, {"MonsterName_M00001"}},
          Case{"Props", 3, {"Bomb_Name", "Bomb_Describe", "Bomb001_Name", "Bomb002_Name", "Bomb003_Name"}}}) {
        press(tab);
        settle();
        choose(1, column);
        for (const std::string& message : told) EXPECT_THAT(texts(), Contains(getMessage(message))) << tab;
    }

    press("Sets");
    settle();
    choose(1, 2);
    press("Off-hand");
    EXPECT_THAT(texts(), Contains(getMessage("EquipName_2B2S1T1")));
    choose(1, 1); // back to the whole set
    EXPECT_THAT(texts(), Not(Contains(getMessage("EquipName_2B2S1T1"))));
    press("Hat");
    EXPECT_THAT(texts(), Contains(getMessage("EquipName_1B3S1T1Describe")));
    press("Back");
    EXPECT_THAT(texts(), Contains("Hat"));
}

TEST_F(HandbookTest, AHeroLeadsToHisShards) {
    choose(1, 3);
    press("Where are shards?");
    EXPECT_THAT(texts(), Contains(getTowerName("T0301_pi")));
}

TEST_F(HandbookTest, ItOpensWhereItWasLeft) {
    choose(1, 3, -60);
    EXPECT_THAT(texts(), AllOf(Contains("2/2"), Contains(getMessage("TowerDescription_T0101"))));
    choose(2, 5); // an empty place
    EXPECT_THAT(texts(), Contains(getMessage("TowerDescription_T0101")));
    choose(1, 2);
    EXPECT_THAT(texts(), Contains(getMessage("TowerDescription_T1201")));
    press("Sets");
    reopen();
    EXPECT_THAT(texts(), Contains("1/2"));
    press("Heroes");
    settle();
    EXPECT_THAT(texts(), AllOf(Contains("2/2"), Contains(getMessage("TowerDescription_T1201"))));
}
