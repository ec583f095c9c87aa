#include "src/account/GuildHelper.h"
#include "src/common/GuildClipLayer.h"
#include "src/screens/AllScreens.h"
#include "src/screens/OilDialog.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::Not;

/// The screen that raises heroes, over an empty scene.
class CharacterTest : public ScreenTest {
protected:
    void SetUp() override {
        ScreenTest::SetUp();
        giveTowers({hero("a", "T0101"), hero("b", "T0201", 3)});
        account().apply(player({{"gold", cost(3) + 15}, {"exp", 500}}));
        for (const int lesson : {Lessons::LevelUp, Lessons::EquipAddExp})
            account().guideSteps[text("Tollgate", lesson)] = 1;
        open(makeCharacterMainUI());
    }

    /// Of so many levels above the first.
    static int cost(int levels) {
        int sum = 0;
        while (levels > 0) sum += getUpgradeCost(levels--);
        return sum;
    }
    std::string reads(const char* label) const { return panel->get<Label>(label).text(); }
    void hold(double time) {
        const Point button = panel->get<Node>("UpgradeButton").toWindow({20, 20});
        engine().touches.began(0, button);
        seconds(time);
        engine().touches.ended(0, button);
        steps(1);
    }
};

TEST_F(CharacterTest, ALockedPlaceTellsWhatOpensIt) {
    touch(panel->get<Node>("T03Button"));
    EXPECT_THAT(texts(), Contains(getMessage("HintTeamPlace")));
}

TEST_F(CharacterTest, PiecesNameTheirSkills) {
    for (const Equip& piece : account().player.towers.at("a").mEquips)
        EXPECT_THAT(texts(), Contains(getMessage(text("TowerSkillName_", piece.csv->Skill))));
}

TEST_F(CharacterTest, APieceOfTheLastLevelIsFull) {
    EXPECT_THAT(texts(), Not(Contains("Max level")));
    const int last = tables().EquipCsv.at("1B1S1T1").MaxLevel;
    account().player.towers.at("a").mEquips[0] = Equip("1B1S1T1", equipExperience(last));
    open(makeCharacterMainUI());
    EXPECT_THAT(texts(), Contains("Max level"));
}

TEST_F(CharacterTest, LevelsAreBoughtAtOnceAndReportedTogether) {
    const int attack = std::stoi(reads("Damage"));
    hold(0.3);
    EXPECT_EQ(reads("CharacterLevel"), "3");
    EXPECT_EQ(account().player.mGold, cost(3) + 15 - cost(2));
    EXPECT_GT(std::stoi(reads("Damage")), attack);
    EXPECT_EQ(reads("StatusBoost1"), text("+", std::stoi(reads("Damage")) - attack));
    EXPECT_TRUE(sent.empty());

    hold(2); // the gold lasts for one more level
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("upgrade_character"));
    EXPECT_THAT(sent[0].body, HasSubstr("count=3"));
    sent[0].reply(refusal("HintNetError"));
    EXPECT_THAT(texts(), Contains(getMessage("HintInsufficientGold_2")));
    press("Cancel");

    sent.clear();
    panel->parent()->remove(); // the server hears of them at the latest now
    steps(1);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("count=3"));
}

TEST_F(CharacterTest, RefusedLevelsNeverGoToAnotherHero) {
    hold(0.1);
    EXPECT_EQ(account().player.mGold, cost(3) + 15 - cost(1));
    tap(panel->get<Node>("T02Button").toWindow({20, 20}));
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("id=a&"));
    std::exchange(sent, {})[0].reply(refusal("HintNetError"));
    EXPECT_THAT(texts(), Contains(getMessage("HintNetError")));
    EXPECT_EQ(account().player.mGold, cost(3) + 15);
    EXPECT_EQ(account().player.towers.at("a").upgradeLevel, 1);
    EXPECT_EQ(reads("CharacterLevel"), "3") << "the other hero is in front";
    press(ok());
    panel->parent()->remove();
    steps(1);
    EXPECT_TRUE(sent.empty());
}

TEST_F(CharacterTest, AHeroDoesNotOutgrowThePlayer) {
    account().player.mLevel = 1;
    hold(1);
    EXPECT_THAT(texts(), Contains(getMessage("HintCharacterUpgrade")));
    EXPECT_EQ(reads("CharacterLevel"), "1");
    EXPECT_EQ(account().player.mGold, cost(3) + 15);
}

/// The gold of a hero who can rise is his own choice.
TEST_F(CharacterTest, AutoRaisesOnlyTheHeroInFront) {
    account().player.mLevel = 60;
    TowerRecord& front = account().player.towers.at("a");
    for (const auto& [level, gold, told] :
         {std::tuple{60, 75, "HintCharacterFullLevel1"}, {9, 75, "HintInsufficientGold"}}) {
        front.upgradeLevel = level;
        account().player.mGold = gold;
        press("Auto");
        EXPECT_TRUE(sent.empty());
        EXPECT_THAT(texts(), Contains(getMessage(told)));
        press(ok());
    }
    store({{"u", {"1B1S2T1", 0}}}); // a better sword needs no gold
    press("Auto");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("auto_one_character"));
    EXPECT_THAT(sent[0].body, HasSubstr("id=a&"));
}

TEST_F(CharacterTest, AnAdvanceNeedsPieces) {
    press("Promote");
    steps(1);
    EXPECT_TRUE(sent.empty());
    account().apply({{"update_backpack", {{"tower_piece", {{{"T0101_pi", 5}}}}}}});
    press("Promote");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("advance_character"));
    EXPECT_FALSE(panel->get<Node>("CharacterStar2").visible());
    sent[0].reply(gameReply(Json{{"update_tower", {hero("a", "T0102_1")}}}.dump()));
    steps(1);
    EXPECT_TRUE(panel->get<Node>("CharacterStar2").visible());
}

TEST_F(CharacterTest, APieceTakesOilsUpToTheLevelOfItsHero) {
    account().apply({{"update_backpack", {{"property", {{{"DJ013", 9}}}}}}});
    showOils(*account().player.getTowerDetail("T0201"), 1); // he has level 3
    seconds(0.5);
    const auto layouts = all<Layout>(scene());
    const Layout& dialog =
        **std::ranges::find_if(layouts, [](Layout* one) { return one->find("plusButton"); });
    EXPECT_EQ(dialog.get<Label>("Stat3").text(), "Attack rate");
    const Point plus = dialog.get<Node>("plusButton").toWindow({20, 20});
    engine().touches.began(0, plus);
    seconds(1);
    engine().touches.ended(0, plus);
    EXPECT_EQ(dialog.get<Label>("CurExp").text(), "1") << "one is more than it can take";
    EXPECT_EQ(dialog.get<Label>("lv2").text(), "LV3");
    press("Apply");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("upgrade_equipment"));
    EXPECT_THAT(sent[0].body, HasSubstr("DJ013"));
    EXPECT_EQ(dialog.get<Label>("CurExp").text(), "0");
}

TEST_F(CharacterTest, LessonsLeadToTheFirstLevelAndTheFirstOil) {
    winLevel(1);
    account().apply({{"update_backpack", {{"property", {{{"DJ013", 9}}}}}}});
    const auto asked = [] {
        const auto lights = all<GuildClipLayer>(scene());
        return lights.empty() ? std::nullopt : lights.back()->gesture();
    };
    for (const bool refused : {true, false}) {
        account().guideSteps.clear();
        account().player.towers.at("a").upgradeLevel = 1;
        scene().removeChildren();
        open(makeCharacterMainUI());
        press("Promote"); // the spotlight lets nothing else be touched
        hold(2);
        EXPECT_EQ(reads("CharacterLevel"), "2") << "one level is enough for a lesson";
        EXPECT_TRUE(GuildHelper::isDone(Lessons::LevelUp));
        bool unsent = true;
        for (const char* next : {"the oils", "one of them", "use it"}) {
            SCOPED_TRACE(next);
            ASSERT_TRUE(asked());
            tap({20, 20});
            tap(asked()->from);
            steps(2);
            if (std::exchange(unsent, false))
                sent.back().reply(gameReply("{}")); // levels go before the screen does
            seconds(0.5);
        }
        ASSERT_THAT(sent.back().address, HasSubstr("upgrade_equipment"));
        EXPECT_FALSE(GuildHelper::isDone(Lessons::EquipAddExp)) << "it may be refused";
        sent.back().reply(refused ? refusal("HintNetError") : gameReply("{}"));
        if (refused) press(ok());
        EXPECT_FALSE(asked()) << "a refusal holds nobody";
        EXPECT_EQ(GuildHelper::isDone(Lessons::EquipAddExp), !refused);
    }
}
