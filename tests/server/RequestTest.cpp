#include "base/Json.h"
#include "base/Log.h"
#include "tests/LoadedTables.h"
#include "tests/server/Fixture.h"

using testing::HasSubstr;
using testing::Not;

namespace {
/// Everything that the game learns of an account at its login.
Json stateOf(HttpPlayer& player) {
    return player("get_user_info", {{"info_type",
                                     {{"type",
                                       {"stage", "backpack", "mission", "achievement", "step_guide", "shop",
                                        "lottery", "competitive", "daily_energy"}}}}});
}
}

TEST_F(ServerTest, BrokenRequestsAreRefused) {
    HttpPlayer player = newPlayer();
    const Json before = stateOf(player);
    const std::string session = "session_id=" + player.session, valid = session + "&tollgate_id=1";
    const std::string report = battleReport(1, {{"germ", 1}}, 0).dump();
    int counter = 100;
    const auto battle = [&](const std::string& data) {
        return text(HttpPlayer::sign(session + "&ts=1&game_data=" + data), "&ts=", ++counter);
    };
    struct Case {
        const char *what, *endpoint;
        std::string body, error;
    };
    const std::vector<Case> cases{
        {"no digest", "enter_tollgate", valid, "HintInvalidRequest"},
        {"digest of another text", "enter_tollgate", valid + "&sign=" + md5(session), "HintInvalidRequest"},
        {"digest cut off", "enter_tollgate", HttpPlayer::sign(valid).substr(0, valid.size() + 20),
         "HintInvalidRequest"},
        {"text behind the digest", "enter_tollgate", HttpPlayer::sign(valid) + "&tollgate_id=2",
         "HintInvalidRequest"},
        {"counter is no number", "enter_tollgate", HttpPlayer::sign(valid) + "&ts=-5", "HintInvalidRequest"},
        {"broken encoding", "send_feedback", HttpPlayer::sign(session + "&feedback=\xE6\xB4"),
         "HintInvalidRequest"},
        {"endpoint unknown", "present_friend_strength", HttpPlayer::sign(valid), "HintInvalidRequest"},
        {"empty", "enter_tollgate", "", "HintReLogin"},
        {"10 MB", "send_feedback", HttpPlayer::sign(session + "&feedback=" + std::string(10'000'000, 'a')),
         "HintInvalidRequest"},
        {"before the login", "get_mail", "session_id=0", "HintReLogin"},
        {"no counter", "enter_tollgate", HttpPlayer::sign(valid), "HintInvalidRequest"},
        {"field missing", "enter_tollgate", HttpPlayer::sign(session + "&other=1") + "&ts=7",
         "HintInvalidParam"},
        {"text for a number", "enter_tollgate", HttpPlayer::sign(session + "&tollgate_id=one") + "&ts=8",
         "HintInvalidParam"},
        {"JSON cut off", "game_end", battle(report.substr(0, report.size() / 2)), "HintInvalidParam"},
        {"list for a map", "activity_game_end", battle("[1,2]"), "HintInvalidParam"},
        {"nested too deep", "upgrade_corps",
         HttpPlayer::sign(session + "&corps_data=" + std::string(30'000, '[') + std::string(30'000, ']'))
             + "&ts=10",
         "HintInvalidParam"},
        {"login without token", "login", HttpPlayer::sign(text("uin=", player.uin, "&token=")),
         "HintLoginError"},
    };
    for (const Case& each : cases)
        EXPECT_EQ(HttpPlayer::dataOf(player.post(each.endpoint, each.body)), each.error) << each.what;
    EXPECT_EQ(stateOf(player), before);

    const httplib::Result page = httplib::Client("127.0.0.1", port()).Get("/enter_tollgate");
    ASSERT_TRUE(page);
    EXPECT_EQ(page->status, 200);
    EXPECT_THAT(page->body, HasSubstr("HintInvalidRequest"));
}

TEST_F(ServerTest, ValuesMayBeLongAndHoldSeparators) {
    HttpPlayer player = newPlayer();
    const std::string name = "A&b=c&=";
    EXPECT_EQ(player("commit_disname_icon", {{"dis_name", name}, {"icon", 3}}), Json::object());
    EXPECT_EQ(player("get_daily_energy").at("player").at("dis_name"), name);
    EXPECT_EQ(player("send_feedback", {{"feedback", std::string(50'000, 'a')}}), Json::object());
}

/// Whoever sends much fills neither the disk nor the replies to others.
TEST_F(ServerTest, LongTextsAndManyAreCut) {
    HttpPlayer player = newPlayer();
    for (int i = 1; i <= 11; ++i)
        EXPECT_EQ(player("send_feedback", {{"feedback", "more"}}).is_object(), i <= 10);
    for (int i = 1; i <= 51; ++i)
        EXPECT_EQ(player("get_billno", {{"goods_id", "Dmd_202"}}).is_object(), i <= 50);
    clock.time += 86400;
    EXPECT_TRUE(player("send_feedback", {{"feedback", "more"}}).is_object());

    const auto login = player.post("login", "tp=1&dev=x&plat=x&id=ann&avtar=" + std::string(299, 'a') + "é"
                                                + std::string(50'000, 'a'));
    player.session =
        HttpPlayer::dataOf(player.post("login", HttpPlayer::entryAfter(login.value()))).at("session");
    winLevels(player, 1);
    EXPECT_LT(player("get_tollgate_rank", {{"tollgate_id", 1}}).dump().size(), 2000u);
}

/// The replies of those who stay away are not kept for ever. Without them a request could happen twice.
/// A clock that is wrong for a moment makes nobody stay away.
TEST_F(ServerTest, SilentSessionsEnd) {
    HttpPlayer away = newPlayer("away");
    const std::string purchase = away.body({{"commodity_id", "Time_1"}});
    const std::string reply = away.post("buy_goods", purchase).value();
    auto play = [&, number = 0](int days) mutable {
        clock.time += days * 86400;
        newPlayer(text("guest", ++number))("buy_goods", {{"commodity_id", "Time_1"}});
    };
    play(1000);
    play(-1000);
    for (int day = 0; day < 5; ++day) play(1);
    newPlayer("last");
    EXPECT_EQ(away.post("buy_goods", purchase), reply);
    play(1);
    newPlayer("last");
    EXPECT_EQ(HttpPlayer::dataOf(away.post("buy_goods", purchase)), "HintReLogin");
}

/// The first reply is given again, also after the server was started anew; another request under the same
/// counter and one that is too old to be known are refused.
TEST_F(ServerTest, RepeatedRequestsHappenOnce) {
    restart({{"startDiamonds", 1000}});
    HttpPlayer player = newPlayer();
    const std::string purchase = player.body({{"commodity_id", "Time_1"}});
    const std::string reply = player.post("buy_goods", purchase).value();
    EXPECT_EQ(HttpPlayer::dataOf(reply).at("player").at("gem"), 980);
    restart({{"startDiamonds", 1000}});
    HttpPlayer later(port(), "device");
    EXPECT_EQ(later.post("buy_goods", purchase), reply);

    later.session = player.session;
    later.counter = player.counter - 1;
    EXPECT_EQ(later("buy_goods", {{"commodity_id", "Freeze_1"}}), "HintRepeatRequest");
    for (int i = 0; i < 90; ++i) later("enter_tollgate", {{"tollgate_id", 1}});
    EXPECT_EQ(HttpPlayer::dataOf(later.post("buy_goods", purchase)), "HintRepeatRequest");
    EXPECT_EQ(later("get_tollgate_rank", {{"tollgate_id", 1}}).at("player").at("gem"), 980);
}

TEST_F(ServerTest, ALateRepeatTakesNothingBack) {
    restart({{"startItems", {{{"id", "T0301"}}, {{"id", "T0401"}}, {{"id", "T0501"}}}}});
    HttpPlayer player = newPlayer();
    const Json account = player.login();
    Json team = Json::array(), turned = Json::array();
    for (const Json& member : account.at("tower").at("select")) {
        team.push_back(member.at("id"));
        turned.insert(turned.begin(), member.at("id"));
    }
    const std::string first = player.body({{"tower_team", {{"team", team}}}}); // as it is already
    const std::string reply = player.post("update_tower_team", first).value();
    player("update_tower_team", {{"tower_team", {{"team", turned}}}});
    EXPECT_EQ(player.post("update_tower_team", first), reply);
}

/// The reply to a login may be late, and the game then sends it again.
TEST_F(ServerTest, ARepeatedLoginEndsNothing) {
    HttpPlayer player(port(), "device");
    const auto entry = [&] {
        return HttpPlayer::entryAfter(player.post("login", "tp=0&dev=device&plat=x").value());
    };
    const std::string first = entry();
    EXPECT_EQ(entry(), first);
    const auto enter = [&](const std::string& with) {
        return HttpPlayer::dataOf(player.post("login", with)).at("session").get<std::string>();
    };
    player.session = enter(first);
    EXPECT_EQ(enter(first), player.session);
    EXPECT_TRUE(player("get_mail").is_object());
    const std::string second = entry();
    EXPECT_NE(second, first);
    EXPECT_NE(enter(second), player.session);
    EXPECT_EQ(player("get_mail"), "HintReLogin") << "there is one session at a time";
}

TEST_F(ServerTest, TwoDevicesNeverShareASession) {
    HttpPlayer player(port(), "");
    const auto login = [&](const std::string& device) {
        return HttpPlayer::entryAfter(player.post("login", "tp=1&dev=" + device + "&plat=x&id=ann").value());
    };
    const std::string phone = login("phone"), tablet = login("tablet");
    EXPECT_TRUE(HttpPlayer::dataOf(player.post("login", tablet)).is_object());
    EXPECT_EQ(HttpPlayer::dataOf(player.post("login", phone)), "HintLoginError");
}

TEST_F(ServerTest, NamesCanBeSeen) {
    HttpPlayer player = newPlayer();
    for (const auto& [name, answer] :
         std::vector<std::pair<const char*, Json>>{{"   ", "HintInvalidParam"},
                                                   {" \u3000", "HintInvalidParam"},
                                                   {"\u202eAnn", "HintNameSigns"}, // from right to left
                                                   {"An\u200bn", "HintNameSigns"},
                                                   {"小明🍅", "HintNameSigns"},           // not in the font
                                                   {"\xC1\x81nn", "HintInvalidRequest"}, // "A" in two bytes
                                                   {"Ann B 葱", Json::object()},
                                                   {"Ann B 葱", Json::object()}, // the first answer was lost
                                                   {"Ben", "HintInvalidOperation"}})
        EXPECT_EQ(player("commit_disname_icon", {{"dis_name", name}, {"icon", 3}}), answer) << name;
    EXPECT_EQ(newPlayer("other")("commit_disname_icon", {{"dis_name", "Ann B 葱"}, {"icon", 3}}),
              "HintDisNameExist");
}

TEST_F(ServerTest, RequestsOfOneAccountComeOneAfterTheOther) {
    HttpPlayer player = newPlayer();
    const std::string same = player.body({{"commodity_id", "Time_1"}}); // 20 of 100 diamonds
    std::vector<std::string> others;
    for (int i = 0; i < 8; ++i) others.push_back(player.body({{"commodity_id", "Freeze_1"}})); // 40 each
    std::vector<std::future<std::string>> replies;
    const auto send = [&](const std::string& body) {
        replies.push_back(std::async(std::launch::async,
                                     [&] { return HttpPlayer(port(), "").post("buy_goods", body).value(); }));
    };
    for (const std::string& other : others) send(same), send(other);

    std::set<std::string> repeats;
    int bought = 0;
    for (size_t i = 0; i < replies.size(); ++i) {
        const std::string reply = replies[i].get();
        if (i % 2 == 0)
            repeats.insert(reply);
        else if (HttpPlayer::dataOf(reply) != "HintInsufficientDiamond")
            ++bought;
    }
    EXPECT_EQ(repeats.size(), 1u);
    EXPECT_EQ(bought, 2);
    EXPECT_EQ(player("get_tollgate_rank", {{"tollgate_id", 1}}).at("player").at("gem"), 0);
}

TEST_F(ServerTest, LogsNameRequestsButNoSecrets) {
    std::string log;
    const auto console = redirectLog([&](std::string_view line) { log.append(line) += '\n'; });
    HttpPlayer player = newPlayer();
    const std::string old = player.session;
    player("get_billno", {{"goods_id", "Dmd_202"},
                          {"openkey", "openkey-value"},
                          {"pay_token", "pay-value"},
                          {"pfkey", "pfkey-value"}});
    player("iap_buy", {{"receipt", "{broken-receipt"}});
    player("iap_buy", {{"receipt", {{"transaction", "receipt-value"}, {"product", "app.10"}}}});
    player("enter_tollgate", {{"tollgate_id", 3}});
    player.post(std::string(5000, 'x'), "");
    player.login();
    stop();
    redirectLog(console);
    EXPECT_THAT(log, HasSubstr(text("enter_tollgate\t", player.uin, "\tHintTollgateNotOpen\t")));
    for (const std::string& secret :
         {old, player.session, std::string("-value"), std::string("broken-receipt")})
        EXPECT_THAT(log, Not(HasSubstr(secret)));
    EXPECT_LT(log.size(), 5000u) << "strangers do not fill it";
    start();
}

/// What is refused changes nothing at all, whatever was already taken on the way.
TEST_F(ServerTest, RefusalsChangeNothing) {
    restart({{"startGold", 300},
             {"startDiamonds", 0},
             {"startItems",
              {{{"id", "DJ012"}, {"count", 1}},
               {{"id", "DJ013"}, {"count", 3}},
               {{"id", "1B1S1T1"}, {"count", 1}}}}});
    HttpPlayer player = newPlayer();
    const Json login = player.login();
    const Json onion = login.at("tower").at("hero").at(0);
    const std::string id = onion.at("id"), weapon = onion.at("equipment").at(0).begin().key();
    const Json before = stateOf(player);
    const std::string stored = before.at("backpack").at("equipment").at(0).begin().key();

    struct Case {
        const char* endpoint;
        HttpPlayer::Fields fields;
        const char* error;
    };
    const std::vector<Case> cases{
        {"enter_tollgate", {{"tollgate_id", 2}}, "HintTollgateNotOpen"},
        {"enter_tollgate", {{"tollgate_id", lastNormalLevel() + 1}}, "HintTollgateDataError"},
        {"enter_tollgate", {{"tollgate_id", 20001}}, "HintTollgateNotOpen"},
        {"game_end", {{"ts", 1}, {"game_data", battleReport(1, {{"germ", 5}}, 0)}}, "HintTollgateDataError"},
        {"tollgate_sweep", {{"tid", 1}, {"count", 1}}, "HintNothreeStar"},
        {"fast_purchase", {{"type", 1}, {"value", 0}}, "HintInsufficientDiamond"},
        {"fast_purchase", {{"type", 3}, {"value", 1}}, "HintInvalidOperation"},
        {"exchange_cdkey", {{"cdkey", "x' OR 1=1 --"}}, "HintInvalidCDKEY"},
        {"buy_goods", {{"commodity_id", "Dmd_201"}}, "HintNotAllowPurchase"},
        {"buy_goods", {{"commodity_id", "Gold_101"}}, "HintNotAllowPurchase"}, // its dates are over
        {"buy_goods", {{"commodity_id", "Freeze_10"}}, "HintInsufficientDiamond"},
        {"buy_limit_shop_item", {{"id", "1n0"}}, "HintNotAllowPurchase"},
        {"lottery", {{"id", "Lottery_12"}}, "HintOutOfGiftCard"},
        {"lottery", {{"id", "Lottery_21"}}, "HintNotAllowPurchase"},
        {"get_billno", {{"goods_id", "Gold_201"}}, "HintNotAllowPurchase"},
        {"query_order", {{"bill_no", "1"}, {"plat", "x"}}, "HintOrderFailed"},
        {"get_mail_attach", {{"mail_id", "1"}}, "HintMailNotExist"},
        {"get_mission_reward", {{"mission_id", 101}}, "HintMissionUnfinish"},
        {"get_activity_reward", {{"activity_id", 20}}, "HintActivityRewardUnfinish"},
        {"get_achievement_reward",
         {{"group_id", 1000}, {"achievement_id", "1001"}},
         "HintAchievementUnfinish"},
        {"get_login_reward", {{"login_times", 2}}, "HintRewardNotAllowDraw"},
        {"update_tower_team", {{"tower_team", {{"team", {id, id, id, id, id}}}}}, "HintTowerPosError"},
        {"upgrade_character", {{"id", id}, {"count", 1}}, "HintCharacterUpgrade"}, // the player's level is 1
        {"upgrade_character", {{"id", id}, {"count", -1}}, "HintInvalidParam"},
        {"upgrade_character", {{"id", id}, {"count", 2147483647}}, "HintInvalidParam"},
        {"advance_character", {{"id", id}}, "HintInsufficientMaterial"},
        {"compose_character", {{"object_id", ""}}, "HintInvalidParam"},
        {"compose_character", {{"object_id", "T0301"}}, "HintInsufficientMaterial"},
        {"replace_equipment", {{"id", id}, {"src", weapon}, {"dest", weapon}}, "HintInvalidParam"},
        {"upgrade_equipment", {{"id", weapon}, {"tower_id", id}, {"cost", {{"DJ013", 4}}}}, "HintExpMax"},
        {"sell_material", {{"data", {{"1", {{{stored, 1}}, {{stored, 1}}}}}}}, "HintInvalidParam"},
        {"sell_material", {{"data", {{"1", {{{weapon, 1}}}}}}}, "HintInvalidParam"},
        {"get_endless_germ", {}, "HintTollgateNotOpen"},
        {"main_pvp_info", {{"gs", 0}}, "HintPVPLocked"},
        {"start_battle", {{"gs", 0}, {"eid", 5}, {"erk", 5}, {"srk", 6}}, "HintInvalidOperation"},
        {"pvp_result", {{"gs", 0}, {"result", {{"win", 1}}}}, "HintBattleDataError"},
        {"upgrade_corps", {{"corps_data", {{id, 2}}}}, "HintCharacterUpgrade"},
        {"get_corps_shop_item", {{"use_refresh_card", 1}}, "HintInsufficientTool"},
    };
    for (const auto& [endpoint, fields, error] : cases)
        EXPECT_EQ(player(endpoint, fields), error) << endpoint;
    EXPECT_EQ(stateOf(player), before);
}
