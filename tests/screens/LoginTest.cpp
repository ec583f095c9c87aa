#include "engine/EditBox.h"
#include "engine/Window.h"
#include "src/account/PlayerAccount.h"
#include "src/common/BackKey.h"
#include "src/common/Config.h"
#include "src/common/MessageBox.h"
#include "src/net/Endpoints.h"
#include "src/net/LocalServer.h"
#include "src/screens/AllScreens.h"
#include "src/screens/HomeUI.h"
#include "src/screens/LoginScene.h"
#include "src/screens/MainUI.h"
#include "tables/Rules.h"
#include "tests/LoadedTables.h"
#include "tests/common/Screens.h"
#include "tests/engine/PackageServer.h"

using testing::ElementsAre;
using testing::Pair;

/// The login against the real servers, except for the answers that a test puts in their place.
class LoginTest : public Screens {
protected:
    /// The battle to which the login may lead is only asked for.
    const std::map<std::string, Json> noBattle{{"enter_tollgate", refusal("HintNetError")}};
    std::map<std::string, Json> answers = noBattle; ///< by request
    std::vector<std::string> asked; ///< requests: their endpoint, or the first section that they ask for
    std::vector<std::string> bodies;
    std::unique_ptr<LocalServer> servers;
    std::optional<Endpoints> connection;
    Config before = config();

    void SetUp() override {
        Screens::SetUp();
        engine().store.set("firstLogin", 1);
        config().GuestMode = 2;
        config().PlatformName = "Platform";
        startServers({});
        connection.emplace([this](const std::string& address, const std::string& body, const auto& done) {
            post(address.substr(address.find('/') + 1), body, done);
        });
    }
    void TearDown() override {
        screens().clear();
        connection.reset();
        servers.reset();
        config() = before;
        Screens::TearDown();
    }
    void startServers(Json settings) {
        settings["computerPlayers"] = 10;
        writeFile(engine().files.createFolder("server") / "settings.json", settings.dump());
        servers.reset(); // a folder has one server at a time
        servers = std::make_unique<LocalServer>();
    }
    void post(const std::string& endpoint, const std::string& body,
              std::function<void(const std::string&)> done) {
        const size_t list = body.find("[\"");
        const std::string request = endpoint == "get_user_info"
                                        ? body.substr(list + 2, body.find('"', list + 2) - list - 2)
                                    : body.starts_with("uin=") ? "join"
                                                               : endpoint;
        asked.push_back(request);
        bodies.push_back(body);
        const auto answer = answers.find(request);
        if (answer == answers.end()) return servers->post(endpoint, body, std::move(done));
        engine().later([=, reply = answer->second.dump()] { done(reply); });
    }
    static Json refusal(const std::string& error) { return {{"result", 1}, {"error", error}}; }

    /// A reply of the game server.
    static Json reply(const Json& data) {
        return {{"result", 0}, {"data", data.dump()}, {"sign", md5(data.dump())}};
    }

    /// Shows the login and waits until the servers have answered everything.
    void begin() {
        engine().director.replace(LoginScene::create());
        settle();
    }
    void settle() {
        steps(1);
        EXPECT_TRUE(wait([] { return !server().isConnecting(); }));
    }
    void press(const std::string& caption) {
        Screens::press(caption);
        settle();
    }
    /// What stands on the buttons that can be seen, by the place of its middle.
    static std::map<int, std::string> buttons() {
        std::map<int, std::string> found;
        for (Button* button : all<Button>(scene()))
            for (Label* label : all<Label>(*button))
                if (label->shown() && !label->text().empty())
                    found[int(label->windowPosition().x)] = label->text();
        return found;
    }
};

TEST_F(LoginTest, SettingsSayWhoMayLogIn) {
    config().PlatformNameExtra = "Other";
    using Captions = std::vector<std::string>; // from left to right
    for (const bool guests : {true, false}) {
        startServers({{"guests", guests}});
        const std::map<int, Captions> expected{
            {0, {"Platform"}},
            {1, guests ? Captions{"Play", "Platform"} : Captions{"Platform"}},
            {2, {"Play"}},
            {3, {"Log in"}},
            {4, {"Other", "Platform"}}};
        for (const auto& [mode, captions] : expected) {
            config().GuestMode = mode;
            begin();
            const auto shown = buttons();
            const auto texts = shown | std::views::values;
            EXPECT_EQ(Captions(texts.begin(), texts.end()), captions) << mode;
            EXPECT_EQ(shown.contains(320), captions.size() == 1) << mode;
        }
    }
}

TEST_F(LoginTest, NothingIsSentBeforeTheAgreement) {
    engine().store.set("firstLogin", 0);
    begin();
    press("Start");
    press("I have read this and agree");
    press("I have read this and agree");
    press("Start");
    EXPECT_THAT(asked, ElementsAre());
    press("I have read this and agree");
    press("Start");
    EXPECT_THAT(asked, ElementsAre("check_version"));
    EXPECT_THAT(buttons(), ElementsAre(Pair(320, "Play")));
    begin();
    EXPECT_THAT(buttons(), ElementsAre(Pair(320, "Play")));
}

TEST_F(LoginTest, ThePlatformLetsNobodyInBeforeTheAgreement) {
    engine().store.set("firstLogin", 0);
    begin();
    engine().device.platformLogin();
    steps(2);
    settle();
    EXPECT_THAT(asked, ElementsAre());
}

TEST_F(LoginTest, WhateverFailsSaysSoAndLeavesAWayOn) {
    const auto message = [](const char* key) { return testing::Contains(getMessage(key)); };
    answers["check_version"] = refusal("HintInvalidParam");
    begin();
    EXPECT_THAT(texts(), message("HintInvalidParam"));
    answers = {{"login", refusal("HintLoginError")}};
    press(ok());
    press("Play");
    EXPECT_THAT(texts(), message("HintLoginError"));
    press(ok());

    answers = {{"join", reply({{"session", "1"}, {"tower", "of a newer game"}})}};
    press("Play");
    EXPECT_THAT(texts(), message("HintNetRequestError"));
    press(ok());

    answers = {{"stage", refusal("HintNetError")}};
    press("Play");
    press("Let's go");
    EXPECT_THAT(texts(), message("HintNetError"));
    press(ok());

    answers = {{"backpack", refusal("HintNetError")}};
    press("Play");
    EXPECT_THAT(texts(), message("HintNetError"));
    press(ok());
    EXPECT_THAT(asked, testing::Not(testing::Contains("enter_tollgate")));
    answers = noBattle;
    press("Play");
    EXPECT_EQ(asked.back(), "enter_tollgate");
}

TEST_F(LoginTest, OnlyBeginnersGoStraightIntoBattle) {
    addArt();
    screens() = {{"HomeUI", makeHomeUI()}};
    begin();
    press("Play");
    press("Let's go");
    EXPECT_EQ(asked.back(), "enter_tollgate");
    const Json star{{"1", {100, 1, {0, 1, 1}, {1, 1, 1}, 9, 9}}};
    answers["stage"] = reply({{"stage",
                               {{"base_tollgate", {star}},
                                {"activity_tollgate", Json::array()},
                                {"endless_tollgate", {{"max_score", 0}}}}}});
    begin();
    press("Play");
    EXPECT_TRUE(wait([] { return dynamic_cast<MainUI*>(&scene()); }));
}

/// A new player who is to choose a name and a portrait.
class CreateUserTest : public LoginTest {
protected:
    void SetUp() override {
        LoginTest::SetUp();
        begin();
        press("Play");
    }
    static Node& member(const std::string& name) {
        for (const Layout* layout : all<Layout>(scene()))
            if (Node* found = layout->find(name)) return *found;
        throw std::runtime_error("no " + name);
    }
    static EditBox& box() { return dynamic_cast<EditBox&>(member("Name")); }
    void touch(const std::string& name) {
        const Node& node = member(name);
        tap(node.toWindow({node.size().width / 2, node.size().height / 2}));
        settle();
        steps(30);
    }
};

TEST_F(CreateUserTest, NamesAreCleanAndShort) {
    answers["commit_disname_icon"] = refusal("HintDisNameExist");
    const auto repeat = [](int count, const std::string& text) {
        std::string all;
        while (count--) all += text;
        return all;
    };
    struct Case {
        std::string typed, kept, sent;
    };
    const int most = LONGEST_NAME;
    for (const Case& each : {Case{repeat(most, "a"), repeat(most, "a"), repeat(most, "a")},
                             {repeat(most + 1, "a"), repeat(most + 1, "a"), ""},
                             {" Tom & J ", " Tom & J ", "Tom ＆ J"},
                             {repeat(most + 1, "豆"), repeat(most, "豆"), repeat(most, "豆")},
                             {"ab" + repeat(most, "豆"), "ab" + repeat(most - 1, "豆"), ""},
                             {"é", "é", "é"},
                             {repeat(most + 1, "é"), repeat(most + 1, "é"), ""}}) {
        SCOPED_TRACE(each.typed);
        box().setText("");
        touch("Name");
        engine().textInput()->typed(each.typed);
        engine().textInput()->done();
        EXPECT_EQ(box().text(), each.kept);
        asked.clear();
        press("Let's go");
        if (each.sent.empty()) {
            EXPECT_THAT(asked, ElementsAre());
            EXPECT_THAT(texts(), testing::Contains(getMessage("HintNameLen")));
        } else {
            EXPECT_THAT(bodies.back(), testing::HasSubstr("&dis_name=" + each.sent + "&"));
            EXPECT_THAT(texts(), testing::Contains(getMessage("HintDisNameExist")));
        }
        press(ok());
    }
}

TEST_F(CreateUserTest, TheDiceBringSomeNamesAtATime) {
    Json names;
    constexpr size_t LAST = SUGGESTED_NAMES;
    for (size_t i = 1; i <= LAST; ++i) names.push_back(text("name ", i));
    answers["get_batch_rand_uname"] = reply(names);
    asked.clear();
    while (asked.empty()) touch("Random"); // names may be left from an earlier player
    EXPECT_EQ(box().text(), "name 1");
    for (size_t i = 2; i <= LAST; ++i) touch("Random");
    EXPECT_EQ(box().text(), text("name ", LAST));
    EXPECT_EQ(asked.size(), 1u);
    touch("Random");
    EXPECT_EQ(asked.size(), 2u);
    EXPECT_EQ(box().text(), "name 1");
}

TEST_F(CreateUserTest, TheChoiceIsThePlayersOwn) {
    touch("Sprite12");
    press("Let's go");
    EXPECT_EQ(account().player.playerIcon, 12);
    EXPECT_EQ(asked.back(), "enter_tollgate");
    press("Play"); // there, for the server may have refused the battle
    EXPECT_EQ(account().player.playerIcon, 12);
}

TEST_F(LoginTest, ThePlatformMayChangeThePlayerAtAnyTime) {
    config().GuestMode = 0;
    Device& device = engine().device;
    const auto logIn = [&](const std::string& user) {
        device.settings.PlatformUser = user;
        device.platformLogin();
        steps(2);
        settle();
    };
    begin();
    const Ref<Node> login = &scene();
    press("Platform"); // "player"
    EXPECT_EQ(server().thirdParty.id, "player");
    EXPECT_EQ(&scene(), login.get());

    asked.clear();
    logIn("player");
    EXPECT_THAT(asked, ElementsAre()) << "nobody new";

    logIn("other");
    EXPECT_NE(&scene(), login.get());
    EXPECT_THAT(asked, testing::UnorderedElementsAre("login", "check_version", "join"));
    EXPECT_THAT(bodies, testing::Contains(testing::HasSubstr("&id=other&")));

    const Ref<Node> second = &scene();
    EXPECT_NE(server().Session, "");
    logIn("");
    EXPECT_EQ(server().Session, "");
    EXPECT_NE(&scene(), second.get());
    EXPECT_THAT(buttons(), ElementsAre(Pair(320, "Platform")));
}

TEST_F(LoginTest, ASecondGameSaysWhatKeepsItOut) {
    connection.emplace(); // wants the folder in which other servers work already
    begin();
    EXPECT_THAT(texts(), testing::Contains(testing::HasSubstr("already running")));
    servers.reset();
    press("Retry");
    EXPECT_TRUE(wait([] { return buttons() == std::map<int, std::string>{{320, "Play"}}; }));
}

class UpdateOfferTest : public WithPackages<LoginTest> {
protected:
    /// Presses a button and waits for the update, if that is on its way then.
    void press(const std::string& caption) {
        LoginTest::press(caption);
        const auto isPercentage = [](const std::string& text) { return text.ends_with('%'); };
        EXPECT_TRUE(wait([&] { return isMessageShown() || std::ranges::none_of(texts(), isPercentage); }));
        settle();
    }
};

TEST_F(UpdateOfferTest, AnUpdateCountsAtOnce) {
    engine().files.addSearchPath(engine().device.createDownloadDir("tmpdir"));
    answers["check_version"] = {{"result", 0}, {"base_url", address}, {"packname", "hot"}};
    publish("hot", "1", {{"config.json", R"({"PlatformName": "New"})"}});
    begin();
    EXPECT_THAT(texts(), testing::Contains(getMessage("HintHasUpdate")));

    std::filesystem::remove(served / "hot.zip");
    press(ok());
    EXPECT_THAT(texts(), testing::Contains(getMessage("HintConnectionError")));
    EXPECT_THAT(texts(), testing::Contains("0%"));

    publish("hot", "1", {{"config.json", R"({"PlatformName": "New"})"}});
    press(ok());
    EXPECT_EQ(config().PlatformName, "New");
    EXPECT_THAT(buttons(), ElementsAre(Pair(320, "Play")));
}

TEST_F(UpdateOfferTest, AnUpdateThatNeverComesCanWait) {
    answers["check_version"] = {{"result", 0}, {"base_url", address}, {"packname", "hot"}};
    publish("hot", "1", {{"a.txt", "new"}});
    std::filesystem::remove(served / "hot.zip");
    begin();
    for (int i = 0; i < 3; ++i) press(ok());
    press("Cancel");
    EXPECT_THAT(buttons(), ElementsAre(Pair(320, "Play")));
}

/// What has come of it when the player leaves is not fetched again.
TEST_F(UpdateOfferTest, NobodyHasToWaitForASlowUpdate) {
    engine().files.addSearchPath(engine().device.createDownloadDir("tmpdir"));
    answers["check_version"] = {{"result", 0}, {"base_url", address}, {"packname", "hot"}};
    publish("hot", "1", {{"config.json", R"({"PlatformName": "New"})"}});
    const std::string zip = readFile(served / "hot.zip").value();
    std::filesystem::remove(served / "hot.zip");
    std::atomic<bool> left = false;
    std::atomic<size_t> from = 0;
    server.Get("/hot.zip", [&](const httplib::Request& request, httplib::Response& reply) {
        if (!request.ranges.empty()) from = size_t(request.ranges[0].first);
        reply.set_content_provider(zip.size(), "application/zip",
                                   [&](size_t offset, size_t length, httplib::DataSink& sink) {
                                       while (offset >= 100 && !left) std::this_thread::yield();
                                       return sink.write(&zip[offset], left ? length : 100);
                                   });
    });
    begin();
    LoginTest::press(ok());
    EXPECT_TRUE(wait([] { return !std::ranges::count(texts(), "0%"); }));
    engine().keyReleased(BACK_KEY);
    steps(1);
    EXPECT_THAT(buttons(), ElementsAre(Pair(320, "Play")));

    left = true;
    begin();
    press(ok());
    EXPECT_EQ(from, 100u);
    EXPECT_EQ(config().PlatformName, "New");
}
