#include "base/Json.h"
#include "src/account/Celebration.h"
#include "src/common/GameEvents.h"
#include "tests/account/Player.h"

TEST_F(AccountTest, BadgesCountWhatCanBeClaimed) {
    const Json missions{
        {"mission_list", {{{"101", {5, 1, 2, 1}}}, {{"102", {5, 3, 2, 1}}}, {{"103", {0, 1, 1, 0}}}}},
        {"activity",
         {{"activity_value", 45},
          {"reward_list", {{{"id", 20}, {"status", 3}}, {{"id", 40}, {"status", 2}}}}}}};
    const Json group{{"group_id", 1001}, {"1", {{"A1", {9, 5, 5, 2}}}}, {"2", {{"A2", {9, 9, 9, 2}}}}};
    account().apply({{"mission", missions},
                     {"achievement", {group, {{"group_id", 1002}, {"1", {{"B1", {1, 1, 1, 2}}}}}}},
                     {"login_reward", {{"login_times", 20}, {"reward_list", {3, 5}}}}});
    const PlayerData& data = account().player;
    EXPECT_EQ(data.getTrophyItemNumber(), 1);
    EXPECT_EQ(data.getActivityItemNumber(), 1);
    EXPECT_EQ(data.getAchievementItemNumber(), 2);
    EXPECT_EQ(data.getSignInItemNumber(), 2);
    EXPECT_EQ(data.mLoginTimes, 14);

    // A claimed task comes back at the top of its reply; an achievement group replaces the old one.
    account().apply({{"mission_list", {{{"101", {5, 1, 3, 1}}}}},
                     {"update_achievement", {{{"group_id", 1001}, {"1", {{"A1", {9, 5, 5, 3}}}}}}}});
    EXPECT_EQ(data.getTrophyItemNumber(), 0);
    EXPECT_EQ(data.getAchievementItemNumber(), 1);
    EXPECT_TRUE(data.mMission.contains(103));
}

TEST_F(AccountTest, SoldOutPromotionsVanishOnce) {
    const auto& promotions = tables().SalesShop;
    const auto find = [&](bool vanishes) {
        return &*std::ranges::find_if(promotions,
                                      [=](const GoodsRow& row) { return row.vanishes() == vanishes; });
    };
    const GoodsRow &limited = *find(true), &other = *find(false);
    const auto hidden = countEvents(MSG_SHOP_HIDE + limited.ID), kept = countEvents(MSG_SHOP_HIDE + other.ID);
    const auto stock = [&](int count) {
        return Json{
            {"update_shop",
             {{{"id", limited.ID}, {"remain_count", count}}, {{"id", other.ID}, {"remain_count", count}}}}};
    };
    ShopData& shop = account().shop;
    EXPECT_FALSE(shop.soldout(limited));
    EXPECT_FALSE(shop.isCanBuy(limited.ID));
    for (const int count : {1, 0, 0}) account().apply(stock(count));
    EXPECT_TRUE(shop.setHide(limited));
    EXPECT_TRUE(shop.soldout(other));
    EXPECT_FALSE(shop.setHide(other));
    EXPECT_EQ(*hidden, 1);
    EXPECT_EQ(*kept, 0);
}

TEST_F(AccountTest, StarterPacksComeOneAfterTheOther) {
    const auto stock = [](int first, int second, int last) {
        account().apply({{"shop",
                          {{{"id", "NewUserPackage"}, {"remain_count", first}},
                           {{"id", "HeroPackage"}, {"remain_count", second}},
                           {{"id", "EnjoyPackage"}, {"remain_count", last}}}}});
        return account().shop.buyPlayerGoods();
    };
    EXPECT_EQ(stock(0, 1, 1), std::pair(2, std::string("HeroPackage")));
    EXPECT_FALSE(account().shop.finishBuyPacks());
    EXPECT_EQ(stock(0, 0, 0), std::pair(0, std::string()));
    EXPECT_TRUE(account().shop.finishBuyPacks());
}

TEST_F(AccountTest, BattlesAreReportedAsTheyWent) {
    GameData& game = account().game;
    const MonsterRow &plain = tables().MonsterCsv.at("M00101"), &boss = tables().MonsterCsv.at("M00113");
    game.init(7, 1234);
    game.addKillMonster("", plain); // a tool, before any tower stands
    game.tower("T0101").build_count += 2;
    game.addKillMonster("T0101", plain);
    game.addKillMonster("T0101", plain);
    game.addKillMonster("T0101", boss);
    game.addKillMonster("", plain);
    for (const char* tool : {"DJ003", "DJ202", "DJ003"}) game.addUseProp(tool);
    game.success = BattleEnd::Lost;

    const Json report = game.report(), &data = report.at("data"), &towers = data.at("data_statistics");
    EXPECT_EQ(report.at("success"), -1);
    EXPECT_EQ(data.at("use_props").dump(), R"([{"id":"DJ003","num":2},{"id":"DJ202","num":1}])");
    EXPECT_EQ(towers.at(0).at("tower_id"), "ZD");
    EXPECT_EQ(towers.at(0).at("normal_monster").dump(), R"([{"id":"M00101","num":2}])");
    EXPECT_EQ(towers.at(1).at("normal_monster").dump(), R"([{"id":"M00101","num":2}])");
    EXPECT_EQ(towers.at(1).at("boss_monster").dump(), R"([{"id":"M00113","num":1}])");
    EXPECT_EQ(towers.at(1).at("elite_monster").dump(), "[]");
    EXPECT_FALSE(data.contains("addition"));
    game.init(8, 1);
    EXPECT_TRUE(game.data_statistics.empty());
}

TEST_F(AccountTest, TheLegionFollowsItsReplies) {
    const auto lord = [](const char* id, const char* number, int level, int position) {
        return Json{{"lord_id", id},
                    {"lord_no", number},
                    {"lord_lvl", 9},
                    {"corps_level", text(level)},
                    {"pos", position}};
    };
    giveTowers({hero("a", "T0101", 5), hero("b", "T0201", 8)});
    account().apply(player({{"gold", 1'000'000}}));
    account().apply(
        {{"competitive",
          {{"corps",
            {{{"id", "a"}, {"no", "T0101"}, {"lvl", 5}}, {{"id", "b"}, {"no", "T0201"}, {"lvl", 3}}}}}}});
    PlayerData& data = account().player;
    EXPECT_EQ(data.getPvpLvlIndex(), "b") << "the first one has reached its tower";

    const Json all{lord("a", "T0101", 5, 2), lord("c", "T9901", 5, 0), lord("b", "T0201", 8, 1)};
    account().apply({{"self_pvp_user_data", {{"rank", "12"}, {"formation", all}}},
                     {"self_pvp_mgr_user_data", all},
                     {"daily_pvp_rank", 12},
                     {"ranklist_pvp_user_data_list", {{{"rank", "1"}, {"dis_name", "Bob"}}}},
                     {"merit_point", 30}});
    EXPECT_EQ(data.getPvpLvlIndex(), "");
    EXPECT_EQ(data.mPvpTop3Data.at(1).dis_name, "Bob");
    EXPECT_EQ(data.mPvpPlayerData.merit_point, 30);
    ASSERT_EQ(data.getMainLordTeam().at(0)->lord_id, "b") << "no table knows c";
    account().apply({{"upgrade_corps", {{"b", 9}, {"unknown", 3}}}});
    EXPECT_EQ(data.getMainLordTeam()[0]->corps_level, 9);
    EXPECT_EQ(data.getMainLordTeam()[0]->getCorpsIcon(), "icn_corps_02.png");

    for (const auto& [told, level] : {std::pair(-1, 1), {1'000'000, highestLevel()}}) {
        account().apply({{"upgrade_corps", {{"b", told}}}});
        EXPECT_EQ(data.getMainLordTeam()[0]->corps_level, level) << "no table knows " << told;
    }

    // The chart reads the attack of a magician by the scale of magic.
    const int step = tables().RadarChart.at(1).MAttack;
    EXPECT_EQ(data.getMainLordTeam()[0]->getRadar(5, 4 * step), 4);
}

TEST_F(AccountTest, MailsAreFetchedOnceForAllWhoWait) {
    server().GameUrl = "http://game:1";
    server().Session = "s";
    MailData& mail = account().mail;
    const auto news = countEvents(MSG_MAIL);
    std::string calls;
    const auto fetch = [&](const Json& reply) {
        mail.sync({nobody, [&] { calls += 'x'; }});
        mail.sync({nobody, [&] { calls += 'a'; }});
        mail.sync();
        ASSERT_EQ(sent.size(), 1u);
        sent[0].reply(reply.is_null() ? refusal("HintInvalidParam") : gameReply(reply.dump()));
        sent.clear();
    };
    const auto letter = [](int id) {
        return Json{{"mail_id", id}, {"title", "t"}, {"content", "c"}, {"mail_time", 5}, {"attach_type", 4}};
    };
    fetch({{"friend_mail", Json::array()},
           {"system_mail", {letter(1), letter(2)}},
           {"notice_mail", {letter(3)}}});
    mail.setMailRead("2");
    EXPECT_EQ(mail.newMailNumber(), 2);
    fetch({{"system_mail", {letter(2), letter(4)}}});
    EXPECT_EQ(mail.newMailNumber(), 1);
    fetch({{"system_mail", {letter(4)}}});
    fetch({{"system_mail", {letter(2)}}});
    EXPECT_EQ(mail.newMailNumber(), 1) << "the mark went with its mail";
    fetch(nullptr);
    EXPECT_EQ(mail.newMailNumber(), 0);
    EXPECT_EQ(calls, "aaaaa");
    EXPECT_EQ(*news, 6);
}

TEST_F(AccountTest, ANewLevelIsCelebratedUntilATouchOrALittleLater) {
    addArt();
    for (const bool touched : {true, false}) {
        account().player.mLevelCompose = account().player.mLevel - 1;
        celebrateLevel();
        celebrateLevel();
        EXPECT_EQ(scene().children().size(), 1u);
        touched ? tap({5, 5}) : seconds(6);
        EXPECT_TRUE(scene().children().empty());
    }
}
