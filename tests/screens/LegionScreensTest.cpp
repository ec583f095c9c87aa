#include "src/account/GuildHelper.h"
#include "src/battle/pvp/PVPScene.h"
#include "src/common/BackKey.h"
#include "src/screens/AllScreens.h"
#include "src/screens/HomeUI.h"
#include "src/screens/MainUI.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

using testing::AllOf, testing::Contains, testing::HasSubstr, testing::Not;

/// The main menu of a player with six lords, and all that the legion shows in it. It is noon.
class LegionScreensTest : public ScreenTest {
protected:
    static constexpr int GOLD = 1000;

    void SetUp() override {
        ScreenTest::SetUp();
        clock.time = fromCalendar({2026, 3, 3, 12, 0, 0, 0});
        std::vector<Json> heroes;
        for (int type = 1; type <= 6; ++type) heroes.push_back(hero(id(type), number(type), 9));
        heroes.pop_back(); // only lords of the team show in the menu
        giveTowers(heroes);
        screens() = {{"HomeUI", makeHomeUI()},
                     {"PvpMainUI", makePvpMainUI()},
                     {"PvpRewardListUI", makePvpRewardListUI()},
                     {"PvpLegionManagerUI", makePvpLegionManagerUI()},
                     {"PvpLegionUI", makePvpLegionUI()},
                     {"PvpShopUI", makePvpShopUI()}};
        MainUI::show();
        ASSERT_TRUE(wait([] { return dynamic_cast<MainUI*>(&scene()); }));
        seconds(1);
        for (auto& each : std::exchange(sent, {})) each.reply(refusal("HintNetError")); // the mails
    }

    static std::string id(int type) { return std::string(1, char('a' + type - 1)); }
    static std::string number(int type) { return text("T0", type, "01"); }
    static Json lord(int type, int position = 0, int level = 5) {
        return {{"lord_id", id(type)}, {"lord_no", number(type)},
                {"lord_lvl", 9},       {"corps_level", level},
                {"pos", position},     {"lord_equip", {{{"x", {text(type, "B1S1T1"), 0}}}}}};
    }
    static Json user(int64_t uin, int rank) {
        return {{"uin", uin},
                {"rank", rank},
                {"dis_name", text("player ", uin)},
                {"pvp_atk", 100 * uin},
                {"formation", {lord(1, 1), lord(2, 2), lord(3, 3), lord(4, 4), lord(5, 5)}}};
    }
    /// What the server tells of the ladder.
    static Json ladder(const Json& own = Json::object()) {
        Json self = user(1, 50), all = Json::array();
        self.update({{"merit_point", 700}, {"daily_times", 8}, {"is_reward_ready", 0}});
        self.update(own);
        for (int type = 1; type <= 6; ++type) all.push_back(lord(type, type % 6));
        return {{"self_pvp_user_data", self},
                {"self_pvp_mgr_user_data", all},
                {"daily_pvp_rank", 4},
                {"ranklist_pvp_user_data_list", {user(91, 1), user(92, 2), user(93, 3)}},
                {"enemy_pvp_user_data_list", {user(41, 31), user(42, 32), user(43, 33)}}};
    }
    /// Answers the only request.
    void answer(const Json& data) {
        ASSERT_EQ(sent.size(), 1u);
        const Sent request = std::exchange(sent, {})[0];
        request.reply(gameReply(data.dump()));
        steps(1);
    }
    void refuse(const std::string& error) {
        ASSERT_EQ(sent.size(), 1u);
        std::exchange(sent, {})[0].reply(refusal(error));
        EXPECT_THAT(texts(), Contains(getMessage(error)));
        press(ok());
        steps(1);
    }
    void openHub(const Json& own = Json::object()) {
        MainUI::showUI("PvpMainUI");
        answer(ladder(own));
        seconds(1);
    }
    void open(const char* screen) {
        openHub();
        MainUI::showUI(screen);
        seconds(1);
    }
    static std::string reads(const char* label) { return layoutWith(label).get<Label>(label).text(); }
    static void touchMember(const std::string& name) { touch(layoutWith(name).get<Node>(name)); }
};

TEST_F(LegionScreensTest, TheLadderIsAskedForWhenItMayHaveChanged) {
    MainUI::showUI("PvpMainUI");
    EXPECT_THAT(sent.at(0).address, HasSubstr("main_pvp_info"));
    refuse("HintCompetitiveHeroNotEnough");
    EXPECT_THAT(texts(), Contains("Adventure")) << "the player stays at home";

    openHub();
    EXPECT_EQ(reads("Number1"), "33") << "of the last card";
    press("Prizes");
    seconds(1);
    tap({604, 832});
    seconds(1);
    EXPECT_TRUE(sent.empty());
    tap({604, 832});
    seconds(1);
    MainUI::showUI("PvpMainUI");
    EXPECT_EQ(sent.size(), 1u) << "others go on while the player is away";
}

TEST_F(LegionScreensTest, ArmiesCanBeStudiedBeforeAChallenge) {
    openHub();
    EXPECT_EQ(reads("tiaozhancishu1"), "8");
    account().apply({{"daily_times", 10}});
    EXPECT_EQ(reads("tiaozhancishu1"), "10") << "another day has begun";
    touchMember("SpriteNode2"); // the second best
    EXPECT_THAT(texts(), AllOf(Contains("player 92"), Contains("9200"), Contains("Lv5")));
    EXPECT_FALSE(layoutWith("infoButton").get<Node>("infoButton").visible());
    seconds(0.5);
    tap({320, 20});

    std::vector<Layout*> cards = all<Layout>(scene());
    std::erase_if(cards, [](const Layout* one) { return !one->find("tiaozhan"); });
    ASSERT_EQ(cards.size(), 3u);
    touch(cards[1]->get<Node>("SpriteNode1"));
    EXPECT_THAT(texts(), Contains("player 42"));
    touchMember("infoButton");
    EXPECT_THAT(sent.at(0).body, AllOf(HasSubstr("eid=42&"), HasSubstr("erk=32&"), HasSubstr("srk=50&")));
    refuse("HintEnemyRankChange");

    press("Others");
    EXPECT_THAT(sent.at(0).address, HasSubstr("main_pvp_info")) << "the own rank may have changed";
    Json overtaken = ladder();
    overtaken["self_pvp_user_data"]["rank"] = 51;
    answer(overtaken);
    press("Fight");
    EXPECT_THAT(sent.at(0).body, HasSubstr("srk=51&"));
    refuse("HintEnemyRankChange");
    press("Others");
    answer(overtaken);
    press("Others");
    answer({{"pvp_user_data_list", {user(44, 34)}}});
    EXPECT_THAT(texts(), AllOf(Contains("player 44"), Not(Contains("player 42"))));
}

TEST_F(LegionScreensTest, AChallengeIsFoughtAndReported) {
    PVPScene::leaveBattle = [] { MainUI::show("PvpMainUI"); };
    const auto side = [](const char* name, int level) {
        Json pieces = Json::array(), armies = Json::array();
        for (const char* piece : {"1B1S1T1", "1B2S1T1", "1B3S1T1"})
            pieces.push_back({{"no", piece}, {"exp", 0}});
        for (int army = 1; army <= 5; ++army)
            armies.push_back({{"lord_no", "T0101"},
                              {"lord_lvl", text(level)},
                              {"lord_equip", pieces},
                              {"corps_level", level},
                              {"corps_soldier_count_max", 1}});
        return Json{
            {"dis_name", name}, {"icon", 1}, {"pvp_atk", 10 * level}, {"rank", 50}, {"formation", armies}};
    };
    Json enemy = side("they", 2);
    for (Json& army : enemy["formation"]) army["lord_equip"] = Json::array(); // they wear what all begin with
    enemy["formation"][0]["lord_equip"] = {{{"no", "unheard of here"}, {"exp", 0}}};
    openHub();
    press("Fight");
    answer({{"self", side("we", 40)}, {"enemy", enemy}});
    ASSERT_TRUE(wait([] { return dynamic_cast<PVPScene*>(&scene()); }));
    for (int i = 0; i < 60 * 60 && sent.empty(); ++i) steps(1);
    EXPECT_THAT(sent.at(0).address, HasSubstr("pvp_result"));
    std::exchange(sent, {})[0].reply(refusal("HintBattleDataError"));
    press("Again");
    answer({{"gain_score", 30}, {"gain_money", 777}, {"self_rank", "31"}, {"enemy_rank", 50}});
    seconds(1);
    EXPECT_THAT(texts(), AllOf(Contains("Victory!"), Contains("they"), Contains("777"), Contains("31")));
    press("Continue");
    EXPECT_TRUE(wait([&] {
        return std::ranges::any_of(
            sent, [](const Sent& one) { return one.address.find("main_pvp_info") != one.address.npos; });
    })) << "the ranks are new";
}

TEST_F(LegionScreensTest, TheRankOfTheEveningIsPaidOnce) {
    openHub({{"is_reward_ready", "1"}});
    touchMember("lingqujiangli");
    EXPECT_THAT(texts(), AllOf(Contains("80000"), Contains("120"), Contains("1000"))) << "rank 4";
    const Layout& box = layoutWith("MessageContents");
    const Point yes = box.toWindow({270, 76});
    tap(yes);
    sent.back().reply(refusal("HintNetError"));
    sent.clear();
    press(ok());
    tap(yes);
    tap(yes);
    answer({{"merit_point", 1700}});
    EXPECT_EQ(account().player.mPvpPlayerData.merit_point, 1700);
    tap({320, 20}); // closes the box before it does so itself
    seconds(2);
    EXPECT_FALSE(layoutWith("lingqujiangli").get<Node>("lingqujiangli").shown());
}

TEST_F(LegionScreensTest, TheBackKeyLeavesNothingThatIsStillNeeded) {
    const auto goBack = [this] {
        engine().keyReleased(BACK_KEY);
        seconds(1);
    };
    openHub({{"is_reward_ready", 1}});
    press("Merit shop");
    goBack();
    refuse("HintNetError");
    touchMember("lingqujiangli");
    goBack(); // closes only the card
    touchMember("lingqujiangli");
    tap(layoutWith("MessageContents").toWindow({270, 76}));
    answer({{"merit_point", 1700}});
    seconds(2);
    EXPECT_THAT(texts(), Contains("Others"));
    goBack();
    EXPECT_THAT(texts(), Not(Contains("Others")));
}

TEST_F(LegionScreensTest, OnlyAWholeTeamIsTrained) {
    const std::string tooFew = getMessage("HintCompetitiveHeroNotEnough");
    MainUI::showUI("PvpMainUI");
    answer(Json::object());
    seconds(1);
    press("My legion");
    EXPECT_THAT(texts(), Contains(tooFew));
    press(ok());

    MainUI::showUI("HomeUI");
    seconds(1);
    openHub({{"formation", {lord(1, 1), lord(2, 2)}}});
    press("My legion");
    seconds(1);
    EXPECT_THAT(texts(), AllOf(Contains("To training"), Not(Contains(tooFew))))
        << "there are six to choose from";
}

TEST_F(LegionScreensTest, ABrokenLadderChangesNothing) {
    openHub();
    Json broken = ladder();
    broken["self_pvp_mgr_user_data"] = {{{"lord_no", "T0101"}}};
    account().apply(broken);
    EXPECT_EQ(account().player.getMainLordTeam().size(), 5u);
}

TEST_F(LegionScreensTest, TheEveningIsCountedDownTo) {
    struct Case {
        int hour, minute, second;
        const char* left;
    };
    for (const auto& [hour, minute, second, left] : {Case{EVENING - 4, 0, 0, "04:00:00"},
                                                     {EVENING - 1, 59, 59, "00:00:01"},
                                                     {EVENING, 0, 1, "23:59:59"},
                                                     {EVENING, 0, 0, "00:00:00"}}) {
        clock.time = fromCalendar({2026, 3, 3, hour, minute, second, 0});
        MainUI::showUI("HomeUI");
        seconds(1);
        openHub();
        EXPECT_EQ(reads("chakanjiangli1"), left);
    }
}

TEST_F(LegionScreensTest, TrainingEndsWithTheGold) {
    account().apply(player({{"gold", GOLD}}));
    open("PvpLegionManagerUI");
    const int might = std::stoi(reads("JuntuanzongzhanliTTF"));
    const int first = tables().CorpsExp.at(5).LevelExp, second = tables().CorpsExp.at(6).LevelExp;
    account().apply(player({{"gold", first + second}}));
    const Point button = layoutWith("UpgradeButton").get<Node>("UpgradeButton").toWindow({20, 20});
    engine().touches.began(0, button);
    seconds(1);
    engine().touches.ended(0, button);
    EXPECT_THAT(texts(), Contains(getMessage("HintInsufficientGold_2")));
    press("Cancel");
    EXPECT_EQ(account().player.mGold, 0);
    EXPECT_GT(std::stoi(reads("JuntuanzongzhanliTTF")), might);
    seconds(1);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr(R"({"a":7})"));
    refuse("HintCorpsNotExist");
    EXPECT_EQ(account().player.mGold, first + second);
    EXPECT_EQ(std::stoi(reads("JuntuanzongzhanliTTF")), might);

    tap(button);
    touchMember("CCNode2"); // first the server hears of it
    EXPECT_THAT(sent.at(0).body, HasSubstr(R"({"a":6})"));
    answer({{"upgrade_corps", {{"a", 6}}}});
    account().apply({{"upgrade_corps", {{"b", 9}}}});
    touchMember("CCNode1");
    touchMember("CCNode2");
    EXPECT_FALSE(layoutWith("UpgradeButton").get<Button>("UpgradeButton").enabled())
        << "his hero has level 9";
    tap({604, 832});
    seconds(1);
    EXPECT_THAT(sent.at(0).address, HasSubstr("main_pvp_info"));
}

TEST_F(LegionScreensTest, TheLegionHasATeamOfItsOwn) {
    open("PvpLegionUI");
    press("To training");
    seconds(1);
    EXPECT_TRUE(sent.empty()) << "nothing has changed";
    press("Line-up");
    seconds(1);
    touch(layoutWith("Tip").get<Node>("CCNode1"));
    steps(1);
    std::vector<Layout*> rows = all<Layout>(scene());
    std::erase_if(rows, [](const Layout* layout) { return !layout->find("ChooseTower1"); });
    touch(rows.at(1)->get<Node>("ChooseTower1"));
    press("To training");
    EXPECT_THAT(sent.at(0).address, HasSubstr("update_battle_team"));
    EXPECT_THAT(sent[0].body, HasSubstr(R"(["f","b","c","d","e"])"));
    refuse("HintTowerPosError");
    press("To training");
    answer({{"update_battle_team_data", {lord(6, 1), lord(2, 2), lord(3, 3), lord(4, 4), lord(5, 5)}}});
    seconds(1);
    EXPECT_EQ(account().player.getMainLordTeam()[0]->lord_id, "f");
    EXPECT_THAT(texts(), Contains("Train"));
}

TEST_F(LegionScreensTest, TheMeritShopHasNewGoodsEveryEvening) {
    const auto goods = [](int count, int cards) {
        Json offers = Json::array();
        for (int i = 1; i <= 9; ++i)
            offers.push_back({{"type_id", text("offer", i)},
                              {"type", "3"},
                              {"id", i == 8 ? "nothing that this game knows" : "gold"},
                              {"price", 200 + i},
                              {"count", i == 1 ? count : 5000}});
        return Json{{"corps_shop", offers}, {"update_backpack", {{"property", {{{"DJ011", cards}}}}}}};
    };
    openHub();
    press("Merit shop");
    EXPECT_THAT(sent.at(0).body, HasSubstr("use_refresh_card=0"));
    refuse("HintNetError");
    EXPECT_THAT(texts(), Contains("Others")) << "the hub stays";
    press("Merit shop");
    answer(goods(10'000, 2));
    seconds(1);
    EXPECT_THAT(texts(), AllOf(Contains("208"), Not(Contains("209")), Contains("700")));

    press("201");
    EXPECT_THAT(sent.at(0).body, HasSubstr("type_id=offer1&"));
    refuse("HintMeritPointNotEnough");
    press("201");
    Json sold = goods(0, 2);
    sold["merit_point"] = 499;
    answer(sold);
    EXPECT_THAT(texts(), AllOf(Contains("+10000"), Contains("Sold out"), Contains("499")));
    press("New goods now");
    EXPECT_THAT(sent.at(0).body, HasSubstr("use_refresh_card=1"));
    answer(goods(10'000, 1));
    EXPECT_THAT(texts(), Not(Contains("Sold out")));

    clock.time += secondsToEvening() - 3;
    seconds(2);
    EXPECT_TRUE(sent.empty());
    clock.time += 10;
    seconds(2);
    answer(goods(0, 1));
    EXPECT_THAT(texts(), Contains("Sold out"));

    clock.time -= 48 * 3600; // somebody has set it back, and the server has other goods
    seconds(2);
    answer(goods(10'000, 1));
    EXPECT_THAT(texts(), Not(Contains("Sold out")));

    clock.time += 24 * 3600;
    seconds(2);
    answer(Json::object());
    seconds(3);
    EXPECT_TRUE(sent.empty()) << "a shop without new goods lets the player go on";
}

TEST_F(LegionScreensTest, LessonsLeadToTheFirstBattle) {
    winLevels(1, 15);
    openHub();
    press("Others"); // the spotlight lets only the way to the armies be pressed
    EXPECT_TRUE(sent.empty());
    press("My legion");
    seconds(1);

    const Point button = layoutWith("UpgradeButton").get<Node>("UpgradeButton").toWindow({20, 20});
    engine().touches.began(0, button);
    seconds(1);
    engine().touches.ended(0, button);
    seconds(1);
    EXPECT_FALSE(GuildHelper::needGuildPvpCorps());
    const auto order = std::ranges::find_if(
        sent, [](const Sent& one) { return one.address.find("upgrade_corps") != one.address.npos; });
    ASSERT_NE(order, sent.end());
    EXPECT_THAT(order->body, HasSubstr(R"({"a":6})")) << "however long the player holds";
    order->reply(gameReply(R"({"upgrade_corps": {"a": 6}})"));
    sent.clear();
    press("Line-up");
    tap({604, 832});
    EXPECT_THAT(sent.at(0).body, HasSubstr("gs=1")) << "the server offers somebody weak";
    answer(ladder());
    seconds(1);
    press("Others");
    EXPECT_TRUE(sent.empty());
    press("Fight");
    EXPECT_THAT(sent.at(0).body, AllOf(HasSubstr("gs=1"), HasSubstr("eid=43&")));
}
