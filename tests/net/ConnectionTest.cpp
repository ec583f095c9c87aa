#include "src/common/BackToLogin.h"
#include "src/net/Reply.h"
#include "tests/net/ServerFixture.h"

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

class ConnectionTest : public FakeServers {
protected:
    std::vector<Reply> replies;
    const OnReply keep{nobody, [this](const Reply& reply) { replies.push_back(reply); }};

    void SetUp() override {
        FakeServers::SetUp();
        server().GameUrl = "http://game:1";
        server().Session = "5e55";
    }
    Node* overlay() { return engine().director.scene().child(100); }
};

TEST_F(ConnectionTest, BodiesAreSignedAndRepeatedAsTheyWere) {
    server().getMail(keep);
    EXPECT_EQ(sent[0].address, "http://game:1/get_mail");
    EXPECT_EQ(sent[0].body, "session_id=5e55");
    sent[0].reply(gameReply("{}"));

    server().sendFeedback("  a=b & c ", keep);
    const std::string plain = "session_id=5e55&feedback=a=b ＆ c";
    const int64_t counter = clock.seconds() + 1;
    EXPECT_EQ(sent[1].body, text(plain, "&sign=", md5(plain), "&ts=", counter));

    sent[1].reply("");
    EXPECT_THAT(texts(), Contains("Connection error, please retry"));
    EXPECT_EQ(replies.size(), 1u);
    press("Retry");
    EXPECT_EQ(sent[2].body, sent[1].body);
    server().syncGuildStep("Tollgate1", 1);
    EXPECT_THAT(sent[3].body, Not(HasSubstr("&ts=")));
    server().Raid(7, 3, keep);
    EXPECT_THAT(sent[4].body, testing::EndsWith(text("&ts=", counter + 1)));
}

TEST_F(ConnectionTest, EveryReplyEndsInDataOrAKey) {
    server().getNotice(keep);
    sent.back().reply(gameReply("{\"a\":1}"));
    server().getNotice(keep);
    sent.back().reply(refusal("HintNoEnergy"));
    server().getActivityStage(keep);
    sent.back().reply(refusal("HintNoEnergy"));
    ASSERT_EQ(replies.size(), 3u);
    EXPECT_EQ(replies[0].data, Json({{"a", 1}}));
    EXPECT_EQ(replies[1].error, "HintNoEnergy");
    EXPECT_EQ(replies[2].data, Json::object()) << "silent ones hear of no refusal";
}

/// The same request may be sent again: the game server does nothing twice.
TEST_F(ConnectionTest, WhatArrivesDamagedCountsAsLost) {
    const std::string tampered = Json{{"result", 0}, {"data", "{}"}, {"sign", md5("{ }")}}.dump();
    const std::string refusedWithData = Json{{"result", 8}, {"data", "{}"}, {"sign", md5("{}")}}.dump();
    for (const std::string& reply :
         {std::string(), std::string("<html>"), std::string("[]"), std::string("{\"result\":\"?\"}"),
          tampered, refusedWithData, gameReply("broken"), refusal("HintInvalidRequest")}) {
        SCOPED_TRACE(reply);
        server().getNotice(keep);
        sent.back().reply(reply);
        EXPECT_TRUE(replies.empty());
        press("Retry");
        sent.back().reply(gameReply("{}"));
        ASSERT_EQ(replies.size(), 1u);
        EXPECT_TRUE(replies[0]);
        replies.clear();
    }
    server().getActivityStage(keep);
    sent.back().reply(tampered);
    EXPECT_FALSE(replies.at(0));
}

TEST_F(ConnectionTest, NoReplyHaltsTheGame) {
    std::vector<std::string> errors;
    server().getNotice({nobody, [&](const Reply& reply) {
                            errors.push_back(reply.error);
                            if (reply) reply.data.at("what is missing");
                        }});
    sent.back().reply(gameReply("{}"));
    EXPECT_EQ(errors, (std::vector<std::string>{"", "HintNetRequestError"}));
}

TEST_F(ConnectionTest, ARetryCanBePressedWhileOthersWait) {
    server().getNotice(keep);
    server().getMail(keep);
    steps(1);
    sent[0].reply("");
    steps(1);
    press("Retry");
    EXPECT_EQ(sent.size(), 3u);
}

TEST_F(ConnectionTest, NothingIsSentWithoutASession) {
    server().Session.clear();
    server().getNotice(keep);
    server().getActivityStage(keep);
    EXPECT_TRUE(replies.empty()) << "not before the next step";
    steps(1);
    ASSERT_EQ(replies.size(), 2u);
    EXPECT_EQ(replies[0].error, "HintLogin");
    EXPECT_FALSE(replies[1]);
    EXPECT_TRUE(sent.empty());
}

TEST_F(ConnectionTest, ALostSessionLeadsBackToTheLogin) {
    int logins = 0;
    createLoginScene = [&] { return ++logins, makeLayer(); };
    for (const char* error : {"HintReLogin", "HintSystemDataError", "HintSystemError"}) {
        server().getNotice(keep);
        sent.back().reply(refusal(error));
        press(ok());
        steps(1);
    }
    createLoginScene = nullptr;
    EXPECT_EQ(logins, 3);
    EXPECT_TRUE(replies.empty());
}

TEST_F(ConnectionTest, ALateReplyDoesNotTakeBackWhatWasBoughtSince) {
    const std::string poor = gameReply(R"({"player": {"gem": 0}, "state": 1})");
    server().queryOrderSilently("order", keep);
    server().getMail(keep);
    server().buyGoods("Gold_201", keep);
    server().queryOrderSilently("order", keep);
    sent[2].reply(gameReply(R"({"player": {"gem": 20}, "update_shop": ["new"]})"));
    sent[0].reply(gameReply(R"({"player": {"gem": 0}, "update_shop": ["old"], "state": 1})"));
    sent[1].reply(poor);
    sent[3].reply(poor);
    ASSERT_EQ(replies.size(), 4u);
    for (const size_t late : {1, 2}) EXPECT_EQ(replies[late].data, Json({{"state", 1}}));
    EXPECT_TRUE(replies[3].data.contains("player"));

    // A set that was taken apart, a reward that was claimed, energy and challenges that were used since.
    const Json state{{"fate", 1}, {"login_reward", 1}, {"strength_buy_times", 1}, {"daily_times", 1}};
    server().queryOrderSilently("order", keep);
    server().getMail(keep);
    sent[5].reply(gameReply(state.dump()));
    sent[4].reply(gameReply(state.dump()));
    EXPECT_EQ(replies[4].data, state);
    EXPECT_EQ(replies[5].data, Json::object());

    // Event levels are asked for in the background, and may be won meanwhile.
    server().getActivityStage(keep);
    server().enterTollgate(20001, keep);
    sent[7].reply(gameReply(R"({"update_ac_tollgate": ["new"]})"));
    sent[6].reply(gameReply(R"({"activity_tollgate": ["old"]})"));
    EXPECT_EQ(replies.back().data, Json::object());
}

TEST_F(ConnectionTest, TheOverlayStaysUntilAllHaveAnswered) {
    int touches = 0;
    stage()->setTouch({.began = [&](const Touch&) { return ++touches, Claim::Take; }});
    server().getNotice(keep);
    server().getMail(keep);
    steps(1);
    engine().touches.began(0, {5, 5});
    EXPECT_EQ(touches, 0);
    sent[0].reply(gameReply("{}"));
    ASSERT_TRUE(overlay());
    seconds(1.1);
    EXPECT_EQ(overlay()->opacity(), 51);
    sent[1].reply(gameReply("{}"));
    EXPECT_FALSE(overlay());

    // It goes with its scene, and what is answered later does not touch that of the next one.
    server().getNotice(keep);
    engine().director.replace(makeLayer());
    server().getMail(keep);
    steps(1);
    sent[2].reply(gameReply("{}"));
    EXPECT_TRUE(overlay());
    sent[3].reply(gameReply("{}"));
    EXPECT_FALSE(overlay());
}

TEST_F(ConnectionTest, ALoginTakesTheFirstOpenServerAndHidesWhatOpensTheAccount) {
    PlatformAccount account{.ok = true, .uid = "u1", .name = "Ann", .token = "secret-a"};
    account.extraJson = R"({"avtar": "http://x/a.png", "openkey": "secret-b"})";
    server().Login(account, keep);
    EXPECT_THAT(sent[0].body, HasSubstr("tp=1&"));
    EXPECT_THAT(sent[0].body,
                HasSubstr("&id=u1&name=Ann&friend={\"friend\":[]}&token=secret-a&avtar=http://x/a.png"));

    const auto entry = [](int state, const char* ip) {
        return Json{{"display_info", {{"state", state}}}, {"server_info", {{"ip", ip}, {"port", "80"}}}};
    };
    const Json data{{"server_list", {entry(0, "a"), entry(1, "b"), entry(1, "c")}},
                    {"login_info", {{"uin", 77}, {"token", "secret-c"}}}};
    sent[0].reply(Json{{"result", 0}, {"data", data}}.dump());
    EXPECT_EQ(sent[1].address, "http://b:80/login");
    EXPECT_EQ(sent[1].body, "uin=77&token=secret-c&sign=" + md5("uin=77&token=secret-c"));
    sent[1].reply(gameReply(R"({"session": "secret-d", "new_user": 1})"));
    EXPECT_EQ(server().Session, "secret-d");
    EXPECT_EQ(replies.at(0).data.at("new_user"), 1);
    server().getOrder("Gold_1", "6", keep);
    EXPECT_THAT(sent[2].body, HasSubstr("&openkey=secret-b"));
    EXPECT_THAT(sent[2].body, Not(HasSubstr("pfkey")));

    EXPECT_GT(logged("new_user"), 0);
    EXPECT_EQ(logged("secret"), 0);
    EXPECT_EQ(logged(engine().device.getUUID()), 0) << "lets anybody in as this guest";
}

/// Its address may have been wrong, or it has moved since, perhaps during a battle.
TEST_F(ConnectionTest, AGameServerThatDoesNotAnswerIsLookedForAnew) {
    const auto admit = [&](const char* ip) {
        const Json server{{"display_info", {{"state", 1}}}, {"server_info", {{"ip", ip}, {"port", 80}}}};
        const Json data{{"server_list", {server}}, {"login_info", {{"uin", 77}, {"token", "t"}}}};
        sent.back().reply(Json{{"result", 0}, {"data", data}}.dump());
    };
    server().Login({.ok = true, .uid = "u1"}, keep);
    admit("wrong");
    sent.back().reply("");
    press("Retry");
    EXPECT_THAT(sent.back().body, HasSubstr("&id=u1&"));
    admit("right");
    EXPECT_EQ(sent.back().address, "http://right:80/login");
    sent.back().reply(gameReply(R"({"session": "s"})"));
    EXPECT_EQ(server().Session, "s");
    EXPECT_EQ(replies.size(), 1u);

    server().Raid(7, 3, keep);
    const std::string raid = sent.back().body;
    sent.back().reply("");
    EXPECT_THAT(sent.back().body, HasSubstr("&id=u1&"));
    admit("moved");
    press("Retry");
    EXPECT_EQ(sent.back().address, "http://moved:80/tollgate_sweep");
    EXPECT_EQ(sent.back().body, raid);
    sent.back().reply(gameReply("{}"));
    EXPECT_EQ(replies.size(), 2u);
}

TEST_F(ConnectionTest, WithoutAnOpenServerTheLoginFails) {
    for (const char* data :
         {"null", "{}", R"({"server_list": [], "login_info": {"uin": 1, "token": "t"}})"}) {
        server().Login(keep);
        EXPECT_THAT(sent.back().body, testing::StartsWith("tp=0&dev="));
        EXPECT_THAT(sent.back().body, Not(HasSubstr("&id=")));
        sent.back().reply(text(R"({"result": 0, "data": )", data, '}'));
        EXPECT_EQ(replies.back().error, "HintNetRequestError");
        EXPECT_EQ(server().GameUrl, "");
    }
}

/// Who came in without a session would stand before a menu that refuses everything.
TEST_F(ConnectionTest, WithoutASessionTheLoginFails) {
    for (const char* data : {"{}", R"({"session": ""})"}) {
        server().Login(keep);
        sent.back().reply(R"({"result": 0, "data": {"login_info": {"uin": 1, "token": "t"}, "server_list": [
            {"display_info": {"state": 1}, "server_info": {"ip": "game", "port": 1}}]}})");
        sent.back().reply(gameReply(data));
        EXPECT_EQ(replies.back().error, "HintNetRequestError");
    }
}

TEST_F(ConnectionTest, ALoginEndsWhatWasOnItsWayForTheLastOne) {
    server().getMail(keep);
    server().Login(keep);
    server().Login({.ok = true, .uid = "u2"}, keep);
    for (const std::string& reply : {std::string(), gameReply("{}")}) {
        sent[0].reply(reply);
        sent[1].reply(reply);
    }
    EXPECT_TRUE(replies.empty());
    EXPECT_THAT(texts(), testing::IsEmpty());
    sent[2].reply(refusal("HintLoginError"));
    EXPECT_EQ(replies.at(0).error, "HintLoginError");
}

TEST_F(ConnectionTest, AnOrderIsAskedForLaterAndWaitedForAWhile) {
    server().queryOrder(10, "B1", keep);
    seconds(9.9);
    EXPECT_TRUE(sent.empty());
    EXPECT_TRUE(overlay());
    seconds(0.2);
    ASSERT_EQ(sent.size(), 1u);
    sent[0].reply(gameReply("{\"state\":0}"));
    EXPECT_EQ(replies.size(), 1u);
    EXPECT_FALSE(overlay());

    server().queryOrder(0, "B2", keep);
    seconds(19.9);
    EXPECT_TRUE(overlay());
    seconds(0.3);
    EXPECT_FALSE(overlay());
    sent[1].reply(gameReply("{\"state\":0}"));
    EXPECT_EQ(replies.size(), 2u);
}

/// Whoever has logged out may leave the game on the login screen: what he did is told after the next login.
TEST_F(ConnectionTest, EventsLeaveInBatchesAfterALogin) {
    server().logOut();
    for (int i = 0; i < 49; ++i) server().logEvent(Behavior::OpenShop);
    server().logEvent(Behavior::HomeExit, {}, true);
    server().Session = "5e56";
    EXPECT_TRUE(sent.empty());
    server().logEvent(Behavior::ClickSoundBtn, false);
    ASSERT_EQ(sent.size(), 1u);
    const std::string& body = sent[0].body;
    const size_t start = body.find("[");
    const Json events = Json::parse(body.substr(start, body.rfind("&sign=") - start));
    ASSERT_EQ(events.size(), 51u);
    EXPECT_EQ(events[0], (Json{{"id", 601}, {"ts", clock.seconds()}}));
    EXPECT_EQ(events[50], (Json{{"id", 1603}, {"ts", clock.seconds()}, {"backup", false}}));
    server().logEvent(Behavior::CloseShop);
    EXPECT_EQ(sent.size(), 1u);
}
