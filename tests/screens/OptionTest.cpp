#include "src/screens/AllScreens.h"

#include "engine/EditBox.h"
#include "src/account/DeviceSettings.h"
#include "src/common/Config.h"
#include "src/screens/HomeUI.h"
#include "src/screens/MainUI.h"
#include "tables/Rules.h"
#include "tests/account/Player.h"
#include "tests/engine/WebServer.h"

#include <atomic>

using testing::Contains, testing::HasSubstr, testing::Not;

/// The settings in the main menu, as a login opens them.
class OptionTest : public WithWebServer<AccountTest> {
protected:
    void SetUp() override {
        WithWebServer::SetUp();
        WithWebServer::server.Get("/news.png", [this](const httplib::Request&, httplib::Response& response) {
            ++fetched;
            response.set_content({"\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x08\0\0\0\x04\x08\x06\0\0\0", 29},
                                 "image/png"); // eight by four pixels
        });
        ::server().Session = "1";
        addArt();
        engine().frames.load("ui/CommonButton.plist");
        screens() = {
            {"HomeUI", makeHomeUI()},
            {"OptionUI", makeOptionUI()},
            {"RewardUI", {.show = [](const Json& tab) { return make<Label>("Rewards " + tab.dump()); }}}};
        giveTowers({hero("a", "T0101")});
        account().apply(player());
    }
    void TearDown() override {
        screens().clear();
        config().AllowLink = false;
        WithWebServer::TearDown();
    }

    void openMenu(bool afterLogin) {
        account().beginsWithNotices = afterLogin;
        MainUI::show();
        EXPECT_TRUE(wait([] { return dynamic_cast<MainUI*>(&scene()); }));
        seconds(1);
        answerAll();
    }
    /// There are two notices, the first with an id of its own in each test, since pictures are kept by it.
    /// Nothing else is known.
    void answerAll() {
        const Json notices{{{"id", address},
                            {"title", "Hello"},
                            {"detail", "New levels"},
                            {"pic_url", address + "/news.png"}},
                           {{"id", "2"}, {"title", "Sorry"}}};
        for (const Sent& each : std::exchange(sent, {}))
            each.reply(each.address.find("get_notice") == std::string::npos
                           ? refusal("HintNetError")
                           : gameReply(Json{{"notice_info", notices}}.dump()));
        steps(1);
    }
    void close() {
        tap({604, 832});
        seconds(1);
    }
    /// Answers the request to this endpoint, of which there must be one.
    void answer(const std::string& endpoint, const std::string& reply) {
        const auto request = std::ranges::find_if(
            sent, [&](const Sent& each) { return each.address.find(endpoint) != std::string::npos; });
        ASSERT_NE(request, sent.end()) << endpoint;
        const Sent answered = *request;
        sent.erase(request);
        body = answered.body;
        answered.reply(reply);
        steps(1);
    }
    bool asked(const std::string& endpoint) const {
        return std::ranges::any_of(
            sent, [&](const Sent& each) { return each.address.find(endpoint) != std::string::npos; });
    }
    static Node& member(const std::string& name) {
        for (const Layout* layout : all<Layout>(scene()))
            if (Node* found = layout->find(name)) return *found;
        throw std::runtime_error("no " + name);
    }
    /// Pictures of the size that one of a notice has.
    static long pictures() {
        return std::ranges::count_if(all<Sprite>(scene()), [](const Sprite* sprite) {
            const Rect box = sprite->bounds();
            return box.width == 400 && box.height == 200;
        });
    }
    std::atomic<int> fetched = 0;
    std::string body; ///< of the request answered last
};

TEST_F(OptionTest, ALoginBeginsWithTheNoticesAndLeadsOnToItsRewards) {
    openMenu(true);
    EXPECT_THAT(texts(), testing::IsSupersetOf({"Hello", "New levels", "Sorry"}));
    account().player.mRewardList = {1};
    close();
    EXPECT_THAT(texts(), Contains("Rewards 4"));

    MainUI::showUI("OptionUI"); // this time the player himself has come here
    seconds(1);
    close();
    EXPECT_THAT(texts(), Not(Contains("Rewards 4")));
    EXPECT_TRUE(member("MainTab").visible());
}

TEST_F(OptionTest, PicturesOfNoticesAreFetchedOnce) {
    openMenu(true);
    press("About"); // it comes while nobody looks
    EXPECT_TRUE(wait([&] { return fetched == 1 && !engine().http.busy(); }));
    EXPECT_EQ(pictures(), 0);
    press("News");
    answerAll();
    EXPECT_EQ(pictures(), 1);
    EXPECT_FALSE(engine().http.busy());
}

TEST_F(OptionTest, SwitchesHoldAtOnce) {
    openMenu(false);
    press("Settings");
    seconds(1);
    tap(member("Off1").toWindow({20, 20}));
    steps(1);
    EXPECT_FALSE(isOn(Setting::Sound));
    EXPECT_TRUE(isOn(Setting::Music));
    EXPECT_FALSE(member("Off1").visible());
    EXPECT_EQ(member("On3").visible(), isOn(Setting::Notifications)) << "named the other way round";
    tap(member("On1").toWindow({20, 20}));
    EXPECT_TRUE(isOn(Setting::Sound));
}

TEST_F(OptionTest, AGiftCodeBringsItsGifts) {
    openMenu(false);
    press("Settings");
    seconds(1);
    press("Open");
    EXPECT_FALSE(asked("exchange_cdkey")) << "there is no code";
    dynamic_cast<EditBox&>(member("Code")).setText("abc");
    press("Open");
    answer("exchange_cdkey", refusal("HintInvalidCDKEY"));
    EXPECT_THAT(body, HasSubstr("cdkey=abc"));
    EXPECT_THAT(texts(), Contains(getMessage("HintInvalidCDKEY")));
    press(ok());
    press("Open");
    Json gift = player({{"gold", 5000}});
    gift["package"] = {{{"type", 1}, {"count", 4000}, {"id", "Gold"}},
                       {{"type", 5},
                        {"count", 1},
                        {"id", "T0201"},
                        {"update_tower", {hero("b", "T0201")}},
                        {"update_tower_team", {{{"pos", 1}, {"id", "a"}}, {{"pos", 2}, {"id", "b"}}}}}};
    answer("exchange_cdkey", gameReply(gift.dump()));
    EXPECT_EQ(account().player.mGold, 5000);
    EXPECT_TRUE(account().player.getTowerDetail("T0201"));
    EXPECT_THAT(texts(), Contains(HasSubstr("4000")));
}

TEST_F(OptionTest, HelpTurnsItsPages) {
    openMenu(true);
    press("Help");
    const auto swipe = [](float way) {
        engine().touches.began(0, {320, 300});
        engine().touches.ended(0, {320 + way, 300});
    };
    swipe(25);
    swipe(41); // there is none before the first
    EXPECT_THAT(texts(), Contains("1/7"));
    for (int page = 1; page < 9; ++page) swipe(-41);
    EXPECT_THAT(texts(), Contains("7/7"));
    EXPECT_THAT(texts(), Contains(getMessage("HintUiOpition_Help_24")));
    EXPECT_FALSE(member("RightSprite").visible());
    config().AllowLink = true;
    press("Help");
    swipe(-41);
    EXPECT_THAT(texts(), Contains("2/8"));
}

TEST_F(OptionTest, TheStoryEndsByItself) {
    openMenu(true);
    press("About");
    press("The story");
    seconds(1);
    EXPECT_FALSE(member("Story").reachable());
    seconds(9);
    EXPECT_TRUE(member("Story").reachable());
}

TEST_F(OptionTest, FeedbackIsCutBetweenCharacters) {
    openMenu(true);
    press("About");
    press("Tell us");
    seconds(0.5);
    press("Send");
    EXPECT_FALSE(asked("send_feedback"));
    std::string typed = "a"; // and characters of three bytes
    while (typed.size() <= LONGEST_FEEDBACK) typed += "葱";
    const size_t taken = typed.size() - 3;
    tap(member("Entry").toWindow({20, 20}));
    engine().textInput()->typed(typed);
    EXPECT_THAT(texts(), Contains(typed.substr(0, taken)));
    press("Send");
    answer("send_feedback", gameReply("{}"));
    EXPECT_THAT(texts(), Contains(getMessage("FeedbackOK")));
    EXPECT_THAT(body, HasSubstr(typed.substr(0, taken)));
    EXPECT_THAT(body, Not(HasSubstr(typed.substr(0, taken + 1))));
}
