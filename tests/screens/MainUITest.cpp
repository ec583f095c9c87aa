#include "src/screens/MainUI.h"
#include "src/screens/AllScreens.h"

#include "src/account/GuildHelper.h"
#include "src/common/GameEvents.h"
#include "src/common/GuildClipLayer.h"
#include "src/screens/HomeUI.h"
#include "tests/account/Levels.h"
#include "tests/account/Player.h"

using testing::Contains, testing::HasSubstr, testing::Not;

/// The main menu with a few screens that note what happens to them.
class MainUITest : public AccountTest {
protected:
    std::vector<std::string> heard;

    void SetUp() override {
        AccountTest::SetUp();
        server().Session = "1";
        engine().files.addSearchPath("build/data/armature");
        screens() = {{"HomeUI", makeHomeUI()}};
        giveTowers({hero("a", "T0101")});
        account().apply(player());
    }
    void TearDown() override {
        screens().clear();
        AccountTest::TearDown();
    }

    void addScreen(const std::string& name) {
        screens()[name] = {.show =
                               [this, name](const Json& argument) {
                                   heard.push_back(name + (argument.is_null() ? "" : " " + argument.dump()));
                                   return make<Label>(name);
                               },
                           .afterShowUI = [this, name](Node&) { heard.push_back(name + " is there"); }};
    }
    void open(int lastUnlocked = 1) {
        winLevels(1, lastUnlocked - 1);
        MainUI::show();
        EXPECT_TRUE(wait([] { return dynamic_cast<MainUI*>(&scene()); }));
        seconds(1);
        for (auto& each : std::exchange(sent, {})) each.reply(refusal("HintNetError")); // the mails
    }
    static Node& member(const std::string& name) {
        for (const Layout* layout : all<Layout>(scene()))
            if (Node* found = layout->find(name)) return *found;
        throw std::runtime_error("no " + name);
    }
    static void touch(const std::string& name) { tap(member(name).toWindow({0, 0})); }
    static void drag(float from, float to) {
        engine().touches.began(0, {from, 250});
        engine().touches.moved(0, {(from + to) / 2, 250});
        engine().touches.moved(0, {to, 250});
        engine().touches.ended(0, {to, 250});
    }
};

TEST_F(MainUITest, AnOpenScreenShowsAnotherTab) {
    addScreen("ShopUI");
    open();
    for (const Json& tab : {Json(ShopTab::Tools), Json(), Json(ShopTab::Gold)}) {
        MainUI::showUI("ShopUI", tab);
        seconds(1);
    }
    EXPECT_THAT(heard, testing::ElementsAre("ShopUI 2", "ShopUI is there", "ShopUI 4"));
}

TEST_F(MainUITest, OneScreenShowsAtATime) {
    addScreen("DepotBagUI");
    addScreen("RewardUI");
    GuildHelper::setTollgateId(Lessons::Treasure); // else that is all there is to touch
    open(4);
    EXPECT_TRUE(member("MainTab").visible());
    press("Bag");
    press("Bag");
    seconds(1);
    EXPECT_FALSE(member("MainTab").visible());
    MainUI::showUI(
        "RewardUI", 2, [this] { heard.push_back("caller"); }, true);
    EXPECT_THAT(heard, testing::ElementsAre("DepotBagUI", "DepotBagUI is there", "RewardUI 2", "caller"));
    EXPECT_THAT(texts(), Contains("RewardUI"));
    EXPECT_THAT(texts(), Not(Contains("DepotBagUI")));
    MainUI::showUI("HomeUI");
    EXPECT_THAT(texts(), Contains("RewardUI")) << "it shrinks";
    seconds(0.3);
    EXPECT_THAT(texts(), Not(Contains("RewardUI")));
    EXPECT_TRUE(member("MainTab").visible());
}

TEST_F(MainUITest, OfTwoTouchesTheLastCounts) {
    addScreen("DepotBagUI");
    addScreen("ShopUI");
    GuildHelper::setTollgateId(Lessons::Treasure); // else that is all there is to touch
    open(4);
    touch("CCNodeShop");
    press("Bag", 0); // before the shop has opened
    seconds(2);
    MainUI::showUI("HomeUI");
    seconds(1);
    tap({320, 250});
    press("Bag", 0); // before the map has
    seconds(3);
    EXPECT_THAT(heard, testing::ElementsAre("DepotBagUI", "DepotBagUI is there", "DepotBagUI",
                                            "DepotBagUI is there"));
    EXPECT_THAT(texts(), Contains("DepotBagUI"));
}

TEST_F(MainUITest, TheMenuFollowsThePlayer) {
    open();
    EXPECT_FALSE(member("TipAtlas").visible());
    EXPECT_FALSE(member("TipReward").visible());
    account().apply({{"update_backpack", {{"tower_piece", {{"T0301_pi", 1000}}}}},
                     {"update_mission", {{"mission_list", {{"102", {100, 1, 2, 0}}}}}}});
    EXPECT_TRUE(member("TipAtlas").visible());
    EXPECT_TRUE(member("TipReward").visible());
    EXPECT_EQ(member("Team").children().size(), 1u);
    giveTowers({hero("a", "T0101"), hero("b", "T0201")});
    EXPECT_EQ(member("Team").children().size(), 2u);
}

TEST_F(MainUITest, AScreenMayWaitOrStayAway) {
    addScreen("MailUI");
    std::function<void()> goOn;
    screens()["MailUI"].beforeShowUI = [&](auto function) { goOn = function; };
    open();
    press("Mail");
    EXPECT_TRUE(member("MainTab").visible());
    goOn();
    EXPECT_THAT(texts(), Contains("MailUI"));
}

TEST_F(MainUITest, WhatIsNotThereYetSaysSo) {
    open();
    press("Settings");
    EXPECT_THAT(texts(), Contains("Coming soon"));
    press(ok());
    EXPECT_THAT(texts(), Not(Contains("Coming soon")));
    EXPECT_TRUE(member("MainTab").visible());
}

TEST_F(MainUITest, TheDailyGiftCountsAtOnce) {
    open();
    touch("tili");
    EXPECT_THAT(texts(), Contains(getMessage("HintNoEnergy2")));
    press(ok());
    account().apply(player({{"energy_status", 1}, {"strength", 50}}));
    touch("tili");
    std::exchange(sent, {}).at(0).reply(refusal("HintNetError"));
    press(ok());
    touch("tili");
    touch("tili");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("get_daily_energy"));
    Json reply = player({{"strength", 80}});
    reply["energy"] = 30;
    sent[0].reply(gameReply(reply.dump()));
    EXPECT_EQ(account().player.mStrength, 80);
    steps(1);
    EXPECT_THAT(texts(), testing::AllOf(Contains("+30"), Contains(text("80/", FULL_STAMINA))));
}

TEST_F(MainUITest, TheTimeOfTheGiftIsAskedForOnce) {
    account().apply(player({{"energy_time", 3725}}));
    open();
    EXPECT_THAT(texts(), Contains(HasSubstr("1:02:0")));
    clock.time += 4000;
    seconds(3);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("daily_energy"));
    sent[0].reply(gameReply(player({{"energy_time", 60}}).dump()));
    clock.time += 5;
    seconds(1);
    EXPECT_THAT(texts(), Contains("0:00:55"));
}

TEST_F(MainUITest, AClosedIslandNeverComesToTheMiddle) {
    addScreen("InfinityRank");
    open(5);
    drag(320, 100);
    seconds(1);
    tap({532, 270});
    EXPECT_THAT(texts(), Contains("Opens at adventure level 6"));
    press(ok());
    EXPECT_THAT(heard, testing::ElementsAre());

    GuildHelper::setTollgateId(Lessons::Endless);
    sent.clear();
    open(6);
    drag(320, 100);
    seconds(1);
    tap({320, 250});
    seconds(1);
    EXPECT_THAT(heard, Contains("InfinityRank"));
}

TEST_F(MainUITest, AnIslandWaitsUntilTheFingerLetsGo) {
    addScreen("InfinityRank");
    GuildHelper::setTollgateId(Lessons::Endless);
    open(6);
    drag(320, 100);
    seconds(1);
    for (const int visit : {1, 2}) {
        engine().touches.began(0, {320, 250});
        seconds(1);
        EXPECT_THAT(std::exchange(heard, {}), testing::IsEmpty()) << "visit " << visit;
        engine().touches.ended(0, {320, 250});
        seconds(2);
        EXPECT_THAT(std::exchange(heard, {}), Contains("InfinityRank"));
        MainUI::showUI("HomeUI");
        seconds(1);
    }
}

TEST_F(MainUITest, ASecondFingerLeavesTheIslandsOpen) {
    addScreen("InfinityRank");
    GuildHelper::setTollgateId(Lessons::Endless);
    open(6);
    engine().touches.began(1, {320, 250});
    tap({320, 250});
    engine().touches.ended(1, {100, 250});
    seconds(1);
    tap({320, 250});
    seconds(1);
    EXPECT_THAT(heard, Contains("InfinityRank"));
}

TEST_F(MainUITest, ANewIslandOpensBeforeThePlayersEyes) {
    addScreen("InfinityRank");
    open(6);
    seconds(3);
    tap({100, 700}); // the spotlight lets nothing else be touched
    tap({320, 250});
    seconds(2);
    EXPECT_THAT(heard, testing::ElementsAre("InfinityRank", "InfinityRank is there"));

    MainUI::showUI("HomeUI");
    seconds(1);
    drag(320, 540); // back to the adventure
    seconds(1);
    tap({320, 250});
    EXPECT_TRUE(wait([] { return !dynamic_cast<MainUI*>(&scene()); }));
}

TEST_F(MainUITest, ALessonPointsUntilThePlayerHasTappedThereOrItIsOver) {
    const auto button = make<Button>("", Size{100, 50});
    button->setPosition(200, 300);
    bool due = true;
    int pressed = 0;
    button->onClick([&] { ++pressed; });
    const auto points = [&] {
        steps(1);
        return !all<GuildClipLayer>(scene()).empty();
    };
    const auto begin = [&] {
        scene().add(button);
        EXPECT_TRUE(showClipOnUI(*button, [&] { return due; }));
        EXPECT_TRUE(points());
    };
    begin();
    tap({20, 20});
    EXPECT_TRUE(points());
    tap({200, 300});
    EXPECT_FALSE(points()) << "whatever comes of it";
    EXPECT_EQ(pressed, 1);
    begin();
    button->remove();
    EXPECT_FALSE(points());
    begin();
    due = false;
    EXPECT_FALSE(points());
    EXPECT_FALSE(showClipOnUI(*button, [&] { return due; }));
}

TEST_F(MainUITest, LessonsComeWhenTheyAreDue) {
    EXPECT_FALSE(GuildHelper::needGuildTreasure());
    open(4);
    EXPECT_TRUE(GuildHelper::needGuildTreasure());
    account().apply({{"step_guide", {{{"key", "Tollgate1003"}, {"val", 2}}}}});
    EXPECT_FALSE(GuildHelper::needGuildTreasure());
    EXPECT_FALSE(GuildHelper::getIsGuildById(1003));
    EXPECT_FALSE(GuildHelper::needGuildChangeCharacter()) << "the team is not full";
    giveTowers(
        {hero("a", "T0101"), hero("b", "T0201"), hero("c", "T0301"), hero("d", "T0401"), hero("e", "T0501")});
    EXPECT_TRUE(GuildHelper::needGuildChangeCharacter());
    sent.clear();
    GuildHelper::setTollgateId(Lessons::ChangeCharacter);
    EXPECT_FALSE(GuildHelper::needGuildChangeCharacter());
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("step_id=Tollgate1004&step_val=1"));
}

TEST_F(MainUITest, TheHomeScreenMayComeTogetherWithABattle) {
    addScreen("DepotBagUI");
    MainUI::show("DepotBagUI");
    ASSERT_TRUE(wait([&] { return heard.size() == 2; }));
    MainUI::showUI("HomeUI");
    ASSERT_TRUE(wait([] {
        return std::ranges::any_of(all<Layout>(scene()),
                                   [](const Layout* one) { return one->find("Mode1"); });
    }));
    const Ref<Node> battle = makeLayer();
    engine().later([=] { engine().director.replace(battle); });
    steps(1);
    EXPECT_EQ(&scene(), battle.get());
    EXPECT_FALSE(engine().halted());
}
