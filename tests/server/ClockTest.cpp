#include "base/Json.h"
#include "server/Account.h"
#include "tables/Rules.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"
#include "tests/server/Fixture.h"

using testing::ElementsAre, testing::IsEmpty, testing::Not, testing::SizeIs;

namespace {
constexpr double HOUR = 3600, DAY = 24 * HOUR;

Json record(HttpPlayer& player) {
    return player("get_user_info", {{"info_type", {{"type", {"daily_energy"}}}}}).at("player");
}

void win(HttpPlayer& player, int level) {
    const Json entry = player("enter_tollgate", {{"tollgate_id", level}});
    ASSERT_TRUE(player("game_end", {{"ts", 1}, {"game_data", battleReport(level, entry, 0)}}).is_object());
}

/// A run of half an hour.
void playEndless(HttpPlayer& player, ManualClock& clock, int score) {
    const Json entry = player("get_endless_germ");
    clock.time += HOUR / 2;
    const Json report = battleReport(10001, entry, 0, {{"gain_score", score}});
    ASSERT_TRUE(player("endless_game_end", {{"ts", 1}, {"game_data", report}}).is_object());
}
}

TEST_F(ServerTest, StaminaComesBackWithTime) {
    HttpPlayer player = newPlayer();
    win(player, 1);
    win(player, 2);
    const double start = clock.time;
    const int low = record(player).at("strength"), point = STAMINA_SECONDS;
    EXPECT_LT(low + 3, FULL_STAMINA);
    struct Moment {
        double seconds;
        int gained, toNext;
    };
    for (const auto& [seconds, gained, toNext] : std::vector<Moment>{{0, 0, point},
                                                                     {point - 1, 0, 1},
                                                                     {point, 1, point},
                                                                     {3 * point + 100, 3, point - 100},
                                                                     {0, 3, point},
                                                                     {30 * DAY, FULL_STAMINA - low, point}}) {
        clock.time = start + seconds;
        EXPECT_EQ(record(player).at("strength"), low + gained) << seconds;
        EXPECT_EQ(record(player).at("strength_cd"), toNext) << seconds;
    }
    win(player, 2); // a clock that was ahead is set right
    clock.time = start;
    EXPECT_EQ(record(player).at("strength_cd"), point);
    clock.time += point;
    EXPECT_EQ(record(player).at("strength"), low + 1);
}

/// The tries of a day come once, however long nobody played, and not again when the clock is set back.
TEST_F(ServerTest, DaysBeginOnce) {
    HttpPlayer player = newPlayer();
    win(player, 1);
    const double noon = clock.time, morning = noon + (12 + MORNING) * HOUR;
    const int tries = tables().TollgateScv.at(2).Restrictions;
    const auto triesLeft = [&] { return player.section("stage").at("base_tollgate").at(1).at("2").at(4); };
    const auto loginTimes = [&] { return player.login().at("login_reward").at("login_times"); };
    win(player, 2);
    win(player, 2); // the first victory takes no try
    clock.time = morning - 1;
    EXPECT_EQ(triesLeft(), tries - 1);
    EXPECT_EQ(loginTimes(), 1);
    clock.time = morning + 1;
    const Json news = player("get_tollgate_rank", {{"tollgate_id", 2}}).at("update_tollgate");
    EXPECT_EQ(news.at(1).at("remain_times"), tries) << "the game hears of it without a login";
    EXPECT_EQ(triesLeft(), tries);
    EXPECT_EQ(loginTimes(), 2);
    clock.time = noon + 30 * DAY;
    EXPECT_EQ(loginTimes(), 3);
    win(player, 2);
    clock.time = noon;
    EXPECT_EQ(triesLeft(), tries - 1);
    EXPECT_EQ(loginTimes(), 3);
    clock.time = noon + 30 * DAY;
    EXPECT_EQ(triesLeft(), tries - 1);
    EXPECT_EQ(loginTimes(), 3);
}

TEST_F(ServerTest, DailyStaminaIsGivenOnceInEachPeriod) {
    HttpPlayer player = newPlayer();
    const double midnight = clock.time - 12 * HOUR;
    struct Moment {
        double hour;
        Json told;
        int gifts;         ///< so far
        double nextChange; ///< hour
    };
    const auto& [first, second, third] = STAMINA_GIFTS;
    for (const auto& [hour, told, gifts, nextChange] :
         std::vector<Moment>{{first.first + 0.5, 30, 1, second.first},
                             {first.second - 0.1, 30, 1, second.first},
                             {first.second, "HintNoEnergy", 1, second.first},
                             {second.first + 1, 30, 2, third.first},
                             {first.first + 0.5, 30, 2, third.first},
                             {24, "HintNoEnergy", 2, 24 + first.first}}) {
        clock.time = midnight + hour * HOUR;
        const Json reply = player("get_daily_energy");
        EXPECT_EQ(reply.is_object() ? reply.at("energy") : reply, told) << hour;
        EXPECT_EQ(record(player).at("strength"), FULL_STAMINA + 30 * gifts) << hour;
        EXPECT_EQ(record(player).at("energy_status"), 0) << hour;
        EXPECT_EQ(record(player).at("energy_time"), std::lround((nextChange - hour) * HOUR)) << hour;
    }
}

/// From day 8 on the game shows the second week: what is left of the first comes by mail, and merit at once.
TEST_F(ServerTest, UnclaimedLoginRewardsAreMailed) {
    HttpPlayer player = newPlayer();
    EXPECT_TRUE(player("get_login_reward", {{"login_times", 1}}).is_object());
    const auto given = [](int day) { return tables().DailyRewardCsv.at(day).reward.count; };
    Json login;
    for (int day = 2; day <= 8; ++day) {
        clock.time += DAY;
        login = player.login();
    }
    EXPECT_EQ(login.at("login_reward"), Json({{"login_times", 8}, {"reward_list", {8}}}));
    const Json offers = player("get_corps_shop_item", {{"use_refresh_card", 0}}).at("corps_shop");
    const Json purchase =
        player("buy_corps_shop_item", {{"type_id", offers.at(5).at("type_id")}, {"count", 1}, {"gs", 0}});
    EXPECT_EQ(purchase.at("merit_point"), given(5) - int(offers.at(5).at("price")));
    EXPECT_EQ(purchase.at("corps_shop").at(5).at("count"), 0);
    clock.time += 9 * HOUR; // past 20:00
    const Json evening = player("get_corps_shop_item", {{"use_refresh_card", 0}}).at("corps_shop");
    EXPECT_GT(evening.at(5).at("count"), 0) << "there are new goods";

    const Json mails = player("get_mail").at("system_mail");
    ASSERT_THAT(mails, SizeIs(6)); // days 2 to 7
    EXPECT_EQ(mails.at(3).at("title"), text("登录奖励 +", given(5), " 功勋点"));
    const Json tools = player("get_mail_attach", {{"mail_id", mails.at(0).at("mail_id")}});
    EXPECT_EQ(tools.at("update_backpack").at("property").at(0).at("DJ012"), given(2));
    const Json rest = player("get_mass_attach_mail", {{"type", 2}});
    EXPECT_EQ(rest.at("player").at("gold"), 1000 + given(6));
    EXPECT_EQ(rest.at("update_tower").at(0).at("no"), "T1101");
    EXPECT_THAT(player("get_mail").at("system_mail"), SizeIs(0));
}

TEST_F(ServerTest, MailsMayExpireBeforeTheyAreOpened) {
    HttpPlayer player = newPlayer();
    for (int day = 2; day <= 8; ++day) {
        clock.time += DAY;
        player.login();
    }
    EXPECT_THAT(player("get_mail").at("system_mail"), SizeIs(7));
    clock.time += (MAIL_DAYS + 1) * DAY;
    EXPECT_EQ(player("get_mass_attach_mail", {{"type", 2}}).at("player").at("gold"), 1000);
}

/// A week of endless battles ends on Monday at 03:00. Its places are paid by mail, also to who comes back
/// later.
TEST_F(ServerTest, EndlessWeeksArePaidByMail) {
    HttpPlayer best = newPlayer("best"), weak = newPlayer("weak"), late = newPlayer("late");
    for (HttpPlayer* player : {&best, &weak, &late}) winLevels(*player, 5);
    playEndless(best, clock, 1'000'000);
    playEndless(weak, clock, 1);
    playEndless(late, clock, 900'000);
    const auto attachments = [](HttpPlayer& player) {
        std::vector<std::string> ids;
        const Json mails = player("get_mail").at("system_mail");
        for (const Json& mail : mails) ids.push_back(mail.at("attach_id"));
        return ids;
    };
    clock.time += 5 * DAY + 12.5 * HOUR; // Monday, 02:00
    EXPECT_THAT(attachments(best), ElementsAre());
    clock.time += 2 * HOUR;
    EXPECT_THAT(attachments(best), ElementsAre("T1201", "12B1S4T2", "Diamonds"));
    EXPECT_THAT(attachments(weak), ElementsAre("T1201_pi"));
    EXPECT_EQ(best("get_server_endless_rank").at("self").at("rank"), 0);
    clock.time += 6 * DAY;
    EXPECT_THAT(attachments(late), ElementsAre("T1201_pi", "12B1S4T2_pi", "Diamonds"));
    EXPECT_THAT(attachments(best), SizeIs(3));
    clock.time += (MAIL_DAYS - 6) * DAY;
    EXPECT_THAT(attachments(best), ElementsAre());
    for (int week = 0; week < 20; ++week) playEndless(best, clock, 1'000'000), clock.time += 7 * DAY;
    EXPECT_THAT(attachments(best), Not(IsEmpty())) << "mails that nobody opens give way to new ones";
}

/// The game reads the seconds to the next gift as an int.
TEST_F(ServerTest, GiftsCanBeClaimedByAClockFarAhead) {
    HttpPlayer player = newPlayer();
    clock.time += 80 * 365.25 * DAY;
    EXPECT_TRUE(player("get_daily_energy").is_object());
    clock.time -= 80 * 365.25 * DAY;
    EXPECT_EQ(record(player).at("energy_status"), 1) << "this one is still to come";
}

TEST(AccountFile, KnewOneMomentOfEachKindInOlderVersions) {
    const auto account = read<Account>(Json::parse(R"({"turned":1700000000,"staminaClaim":0})"));
    EXPECT_EQ(account.turned.upTo(1'700'000'001), 1'700'000'000);
    EXPECT_FALSE(account.turned.upTo(1'600'000'000));
}

/// A clock may be far ahead or behind for a moment, in which everybody looks in. Afterwards all is as it was,
/// and the next day begins as ever.
TEST_F(ServerTest, AWrongClockTakesNothing) {
    clock.time += (STAMINA_GIFTS[0].first - 12) * HOUR;
    HttpPlayer player = newPlayer(), other = newPlayer("other");
    const auto loginTimes = [&] { return player.login().at("login_reward").at("login_times").get<int>(); };
    for (int day = 0; day < 7; ++day) clock.time += DAY, player.login(); // brings mails
    for (HttpPlayer* each : {&player, &other}) winLevels(*each, 5);
    playEndless(player, clock, 100'000);
    const auto state = [&] {
        return Json{player.section("stage"), player("get_server_endless_rank").at("self"),
                    player("get_mail").at("system_mail")};
    };
    const Json before = state();
    const int days = loginTimes();
    for (const double wrong : {365 * DAY, -365 * DAY}) {
        clock.time += wrong;
        player.login();
        player("get_mail");
        EXPECT_TRUE(player("get_daily_energy").is_object());
        playEndless(other, clock, 10);
        clock.time -= wrong;
        EXPECT_EQ(state().at(1), before.at(1)) << wrong;
        EXPECT_EQ(state().at(2), before.at(2)) << wrong;
    }
    EXPECT_EQ(record(player).at("energy_status"), 1);
    win(player, 2);
    clock.time += DAY;
    EXPECT_EQ(loginTimes(), days + 2) << "one by the clock that was ahead";
    EXPECT_EQ(player.section("stage").at("base_tollgate").at(1).at("2").at(4),
              tables().TollgateScv.at(2).Restrictions);
}

TEST_F(ServerTest, EventLevelsOpenByWeekday) {
    restart({{"startDiamonds", 1000}});
    HttpPlayer player = newPlayer();
    player("fast_purchase", {{"type", 1}, {"value", 0}}); // energy for the way there
    winLevels(player, OPENS_EVENTS - 1);
    const double noon = clock.time, toMorning = (12 + MORNING) * HOUR; // Tuesday
    for (const auto& [days, open, countDown] :
         {std::tuple(0, 1, 12 * HOUR), {1, 0, 12 * HOUR}, {4, 1, 12 * HOUR}, {5, 0, toMorning}}) {
        clock.time = noon + days * DAY;
        const Json levels = player("get_activity_tollgate").at("activity_tollgate");
        EXPECT_EQ(levels.at(0).at("is_open"), 1);
        EXPECT_EQ(levels.at(0).at("count_down"), toMorning);
        EXPECT_EQ(levels.at(1).at("is_open"), open) << days;
        EXPECT_EQ(player("enter_tollgate", {{"tollgate_id", levels.at(1).at("id")}}).is_object(), open)
            << days;
        EXPECT_EQ(levels.at(1).at("count_down"), countDown) << days;
    }
}
