#include "base/Json.h"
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
    const Json won = report(1);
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
    const Json entry = player("enter_tollgate", {{"tollgate_id", 1}});
    player("game_end", {{"ts", 1}, {"game_data", battleReport(1, entry, 0)}});
    player("upgrade_character", {{"id", id(0)}, {"count", 1}});
    const int64_t gold = player("get_tollgate_rank", {{"tollgate_id", 1}}).at("player").at("gold");
    EXPECT_EQ(player("upgrade_corps", {{"corps_data", {{id(0), 2}, {id(1), 2}}}}), "HintCharacterUpgrade");
    const Json risen = player("upgrade_corps", {{"corps_data", {{id(0), "2"}, {id(1), 0}}}});
    EXPECT_EQ(risen.at("upgrade_corps"), Json({{id(0), 2}, {id(1), 1}}));
    EXPECT_EQ(risen.at("player").at("gold"), gold - 30);

    const Json team =
        player("update_battle_team", {{"battle_team", {{"team", {id(5), id(4), id(3), id(2), id(0)}}}}})
            .at("update_battle_team_data");
    EXPECT_EQ(team.at(0).at("lord_id"), id(5));
    EXPECT_EQ(team.at(4).at("pos"), 5);
    EXPECT_EQ(team.at(4).at("corps_level"), 2);
    EXPECT_EQ(player("update_battle_team", {{"battle_team", {{"team", {id(0), id(1)}}}}}),
              "HintTowerPosError");
}
