#include "src/account/Account.h"
#include "src/battle/GameMap.h"
#include "src/battle/GameScene.h"
#include "src/battle/Settlement.h"
#include "src/battle/extras/Mission.h"
#include "src/frame/GameEvents.h"
#include "src/tables/Tables.h"
#include "tests/battle/BattleField.h"
#include "tests/net/RealServers.h"

TEST_F(BattleField, StatusGoesItsWay) {
    using enum BattleStatus;
    struct Case {
        BattleStatus from, to;
        bool accepted;
        bool blocked; ///< whether menus keep touches from the field afterwards
    };
    for (const auto& [from, to, accepted, blocked] :
         {Case{Prepare, Start, true, false}, Case{Prepare, Pause, false, true},
          Case{Prepare, Over, true, true}, Case{Start, Pause, true, true}, Case{Start, Over, true, true},
          Case{Pause, Start, true, false}, Case{Pause, Pause, false, true}, Case{Pause, Over, true, true},
          Case{Over, Over, false, true}, Case{Over, Pause, false, true}, Case{Over, Prepare, true, true}}) {
        SCOPED_TRACE(text(int(from), " to ", int(to)));
        Battle& one = build(1);
        if (from != Prepare) one.changeStatus(Start);
        if (from != Start) one.changeStatus(from);
        ASSERT_EQ(one.status(), from);
        EXPECT_EQ(one.changeStatus(to), accepted);
        EXPECT_EQ(one.status(), accepted ? to : from);
        EXPECT_EQ(one.ui->touchEnabled(), blocked);
    }
    build(1).changeStatus(Over);
    EXPECT_ANY_THROW(battle->changeStatus(Start));
    EXPECT_FALSE(battle->gameResume()) << "a lesson or a card may end after the battle";
}

TEST_F(BattleField, EveryLevelCanBeShownAndBegun) {
    int levels = 0;
    for (const TollgateRow& row : tables().TollgateScv) {
        if (tables().WaveCsv.find(row.ID).empty()) continue;
        SCOPED_TRACE(row.ID);
        ++levels;
        scene().add(GameScene::getSceneCapture(row.ID));
        build(row.ID).startGame();
        steps(2);
        scene().removeChildren();
    }
    EXPECT_EQ(levels, 186);
    EXPECT_FALSE(engine().halted());
}

/// Battles from their entry to their report, on the real servers.
class SceneTest : public RealServers {
protected:
    void SetUp() override {
        RealServers::SetUp();
        addArt();
        GameScene::screens = {
            .leaveBattle = [](const std::string&) { engine().director.replace(makeLayer()); }};
        newAccount();
        ask([](const OnReply& done) { server().CheckDevice(done); });
        account().apply(ask([](const OnReply& done) { server().Login(done); }));
        account().apply(ask([](const OnReply& done) { server().GetUserInfo({"stage", "backpack"}, done); }));
        account().tollgate.setTollgate(1);
    }
    void TearDown() override {
        engine().director.replace(makeLayer());
        steps(1);
        RealServers::TearDown();
    }

    static GameScene* field() { return dynamic_cast<GameScene*>(&scene()); }
    /// Whether another battle than this one begins.
    bool begins(const Battle* last = nullptr) {
        return wait([&] {
            const Battle* const now = field() ? field()->battle() : nullptr;
            return now && now != last && now->isPlaying();
        });
    }
    /// Presses a button as soon as it is there.
    void pressSoon(const std::string& caption) {
        EXPECT_TRUE(wait([&] { return std::ranges::count(texts(), caption); }));
        press(caption);
    }
    /// How often the server was asked this.
    long asked(const std::string& endpoint) const { return logged(text("O:local/", endpoint, ':')); }
};

TEST_F(SceneTest, ALevelIsEnteredReportedAndPlayedAgain) {
    GameScene::normalStart();
    ASSERT_TRUE(begins());
    Battle* const first = field()->battle();
    first->score = 900;
    bool shown = false;
    GameScene::screens.showResult = [&](GameScene&, const GameScene::Outcome& outcome) {
        shown = true;
        EXPECT_TRUE(outcome.win);
        EXPECT_EQ(outcome.bestScore, 0) << "the best before this battle";
    };
    first->gameover(true);
    first->gameover(false); // a kill and a leak in the same step
    ASSERT_TRUE(wait([&] { return shown; }));
    EXPECT_EQ(asked("game_end"), 1);
    EXPECT_EQ(account().tollgate.getScore(1), 900);

    field()->playAgain();
    ASSERT_TRUE(begins(first));
    EXPECT_EQ(asked("game_end"), 1);
    EXPECT_EQ(asked("enter_tollgate"), 2);
    EXPECT_EQ(field()->battle()->score, 0);
}

TEST_F(SceneTest, TheResultLeadsToAnotherTry) {
    GameScene::screens.showResult = showPanelResult;
    GameScene::normalStart();
    ASSERT_TRUE(begins());
    Battle* const first = field()->battle();
    first->gameover(true);
    pressSoon("Continue");
    EXPECT_EQ(account().tollgate.getMission(), (std::vector{0, 1, 0})) << "won without a skill";
    EXPECT_EQ(account().tollgate.getBonus(), (std::vector{1, 0, 1})) << "no tower was built too often";
    EXPECT_TRUE(wait([] { return std::ranges::count(texts(), "+1200"); })) << "the bonus comes on top";
    pressSoon("Again");
    ASSERT_TRUE(begins(first));
    EXPECT_EQ(field()->battle()->mission->getMissionStar(), 2) << "stars of earlier tries count";

    field()->battle()->gameover(true);
    pressSoon("Continue");
    seconds(5);
    EXPECT_TRUE(std::ranges::count(texts(), "+200")) << "a bonus is paid once";
}

TEST_F(SceneTest, RewardsAreExplainedAndUsedElsewhere) {
    std::vector<std::string> opened;
    GameScene::screens = {.leaveBattle = [&](const std::string& screen) { opened.push_back(screen); },
                          .open = [&](const std::string&, const Json& item) { opened.push_back(item); }};
    GameScene::normalStart();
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
    EXPECT_THAT(opened, testing::ElementsAre("gold", "T0301"));

    press("Treasure");
    press("OK");
    account().guideSteps["Tollgate1003"] = 1;
    opened.clear();
    for (const char* way : {"Treasure", "Promote", "Back"}) press(way);
    EXPECT_THAT(opened, testing::ElementsAre("TreasureUI", "CharacterMainUI", ""));
}

TEST_F(SceneTest, AnotherTryNeedsWhatADayAllows) {
    struct Case {
        int left, extra, strength;
        const char *told, *answer;
        bool begins;
    };
    for (const auto& [left, extra, strength, told, answer, again] :
         {Case{0, 0, 100, "HintTollgateRestriction", "OK", false},
          Case{0, 1, 0, "HintNotEnoughStamina2", "OK", false},
          Case{0, 1, 100, "ChallengeChance_2", "Cancel", false},
          Case{0, 1, 100, "ChallengeChance_2", "OK", true}}) {
        SCOPED_TRACE(text(told, ' ', answer));
        GameScene::normalStart();
        ASSERT_TRUE(begins());
        Battle* const first = field()->battle();
        first->changeStatus(BattleStatus::Over);
        account().tollgate.update({{{"id", 1},
                                    {"max_score", 0},
                                    {"max_star", 0},
                                    {"star_seq", {1, 1, 1}},
                                    {"remain_times", left},
                                    {"addition_times", extra}}});
        account().player.mStrength = strength;
        showPanelResult(*field(),
                        {.win = false, .bestScore = 0, .bonuses = {1, 1, 1}, .drop_list = Json::array()});
        press("Continue");
        steps(1);
        press("Again");
        steps(60);
        const std::string message = fillText(getMessage(told), getExtraCost(first->level, extra));
        EXPECT_TRUE(std::ranges::count(texts(), message)) << message;
        press(answer);
        EXPECT_TRUE(again ? begins(first) : wait([] { return !field(); }));
    }
}

TEST_F(SceneTest, TheMenuLeadsOutOfTheBattle) {
    GameScene::normalStart();
    ASSERT_TRUE(wait([&] { return field(); }));
    engine().events.send(MSG_BACKGROUND);
    EXPECT_FALSE(engine().director.paused()) << "it has not begun";
    ASSERT_TRUE(begins());

    engine().events.send(MSG_BACKGROUND);
    EXPECT_TRUE(engine().director.paused());
    press("Continue");
    EXPECT_TRUE(field()->battle()->isPlaying());
    EXPECT_FALSE(engine().director.paused());

    field()->openMenu();
    const Battle* const first = field()->battle();
    press("Restart");
    ASSERT_TRUE(begins(first));
    EXPECT_EQ(logged(R"("success":2)"), 1);
    EXPECT_EQ(asked("enter_tollgate"), 2);

    field()->openMenu();
    press("Leave");
    ASSERT_TRUE(wait([&] { return !field(); }));
    EXPECT_EQ(logged(R"("success":1)"), 1);
    EXPECT_FALSE(engine().director.paused());
}

TEST_F(SceneTest, AFailedReportCanBeSentAgain) {
    GameScene::normalStart();
    ASSERT_TRUE(begins());
    const int64_t germ = std::exchange(account().game.germ, 1); // the server knows of no such battle
    field()->battle()->gameover(false);
    pressSoon("Again");
    ASSERT_TRUE(wait([&] { return asked("game_end") == 2; }));
    account().game.germ = germ;
    pressSoon("Again");
    pressSoon("Leave");
    EXPECT_EQ(asked("game_end"), 3);
    EXPECT_TRUE(wait([&] { return !field(); }));
}
