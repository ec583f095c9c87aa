#include "base/Json.h"
#include "tables/Tables.h"
#include "tests/server/Fixture.h"

using testing::SizeIs;

namespace {
const Json FIVE_TOWERS{{{"id", "T0301"}}, {{"id", "T0401"}}, {{"id", "T0501"}}, {{"id", "T0601"}}};
}

/// A victory over a better rank exchanges the two; the rank of the evening is paid once.
TEST_F(ServerTest, RanksAreWonAndPaid) {
    restart({{"startItems", FIVE_TOWERS}});
    HttpPlayer player = newPlayer();
    winLevels(player, 15);
    const auto info = [&] { return player("main_pvp_info", {{"gs", 0}}); };
    const auto challenge = [&](const Json& enemy, int64_t rank) {
        return player("start_battle",
                      {{"gs", 0}, {"eid", enemy.at("uin")}, {"erk", enemy.at("rank")}, {"srk", rank}});
    };
    const auto report = [&](int win) {
        clock.time += 60;
        return player("pvp_result", {{"gs", 0}, {"result", {{"win", win}}}});
    };

    const Json first = info();
    EXPECT_EQ(first.at("self_pvp_user_data").at("rank"), 5001);
    EXPECT_EQ(first.at("self_pvp_user_data").at("is_reward_ready"), 0);
    EXPECT_THAT(first.at("self_pvp_mgr_user_data"), SizeIs(6));
    EXPECT_THAT(first.at("ranklist_pvp_user_data_list"), SizeIs(3));
    ASSERT_THAT(first.at("enemy_pvp_user_data_list"), SizeIs(3));
    const Json enemy = first.at("enemy_pvp_user_data_list").at(0);

    EXPECT_EQ(challenge(enemy, 4000), "HintEnemyRankChange");
    EXPECT_EQ(challenge({{"uin", 1}, {"rank", 1}}, 5001), "HintEnemyRankChange") << "out of reach";
    const Json battle = challenge(enemy, 5001);
    EXPECT_THAT(battle.at("self").at("formation"), SizeIs(5));
    EXPECT_THAT(battle.at("enemy").at("formation"), SizeIs(5));
    EXPECT_THAT(battle.at("enemy").at("formation").at(4).at("lord_equip"), SizeIs(3));
    const int gold = player("get_tollgate_rank", {{"tollgate_id", 1}}).at("player").at("gold");
    const Json won = report(1);
    EXPECT_EQ(won.at("player").at("gold"), gold + int(won.at("gain_money")));
    EXPECT_GT(won.at("gain_money"), 0);
    EXPECT_EQ(won.at("self_rank"), enemy.at("rank"));
    EXPECT_EQ(won.at("enemy_rank"), 5001);
    EXPECT_EQ(won.at("gain_score"), 30);
    EXPECT_EQ(report(1), "HintBattleDataError");

    clock.time += 9 * 3600; // 21:00
    const Json evening = info();
    EXPECT_EQ(evening.at("daily_pvp_rank"), enemy.at("rank"));
    EXPECT_EQ(evening.at("self_pvp_user_data").at("is_reward_ready"), 1);
    const Json loser = evening.at("enemy_pvp_user_data_list").at(2);
    challenge(loser, enemy.at("rank"));
    EXPECT_EQ(report(1).at("self_rank"), loser.at("rank"));
    EXPECT_EQ(info().at("daily_pvp_rank"), enemy.at("rank")) << "later victories count for the next evening";
    const int merit = player("get_pvp_reward").at("merit_point");
    EXPECT_GT(merit, 60 + 100);
    EXPECT_EQ(player("get_pvp_reward").at("merit_point"), merit);
    EXPECT_EQ(info().at("self_pvp_user_data").at("is_reward_ready"), 0);
}

/// Whoever reports victories without a battle stays where legions of his power are.
TEST_F(ServerTest, VictoriesTakeTimeAndPower) {
    restart({{"startItems", FIVE_TOWERS}, {"challenges", 100}});
    HttpPlayer player = newPlayer();
    winLevels(player, 15);
    const auto report = [&] { return player("pvp_result", {{"gs", 0}, {"result", {{"win", 1}}}}); };
    for (int i = 0; i < 60; ++i) {
        const Json info = player("main_pvp_info", {{"gs", 0}});
        const Json enemies = info.at("enemy_pvp_user_data_list");
        const Json best = *std::ranges::min_element(
            enemies, {}, [](const Json& enemy) { return enemy.at("rank").get<int>(); });
        player("start_battle", {{"gs", 0},
                                {"eid", best.at("uin")},
                                {"erk", best.at("rank")},
                                {"srk", info.at("self_pvp_user_data").at("rank")}});
        EXPECT_EQ(report(), "HintBattleDataError") << "it takes longer";
        clock.time += 5;
        report();
    }
    EXPECT_GT(player("main_pvp_info", {{"gs", 0}}).at("self_pvp_user_data").at("rank"), 2000);
}

/// The ranks are exchanged only while the opponent has the one that was challenged.
TEST_F(ServerTest, BattlesKeptOpenGiveNoRank) {
    restart({{"startItems", FIVE_TOWERS}});
    HttpPlayer climber = newPlayer("climber"), waiter = newPlayer("waiter");
    const auto info = [](HttpPlayer& player) { return player("main_pvp_info", {{"gs", 0}}); };
    const auto challenge = [&](HttpPlayer& player, const Json& enemy) {
        return player("start_battle", {{"gs", 0},
                                       {"eid", enemy.at("uin")},
                                       {"erk", enemy.at("rank")},
                                       {"srk", info(player).at("self_pvp_user_data").at("rank")}});
    };
    const auto win = [](HttpPlayer& player) {
        return player("pvp_result", {{"gs", 0}, {"result", {{"win", 1}}}});
    };
    for (HttpPlayer* player : {&climber, &waiter}) winLevels(*player, 15), info(*player);
    EXPECT_TRUE(challenge(waiter, info(climber).at("self_pvp_user_data")).is_object());
    EXPECT_TRUE(challenge(climber, info(climber).at("enemy_pvp_user_data_list").at(0)).is_object());
    clock.time += 60;
    const int rank = win(climber).at("self_rank");
    EXPECT_LT(rank, 5001);
    const Json late = win(waiter);
    EXPECT_EQ(late.at("self_rank"), 5002);
    EXPECT_EQ(late.at("enemy_rank"), rank);
    EXPECT_EQ(late.at("gain_score"), 30) << "the victory itself counts";
}

/// The ladder follows a setting that has changed.
TEST_F(ServerTest, ComputerPlayersComeAndGo) {
    for (const auto& [computers, rank] : {std::pair(50, 51), {20, 21}, {30, 21}}) {
        restart({{"startItems", FIVE_TOWERS}, {"computerPlayers", computers}});
        HttpPlayer player = newPlayer();
        if (computers == 50) winLevels(player, 15);
        const Json info = player("main_pvp_info", {{"gs", 0}});
        EXPECT_EQ(info.at("self_pvp_user_data").at("rank"), rank);
        EXPECT_THAT(info.at("enemy_pvp_user_data_list"), SizeIs(3));
    }
}

TEST_F(ServerTest, ChallengesRunOut) {
    restart({{"startItems", FIVE_TOWERS}, {"challenges", 2}});
    HttpPlayer player = newPlayer();
    winLevels(player, 15);
    const auto challenge = [&] {
        const Json info = player("main_pvp_info", {{"gs", 1}});
        const Json enemy = info.at("enemy_pvp_user_data_list").at(0);
        return player("start_battle", {{"gs", 1},
                                       {"eid", enemy.at("uin")},
                                       {"erk", enemy.at("rank")},
                                       {"srk", info.at("self_pvp_user_data").at("rank")}});
    };
    EXPECT_TRUE(challenge().is_object());
    EXPECT_TRUE(challenge().is_object());
    EXPECT_EQ(challenge(), "HintRunOutOfDailyTimes");
    clock.time += 86400;
    EXPECT_TRUE(challenge().is_object());
}

TEST_F(ServerTest, ArmiesStayBelowTheirTowers) {
    restart({{"startItems", FIVE_TOWERS}, {"startGold", 1000}});
    HttpPlayer player = newPlayer();
    const Json towers = player.login().at("tower").at("hero");
    const auto id = [&](size_t i) { return towers.at(i).at("id").get<std::string>(); };
    winLevels(player, 1);
    player("upgrade_character", {{"id", id(0)}, {"count", 1}});
    const int64_t gold = player("get_tollgate_rank", {{"tollgate_id", 1}}).at("player").at("gold");
    EXPECT_EQ(player("upgrade_corps", {{"corps_data", {{id(0), 2}, {id(1), 2}}}}), "HintCharacterUpgrade");
    const Json risen = player("upgrade_corps", {{"corps_data", {{id(0), "2"}, {id(1), 0}}}});
    EXPECT_EQ(risen.at("upgrade_corps"), Json({{id(0), 2}, {id(1), 1}}));
    EXPECT_EQ(risen.at("player").at("gold"), gold - tables().CorpsExp.at(1).LevelExp);

    const Json team =
        player("update_battle_team", {{"battle_team", {{"team", {id(5), id(4), id(3), id(2), id(0)}}}}})
            .at("update_battle_team_data");
    EXPECT_EQ(team.at(0).at("lord_id"), id(5));
    EXPECT_EQ(team.at(4).at("pos"), 5);
    EXPECT_EQ(team.at(4).at("corps_level"), 2);
    EXPECT_EQ(player("update_battle_team", {{"battle_team", {{"team", {id(0), id(1)}}}}}),
              "HintTowerPosError");
}
