#include "src/screens/Settlement.h"

#include "src/battle/extras/Mission.h"
#include "tables/Tables.h"
#include "tests/account/Levels.h"
#include "tests/battle/SceneField.h"

class SettlementTest : public SceneField {};

TEST_F(SettlementTest, TheResultLeadsToAnotherTry) {
    GameScene::screens.showResult = showPanelResult;
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    Battle* const first = field()->battle();
    const int money = first->level.Money, bonus = 1000;
    first->gameOver(true);
    pressSoon("Continue");
    EXPECT_EQ(account().tollgate.getMission(), (std::vector{0, 1, 0})) << "won without a skill";
    EXPECT_EQ(account().tollgate.getBonus(), (std::vector{1, 0, 1})) << "no tower was built too often";
    EXPECT_TRUE(wait([=] { return std::ranges::count(texts(), text("+", money + bonus)); }));
    pressSoon("Again");
    ASSERT_TRUE(begins(first));
    EXPECT_EQ(field()->battle()->mission->getMissionStar(), 2) << "stars of earlier tries count";

    field()->battle()->gameOver(true);
    pressSoon("Continue");
    seconds(5);
    EXPECT_TRUE(std::ranges::count(texts(), text("+", money))) << "a bonus is paid once";
}

TEST_F(SettlementTest, RewardsAreExplainedAndUsedElsewhere) {
    std::vector<std::string> opened;
    GameScene::screens = {.leaveBattle = [&](const std::string& screen) { opened.push_back(screen); },
                          .open =
                              [&](const std::string&, const Json& item) {
                                  opened.push_back(item);
                                  return nullptr;
                              }};
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    field()->battle()->changeStatus(BattleStatus::Over);
    showPanelResult(*field(), {.win = true,
                               .bestScore = 0,
                               .bonuses = {1, 1, 1},
                               .drop_list = *parseJson(R"([{"type": 3, "drop_id": "1", "count": 5},
                                                           {"type": 1, "drop_id": "T0301_pi", "count": 2},
                                                           {"type": 1, "drop_id": "unknown", "count": 1}])")});
    press("Continue");
    const auto pages = all<Layout>(scene());
    const Layout& page = **std::ranges::find_if(pages, [](Layout* one) { return one->find("Item1"); });
    for (int slot = 1; slot <= 4; ++slot) tap(page.get<Node>(text("Item", slot)).windowPosition());
    EXPECT_THAT(opened, testing::ElementsAre("gold", "T0301_pi"));

    press("Treasure");
    press(ok());
    winLevel(3);
    opened.clear();
    for (const char* way : {"Treasure", "Promote", "Onward"}) press(way);
    EXPECT_THAT(opened, testing::ElementsAre("TreasureUI", "CharacterMainUI", ""));
}

TEST_F(SettlementTest, AnotherTryNeedsWhatADayAllows) {
    struct Case {
        int left, extra, strength;
        std::string told, answer;
        bool begins;
    };
    for (const auto& [left, extra, strength, told, answer, again] :
         {Case{0, 0, 100, "HintTollgateRestriction", ok(), false},
          Case{0, 1, 0, "HintNotEnoughStamina2", ok(), false},
          Case{0, 1, 100, "ChallengeChance_2", "Cancel", false},
          Case{0, 1, 100, "ChallengeChance_2", ok(), true}}) {
        SCOPED_TRACE(text(told, ' ', answer));
        BattleFlow::normalStart();
        ASSERT_TRUE(begins());
        Battle* const first = field()->battle();
        first->changeStatus(BattleStatus::Over);
        account().tollgate.update({{{"id", 1},
                                    {"max_score", 0},
                                    {"max_star", 1},
                                    {"star_seq", {0, 1, 1}},
                                    {"remain_times", left},
                                    {"addition_times", extra}}});
        account().player.mStrength = strength;
        showPanelResult(*field(),
                        {.win = false, .bestScore = 0, .bonuses = {1, 1, 1}, .drop_list = Json::array()});
        press("Continue");
        steps(1);
        const int cost = getExtraCost(first->level, extra);
        press(extra ? fillText(getMessage("HintUiSettlement_Extra"), cost) : "Again");
        steps(60);
        const std::string message = fillText(getMessage(told), cost);
        EXPECT_TRUE(std::ranges::count(texts(), message)) << message;
        press(answer);
        EXPECT_TRUE(again ? begins(first) : wait([] { return !field(); }));
    }
}

TEST_F(SettlementTest, AnEndlessRunIsComparedAndPlayedAgain) {
    GameScene::screens.showResult = showPanelResult;
    openEndless();
    BattleFlow::startInfinity();
    for (const auto& [score, mark] : {std::pair{500, "New record!"}, {400, ""}, {600, "New record!"}}) {
        SCOPED_TRACE(score);
        ASSERT_TRUE(begins());
        Battle* const run = field()->battle();
        run->score = score;
        run->gameOver(false);
        EXPECT_TRUE(wait([] { return std::ranges::count(texts(), "Share"); }));
        EXPECT_EQ(std::ranges::count(texts(), "New record!"), *mark ? 1 : 0);
        // The display of the battle shows the score, too.
        EXPECT_EQ(std::ranges::count(texts(), text(std::max(score, 500))), score == 400 ? 2 : 4);
        press("Continue");
        steps(1);
        press("Again");
        ASSERT_TRUE(begins(run));
    }
}

TEST_F(SettlementTest, AnEventShowsItsLootAfterAMoment) {
    GameScene::start({.level = 20001});
    ASSERT_TRUE(begins());
    field()->battle()->changeStatus(BattleStatus::Over);
    field()->battle()->score = 321;
    showPanelResult(*field(), {.win = false,
                               .bestScore = 0,
                               .bonuses = {1, 1, 1},
                               .drop_list = *parseJson(R"([{"type": 3, "drop_id": "1", "count": 5}])")});
    EXPECT_FALSE(std::ranges::count(texts(), "321"));
    seconds(2);
    EXPECT_TRUE(std::ranges::count(texts(), "321"));
    press("Back");
    EXPECT_TRUE(wait([] { return !field(); }));
}
