#include "base/Json.h"
#include "base/Random.h"
#include "server/Deeds.h"
#include "tables/Rules.h"
#include "tables/Tables.h"
#include "tests/server/Fixture.h"

using testing::ElementsAre;
using testing::SizeIs;

namespace {
/// Enters a level and reports it; answers the reply to the report.
Json fight(HttpPlayer& player, int level, int success = 0, Json more = Json::object()) {
    const Json entry = player("enter_tollgate", {{"tollgate_id", level}});
    if (!entry.is_object()) return entry;
    return player("game_end",
                  {{"ts", 1}, {"game_data", battleReport(level, entry, success, std::move(more))}});
}

int64_t held(HttpPlayer& player, const std::string& tool) {
    const Json bag = player.section("backpack");
    for (const Json& item : bag.at("property"))
        if (item.contains(tool)) return item.at(tool);
    return 0;
}
}

/// The first steps lead from two towers to five. Nothing may stop them.
TEST_F(ServerTest, NewPlayersReachFiveTowers) {
    HttpPlayer player = newPlayer();
    for (int i = 0; i < 8; ++i)
        EXPECT_EQ(fight(player, 1, -1).at("player").at("strength"), FULL_STAMINA)
            << "level 1 is free until it is won";
    const Json first = fight(player, 1);
    EXPECT_EQ(first.at("drop_list").at(0).at("drop_id"), "T0301");
    EXPECT_GE(first.at("player").at("exp"), 35);
    EXPECT_THAT(first.at("update_tower_team"), SizeIs(3));
    EXPECT_EQ(fight(player, 2).at("drop_list").at(0).at("drop_id"), "T0401");
    EXPECT_TRUE(fight(player, 3).is_object());

    const Json draw = player("lottery", {{"id", "Lottery_11"}});
    EXPECT_EQ(draw.at("drop_list").at(0).at("drop_id"), "T0501");
    EXPECT_EQ(draw.at("lottery").at("single"), 1);
    EXPECT_THAT(draw.at("update_tower_team"), SizeIs(5));
    const Json steps = player.section("step_guide");
    EXPECT_EQ(steps, Json::parse(R"([{"key":"Tollgate1","val":1},{"key":"Tollgate1003","val":1}])"));
}

TEST_F(ServerTest, VictoriesKeepTheBestAndPayBonusesOnce) {
    HttpPlayer player = newPlayer();
    const int bonus = tables().BonusCsv.at(tables().TollgateScv.at(1).Bonuses[0]).Bonuscount;
    struct Victory {
        Json stars, bonuses;
        int score;
        Json starsKept, bonusesKept;
        int scoreKept;
        int diamonds;
    };
    const std::vector<Victory> victories{
        {{0, 1, 1}, {1, 1, 1}, 500, {0, 1, 1}, {1, 1, 1}, 500, 100},
        {{1, 0, 1}, {0, 1, 1}, 900, {0, 0, 1}, {0, 1, 1}, 900, 100 + bonus},
        {{0, 0, 0}, {0, 1, 1}, 300, {0, 0, 0}, {0, 1, 1}, 900, 100 + bonus},
    };
    for (const Victory& each : victories) {
        const Json reply =
            fight(player, 1, 0,
                  {{"gain_star", each.stars}, {"addition", each.bonuses}, {"gain_score", each.score}});
        const Json& level = reply.at("update_tollgate").at(0);
        EXPECT_EQ(level.at("star_seq"), each.starsKept);
        EXPECT_EQ(level.at("addition"), each.bonusesKept);
        EXPECT_EQ(level.at("max_score"), each.scoreKept);
        EXPECT_EQ(reply.at("tollgate_rank").at(0).at("score"), each.scoreKept);
        EXPECT_EQ(reply.at("player").at("gem"), each.diamonds);
    }
}

/// The last trophies ask for more victories than there are levels of their kind.
TEST_F(ServerTest, TrophiesCountEachVictory) {
    HttpPlayer player = newPlayer();
    for (int i = 0; i < 2; ++i) fight(player, 1, 0);
    const Json groups = player.section("achievement");
    int wins = 0;
    for (const Json& group : groups)
        if (group.at("group_id") == 1028) wins = group.at("1").at("1082").at(0);
    EXPECT_EQ(wins, 2);
}

TEST_F(ServerTest, BattlesAreReportedOnce) {
    restart({{"startItems", {{{"id", "DJ003"}, {"count", 2}}}}});
    HttpPlayer player = newPlayer();
    const Json entry = player("enter_tollgate", {{"tollgate_id", 1}});
    const auto report = [&](int success, Json more) {
        return player("game_end",
                      {{"ts", 1}, {"game_data", battleReport(1, entry, success, std::move(more))}});
    };
    const auto used = [](int64_t count) { return Json{{"use_props", {{{"id", "DJ003"}, {"num", count}}}}}; };
    // Broken numbers leave the battle open.
    EXPECT_EQ(report(0, used(-5)), "HintInvalidParam");
    EXPECT_EQ(report(0, used(1'000'000'000'000)), "HintInvalidParam");
    EXPECT_EQ(report(0, {{"germ", 1}}), "HintTollgateDataError");

    clock.time += 60;
    const Json lost = report(-1, used(7)); // more than there are
    EXPECT_EQ(lost.at("player").at("gold"), 1000);
    EXPECT_THAT(lost.at("drop_list"), SizeIs(0));
    EXPECT_EQ(held(player, "DJ003"), 0);
    const Json tasks = lost.at("update_mission").at("mission_list");
    const auto onion = std::ranges::find_if(tasks, [](const Json& task) { return task.contains("101"); });
    EXPECT_GT((*onion).at("101").at(0), 0) << "kills count in lost battles too";
    EXPECT_EQ(report(0, Json::object()), "HintTollgateDataError");
    EXPECT_EQ(report(2, Json::object()).at("player").at("gold"), 1000);
}

TEST_F(ServerTest, TriesAndStaminaRunOut) {
    HttpPlayer player = newPlayer();
    fight(player, 1);
    const TollgateRow& second = tables().TollgateScv.at(2);
    const int tries = second.Restrictions, cost = getCost(second, tries);
    for (int i = 1; i <= 4; ++i) { // nobody is locked out of the newest level
        const Json lost = fight(player, 2, -1);
        EXPECT_EQ(lost.at("update_tollgate").at(0).at("remain_times"), tries);
        EXPECT_EQ(lost.at("player").at("strength"), FULL_STAMINA - cost * i);
    }
    fight(player, 2);
    int stamina = FULL_STAMINA - 5 * cost;
    const auto play = [&](int price) {
        EXPECT_EQ(player("enter_tollgate", {{"tollgate_id", 2}}).at("player").at("strength"),
                  stamina -= price);
    };
    for (int left = tries; left > 0; --left) play(getCost(second, left));
    for (int left = second.ExtraTimes; left > 0; --left) play(getExtraCost(second, left));
    EXPECT_EQ(player("enter_tollgate", {{"tollgate_id", 2}}), "HintTollgateNoTimes");
    const Json refill = player("fast_purchase", {{"type", 3}, {"value", 2}});
    EXPECT_EQ(refill.at("update_tollgate").at(0).at("remain_times"), tries);
    EXPECT_EQ(refill.at("player").at("gem"), 100 - TRIES_PRICE);

    int level = 3;
    while (fight(player, level).is_object()) ++level;
    EXPECT_EQ(fight(player, level), "HintInsufficientEnergy");
}

/// The chests are those that the game showed: one for each wave whose value of the shared sequence is low
/// enough, up to the limit.
TEST_F(ServerTest, EndlessBattlesPayEachWave) {
    HttpPlayer player = newPlayer();
    winLevels(player, 5);
    for (const int reached : {1, 8, 60}) {
        const Json entry = player("get_endless_germ");
        int chests = 0, gold = 0;
        uint64_t value = entry.at("rand_val");
        for (int wave = 1; wave < reached; ++wave) {
            const EndlessConfigRow& row = tables().EndlessConfig.at(wave);
            gold += row.Money;
            if (chests < entry.at("count")) chests += sharedRandom(entry.at("germ"), value++) < row.Prob;
        }
        clock.time += 20 * reached;
        const Json report = battleReport(
            10001, entry, 0, {{"enddless_tollgate_count", reached}, {"gain_score", 100 * reached}});
        const Json reply = player("endless_game_end", {{"ts", 1}, {"game_data", report}});
        int found = 0, paid = 0;
        for (const Json& drop : reply.at("drop_list"))
            (drop.at("drop_id") == "gold" ? paid : found) += int(drop.at("count"));
        EXPECT_EQ(found, chests);
        EXPECT_EQ(paid, gold);
        EXPECT_EQ(reply.at("endless_tollgate").at("max_score"), 100 * reached);
        // Leaving the result says so once more.
        Json again = report;
        again["success"] = 2;
        EXPECT_EQ(player("endless_game_end", {{"ts", 1}, {"game_data", again}}).at("player"),
                  reply.at("player"));
    }
    const Json self = player("get_server_endless_rank").at("self");
    EXPECT_EQ(self.at("total_number"), 5001);
    EXPECT_EQ(self.at("score"), 6000);
}

/// The request has no counter that would show that it comes late or twice.
TEST_F(ServerTest, AnotherWayIntoTheEndlessModeEndsNoBattle) {
    HttpPlayer player = newPlayer();
    winLevels(player, 5);
    const auto report = [&](const char* endpoint, int level, const Json& entry) {
        return player(endpoint, {{"ts", 1}, {"game_data", battleReport(level, entry, 0, Json::object())}});
    };
    const Json level = player("enter_tollgate", {{"tollgate_id", 6}}), run = player("get_endless_germ");
    EXPECT_EQ(player("get_endless_germ").at("germ"), run.at("germ"));
    EXPECT_TRUE(report("game_end", 6, level).is_object());
    EXPECT_TRUE(report("endless_game_end", 10001, run).is_object());
    EXPECT_NE(player("get_endless_germ").at("germ"), run.at("germ"));
}

/// Others read the best scores, and all gold is worth something.
TEST_F(ServerTest, NobodyReportsWhatCannotBe) {
    HttpPlayer player = newPlayer();
    EXPECT_EQ(fight(player, 1, 0, {{"gain_score", 3'000'000'000}}), "HintInvalidParam");
    EXPECT_EQ(fight(player, 1, 0, {{"gain_score", -1}}), "HintInvalidParam");
    EXPECT_EQ(fight(player, 1, 0, {{"gain_star", {1, 1, 1}}}), "HintInvalidParam") << "to win is one of them";
    winLevels(player, 5);
    const int gold = player("get_tollgate_rank", {{"tollgate_id", 1}}).at("player").at("gold");
    const Json entry = player("get_endless_germ");
    clock.time += 15;
    const Json report = battleReport(10001, entry, 0, {{"enddless_tollgate_count", 10'000}});
    const Json reply = player("endless_game_end", {{"ts", 1}, {"game_data", report}});
    EXPECT_EQ(reply.at("player").at("gold"), gold + tables().EndlessConfig.at(1).Money);

    // Nobody gets so far, whatever the clock says.
    for (const int64_t hours : {-1, 10'000}) {
        const Json next = player("get_endless_germ");
        clock.time += 3600 * hours;
        const Json most = battleReport(10001, next, 0, {{"enddless_tollgate_count", 4'000'000'000}});
        const Json paid = player("endless_game_end", {{"ts", 1}, {"game_data", most}});
        ASSERT_TRUE(paid.is_object());
        EXPECT_LT(paid.at("drop_list").at(0).at("count"), 1'000'000);
    }
}

/// A lost battle counts too, but no more than can happen in it.
TEST_F(ServerTest, NobodyDoesMoreThanTheLevelAllows) {
    HttpPlayer player = newPlayer();
    const Json much = 1'000'000;
    const Json claim{{"tower_id", "T0101"},
                     {"use_skill", much},
                     {"build_count", much},
                     {"kill_obstacle", much},
                     {"normal_monster", {{{"id", "M00101"}, {"num", much}}}},
                     {"elite_monster", {{{"id", "M00102"}, {"num", much}}}},
                     {"boss_monster", {{{"id", "M00113"}, {"num", much}}}}};
    const Json lost =
        fight(player, 1, -1, {{"data_statistics", {claim}}, {"con_kill", 9999}, {"gain_score", 999'999'999}});
    for (const Json& task : lost.at("update_mission").at("mission_list"))
        EXPECT_NE(task.begin().value().at(2), 2) << "claimable: " << task;
    for (const Json& group : lost.at("update_achievement"))
        for (const char* level : {"1", "2", "3"})
            EXPECT_NE(group.at(level).begin().value().at(3), 2) << "claimable: " << group;
    EXPECT_LT(lost.at("tollgate_rank").at(0).at("score"), 100'000);
}

/// What fills the chests of a day, besides kills.
TEST_F(ServerTest, EveryDeedOfADayCounts) {
    restart({{"startDiamonds", 1000}, {"startItems", {{{"id", "DJ012"}}, {{"id", "DJ003"}}}}});
    HttpPlayer player = newPlayer();
    const std::string onion = player.login().at("tower").at("hero").at(0).at("id");
    fight(player, 1, 0, {{"gain_star", {0, 0, 0}}, {"use_props", {{{"id", "DJ003"}, {"num", 1}}}}});
    player("tollgate_sweep", {{"tid", 1}, {"count", 1}});
    player("upgrade_character", {{"id", onion}, {"count", 1}});
    player("lottery", {{"id", "Lottery_11"}});
    player("buy_goods", {{"commodity_id", "Time_1"}});
    player("fast_purchase", {{"type", 1}, {"value", 0}});
    std::map<std::string, int> done;
    const Json tasks = player.section("mission");
    for (const Json& task : tasks.at("mission_list")) done[task.begin().key()] = task.begin().value().at(0);
    for (const auto& [task, deed] : std::map<std::string, const char*>{{"320", "a victory"},
                                                                       {"326", "a sweep"},
                                                                       {"327", "a tool used"},
                                                                       {"328", "a level bought"},
                                                                       {"330", "a draw"},
                                                                       {"331", "a tool bought"},
                                                                       {"333", "energy bought"}})
        EXPECT_EQ(done[task], 1) << deed;
}

TEST_F(ServerTest, OthersSeeWhoIsBest) {
    std::vector<HttpPlayer> players;
    for (const int score : {500, 900, 300}) {
        players.push_back(newPlayer(text("player ", score)));
        fight(players.back(), 1, 0, {{"gain_score", score}});
    }
    const Json best = players[0]("get_tollgate_rank", {{"tollgate_id", 1}}).at("tollgate_rank_with_atk");
    EXPECT_THAT((std::vector<int>{best.at(0).at("score"), best.at(1).at("score"), best.at(2).at("score")}),
                ElementsAre(900, 500, 300));
    const Json users{{"id", {best.at(0).at("uin")}}};
    const Json card = players[0]("get_user_basic_info", {{"users", users}}).at("user_info").at(0);
    EXPECT_EQ(card.at("info").at("max_tollgate"), 1);
}

TEST_F(ServerTest, AKilledThiefLeavesHisTreasure) {
    const Json treasure{{"id", "gold"}, {"count", 7000}};
    restart({{"thiefEvery", 1},
             {"thiefGold", treasure},
             {"thiefDiamonds", treasure},
             {"thiefTools", {{{"weight", 1}, {"id", "gold"}, {"least", 7000}, {"most", 7000}}}}});
    HttpPlayer player = newPlayer();
    int64_t before = 1000;
    for (const bool killed : {false, true}) {
        const Json entry = player("enter_tollgate", {{"tollgate_id", 1}});
        const Json report = battleReport(1, entry, 0, {{"bear", killed ? entry.at("bt") : Json("")}});
        const int64_t gold = player("game_end", {{"ts", 1}, {"game_data", report}}).at("player").at("gold");
        EXPECT_EQ(gold - before, tables().TollgateScv.at(1).Money + (killed ? 7000 : 0));
        before = gold;
    }
}

/// The list in which a kill stands makes no boss of a plain monster.
TEST_F(ServerTest, KillsCountForWhatTheMonsterIs) {
    HttpPlayer player = newPlayer();
    const Json none = Json::array(), kill{{{"id", "M00101"}, {"num", 1}}};
    const Json claim{
        {"tower_id", "T0101"}, {"normal_monster", none}, {"elite_monster", none}, {"boss_monster", kill}};
    const Json tasks =
        fight(player, 1, -1, {{"data_statistics", {claim}}}).at("update_mission").at("mission_list");
    const auto counts = [&](const char* task) {
        return std::ranges::any_of(tasks, [=](const Json& each) { return each.contains(task); });
    };
    EXPECT_FALSE(counts("318")) << "one boss";
    EXPECT_TRUE(counts("101")) << "a hundred monsters";
}

/// Whoever does one of everything gets on with all tasks.
TEST(Deeds, CountForEveryTask) {
    constexpr int64_t DAY = 20'500; // in 2026
    Deeds deeds;
    deeds.kills = {1, 1, 1};
    deeds.trapKills = deeds.obstacles = deeds.streak = deeds.score = deeds.endlessScore = deeds.gold = 1;
    deeds.toolsUsed = deeds.toolsBought = deeds.staminaBought = deeds.moneySpent = 1;
    deeds.sweeps = deeds.levelsBought = deeds.singleDraws = deeds.tenDraws = 1;
    deeds.stars = 3;
    for (const TaskRow& task : tables().TaskCsv) {
        deeds.monsters[task.TaskType3] = deeds.killsBy[task.TaskType3] = 1;
        deeds.lifeLeft = task.Condition2;
        const auto counts = [&](const TollgateRow& level) {
            Account account;
            deeds.won = &level;
            count(account, deeds, DAY);
            return account.tasks.get(task.TaskID).progress > 0;
        };
        EXPECT_TRUE(!isOn(task, DAY) || std::ranges::any_of(tables().TollgateScv, counts)) << task.TaskID;
    }
}

TEST_F(ServerTest, SweepsPayEachRun) {
    restart({{"startItems", {{{"id", "DJ012"}, {"count", 3}}}}});
    HttpPlayer player = newPlayer();
    const Json victory = fight(player, 1, 0, {{"gain_star", {0, 0, 0}}});
    EXPECT_EQ(player("tollgate_sweep", {{"tid", 1}, {"count", 4}}), "HintTollgateNoTimes");
    const Json sweep = player("tollgate_sweep", {{"tid", 1}, {"count", 3}});
    // The tower of the level drops no more; the oil of a sweep always comes.
    EXPECT_THAT(sweep.at("drop_list"), SizeIs(3));
    EXPECT_THAT(sweep.at("drop_list"), testing::Each(Json::parse(R"([{"drop_id":"DJ014","count":1}])")));
    EXPECT_EQ(sweep.at("player").at("strength"), FULL_STAMINA - 3 * 6);
    EXPECT_EQ(sweep.at("player").at("gold"),
              int(victory.at("player").at("gold")) + 3 * tables().TollgateScv.at(1).Money);
    EXPECT_EQ(sweep.at("update_tollgate").at(0).at("remain_times"), 0);
    EXPECT_EQ(held(player, "DJ012"), 0);
    const Json& tasks = sweep.at("update_mission").at("mission_list");
    const auto earning = std::ranges::find_if(tasks, [](const Json& task) { return task.contains("335"); });
    ASSERT_NE(earning, tasks.end());
    EXPECT_EQ(earning->at("335").at(0),
              std::min(int(sweep.at("player").at("gold")) - 1000, tables().TaskCsv.at(335).Condition1));
}
