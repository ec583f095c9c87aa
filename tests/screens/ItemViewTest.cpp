#include "src/screens/ItemView.h"
#include "src/screens/AllScreens.h"
#include "src/screens/LevelStartUI.h"
#include "src/screens/WorldMap.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::IsSupersetOf, testing::Not;

/// Cards that explain things, over an empty scene.
class ItemViewTest : public ScreenTest {
protected:
    void SetUp() override {
        ScreenTest::SetUp();
        screens() = {{"ItemView", makeItemView()}};
        giveTowers({hero("a", "T0101")});
    }
    Ref<Node> ask(const Json& question) {
        const Ref<Node> card = openScreen("ItemView", question);
        steps(1);
        return card;
    }
};

TEST_F(ItemViewTest, EveryItemIsExplained) {
    struct Case {
        Json question;
        const char* name;
    };
    for (const auto& [question, name] : {Case{"T0301", "TowerName_T0301"},
                                         {"T0101_pi", "TowerName_T0101"},
                                         {"1B1S1T1", "EquipName_1B1S1T1"},
                                         {"1B1S3T1_pi", "MaterialName_1B1S3T1_pi"},
                                         {"DJ013", "ShopItemName_IndianOil_S"},
                                         {"Gold3", "Gold"},
                                         {{{"id", "gold"}, {"amount", 500}}, "500"},
                                         {"Diamonds", "DiamondInfo"},
                                         {"strength", "PhysicalPowerInfo"},
                                         {"merit", "MeritInfo"},
                                         {"PlayerExp", "EXPInfo"}}) {
        SCOPED_TRACE(question.dump());
        const Ref<Node> card = ask(question);
        EXPECT_THAT(texts(), Contains(getMessage(name)));
        seconds(0.5);
        tap({320, 20}); // beside it
        EXPECT_FALSE(card->onStage());
    }
}

TEST_F(ItemViewTest, APieceIsShownAtItsLevel) {
    const EquipRow& row = tables().EquipCsv.at("1B1S1T1");
    for (const int level : {1, 20}) {
        const Ref<Node> card = ask({{"id", row.ID}, {"level", level}});
        EXPECT_THAT(texts(), Contains(text(int(row.attack().at(level)))));
        close(*card);
    }
}

TEST_F(ItemViewTest, CardsLeadOnToEachOther) {
    ask("1B1S1T1");
    touch(layoutWith("Pieces").get<Node>("Pieces"));
    steps(1);
    EXPECT_THAT(texts(), Contains(getMessage("TowerName_T0101")));
    EXPECT_EQ(scene().children().size(), 1u) << "the first has gone";
    touch(layoutWith("Choose1").get<Node>("Choose1"));
    steps(1);
    EXPECT_THAT(texts(), Contains(getMessage("TowerSkillDescription_swordsman_basicattack0001")));
    touch(layoutWith("SkillDescribe").get<Node>("Pieces"));
    steps(1);
    press("Find");
    steps(1);
    EXPECT_THAT(texts(), Contains(fillText(getMessage("HintTollgate"), 15)));
    tap({320, 20});
    ask({{"id", "T0101"}, {"source", false}});
    EXPECT_THAT(texts(), Not(Contains("Find")));
}

TEST_F(ItemViewTest, AGuideLeadsToOpenLevels) {
    const auto opened = [](const std::string& label) { return std::ranges::count(texts(), label); };
    ask("10B1S3T1_pi");
    EXPECT_EQ(opened("Go"), 0) << "no star has been won";
    tap({320, 20});

    winLevels(1, 2);
    account().tollgate.isJustFinishLevel(); // nothing new waits on the map
    WorldMap::show();
    ASSERT_TRUE(wait([] { return !all<ScrollView>(scene()).empty(); }));
    seconds(1);
    LevelStartUI::show(2);
    const Ref<Layout> dialog = &layoutWith("ButtonStartRaid");
    const Ref<Node> card = ask("T0101");
    press("Find");
    steps(1);
    EXPECT_EQ(opened("Go"), 1) << "of the levels that drop it, only the third is open";
    press("Go");
    steps(1);
    EXPECT_FALSE(dialog->onStage());
    EXPECT_EQ(account().tollgate.getCurrentID(), 3);
    EXPECT_EQ(layoutWith("ButtonStartRaid").get<Label>("Level").text(), "3");
    EXPECT_THAT(texts(), Not(Contains("Go")));
}
