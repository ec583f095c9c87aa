#include "server/Turns.h"

#include "base/Clock.h"
#include "server/Items.h"
#include "server/Realm.h"
#include "server/Sections.h"

#include <chrono>

namespace {
constexpr size_t KEPT_MAILS = MOST_MAILS + 20; ///< far more than come in their lifetime

int64_t dayOf(int year, int month, int day) {
    return std::chrono::sys_days(std::chrono::year(year) / month / day).time_since_epoch().count();
}

void renewTries(Realm&, Account& account) {
    for (auto& [id, level] : account.levels) level.tries = level.extraTries = 0;
}

void renewTasks(Realm&, Account& account) {
    std::erase_if(account.tasks, [](const auto& task) {
        const TaskRow* row = tables().TaskCsv.find(task.first);
        return !row || row->Start.empty();
    });
    account.chests.clear();
}

void renewStock(Realm&, Account& account) {
    std::erase_if(account.bought, [](const auto& goods) {
        const GoodsRow* row = tables().SalesShop.find(goods.first);
        return row && row->Refresh == 1;
    });
}

std::string message(const Realm& realm, const std::string& key) {
    return std::string(tables().LangOtherCsv.find(key, realm.settings.language).value_or(key));
}

/// Each day with the game opens the next reward. The game shows one week of them at a time, so what is
/// left of the first week comes by mail.
void openLoginReward(Realm& realm, Account& account) {
    if (account.loginTimes >= int(tables().DailyRewardCsv.size())) return;
    if (++account.loginTimes == LOGIN_WEEK + 1) {
        for (const int day : account.loginRewards)
            sendMails(realm, account, realm.now, realm.settings.loginMail, realm.settings.loginMail,
                      prizesOf(tables().DailyRewardCsv.at(day).reward));
        account.loginRewards.clear();
    }
    account.loginRewards.push_back(account.loginTimes);
}

/// All that begins anew in the morning, with the section that tells the game of it.
constexpr struct {
    unsigned section;
    void (*renew)(Realm&, Account&);
} EVERY_MORNING[]{
    {Section::Levels, renewTries},
    {Section::Tasks, renewTasks},
    {Section::Stock, renewStock},
    {Section::StaminaBought, [](Realm&, Account& account) { account.strengthBought = 0; }},
    {Section::LoginReward, openLoginReward},
    {Section::Legion, [](Realm&, Account& account) { account.challenges = 0; }},
    {0, [](Realm&, Account& account) { account.feedbacks = account.orders = 0; }}, // only counted here
};

/// Pays the place in the endless ranking of the week before. Mails of still older weeks would be gone by now.
void payWeek(Realm& realm, Account& account, int64_t week) {
    const EndlessRanking::Place place = realm.endlessRanking.place(week - 1, account.uin);
    if (!place.rank) return;
    const int64_t start = dayStart(week * 7 - 4 + realm.settings.weekDay, realm.settings.weekHour);
    for (const EndlessRankRow& band : tables().EndlessRank) {
        const int64_t mark = band.RankingType == 1 ? place.rank : place.percent();
        if (mark <= band.RankingTag2)
            return sendMails(realm, account, start, message(realm, "endless_rank"),
                             message(realm, "MailTemplate_" + band.MailTemplate), prizesOf(band));
    }
}
}

void turnClocks(Realm& realm, Account& account) {
    const int64_t now = realm.now;
    regainStamina(account, now);
    const std::optional<int64_t> last = account.turned.empty() ? 0 : account.turned.upTo(now);
    if (!last) return account.turned.add(now); // the clock was or is wrong: this day is not a new one
    const auto passed = [&](int hour) { return dayNumber(now, hour) > dayNumber(*last, hour); };
    const bool morning = passed(MORNING), midnight = passed(MIDNIGHT), evening = passed(EVENING);
    const int64_t week = weekNumber(realm, now);
    const bool newWeek = week > weekNumber(realm, *last);
    if (!morning && !midnight && !evening && !newWeek) return;

    if (morning)
        for (const auto& [section, renew] : EVERY_MORNING) {
            renew(realm, account);
            account.owed |= section;
        }
    if (midnight) {
        account.limitedBought.clear();
        account.owed |= Section::Tasks | Section::Stock; // some have dates
    }
    if (evening) {
        account.meritBought.clear();
        account.meritRefreshes = 0;
        account.owed |= Section::Legion; // a new rank is paid
    }
    if (newWeek) payWeek(realm, account, week);
    account.turned.add(now);
}

int64_t dayNumber(int64_t time, int hour) {
    const Calendar date = toCalendar(double(time));
    return dayOf(date.year, date.month, date.day) - (date.hour < hour);
}

bool isBetween(const std::string& first, const std::string& last, int64_t day) {
    const auto numberOf = [](std::string_view date) {
        std::array<int, 3> parts{};
        size_t part = 0;
        for (const char c : date)
            c == '/' ? void(++part) : void(parts.at(part) = parts.at(part) * 10 + c - '0');
        return dayOf(parts[0], parts[1], parts[2]);
    };
    return (first.empty() || numberOf(first) <= day) && (last.empty() || day <= numberOf(last));
}

int64_t dayStart(int64_t day, int hour) {
    // Every account asks for the same few, and mktime looks up the time zone's file each time.
    thread_local std::map<std::pair<int64_t, int>, int64_t> known;
    if (known.size() > 1000) known.clear();
    const auto [start, isNew] = known.try_emplace({day, hour});
    if (isNew) start->second = int64_t(fromCalendar({1970, 1, int(day) + 1, hour, 0, 0, 0}));
    return start->second;
}

int64_t weekNumber(const Realm& realm, int64_t time) {
    // Day 0 was a Thursday.
    return (dayNumber(time, realm.settings.weekHour) + 4 - realm.settings.weekDay) / 7;
}

void regainStamina(Account& account, int64_t now) {
    // The clock may have been ahead when the point began.
    if (!account.strengthTime || account.strengthTime > now) account.strengthTime = now;
    const int64_t passed = now - account.strengthTime;
    if (account.strength < FULL_STAMINA)
        account.strength = std::min<int64_t>(FULL_STAMINA, account.strength + passed / STAMINA_SECONDS);
    account.strengthTime = account.strength < FULL_STAMINA ? now - passed % STAMINA_SECONDS : 0;
}

int64_t secondsToStamina(const Account& account, int64_t now) {
    if (!account.strengthTime) return STAMINA_SECONDS;
    return account.strengthTime + STAMINA_SECONDS - now;
}

StaminaGift staminaGift(const Account& account, int64_t now) {
    int64_t running = 0;
    for (int64_t day = dayNumber(now, MIDNIGHT);; ++day)
        for (const auto& [from, to] : STAMINA_GIFTS) {
            const int64_t start = dayStart(day, from), end = dayStart(day, to);
            if (end <= now) continue;
            if (start <= now) running = end;
            if (account.staminaClaim.contains(end)) continue;
            return {start <= now, running, start <= now ? end : start};
        }
}

void sendMails(const Realm& realm, Account& account, int64_t time, const std::string& title,
               const std::string& content, const Prizes& prizes) {
    for (const Prize& prize : prizes) {
        if (kindOf(prize.id) == PrizeKind::Merit) {
            grant(account, prize);
            const std::string told = text(title, " +", prize.count, " ", message(realm, "MeritInfo"));
            account.mails.push_back({account.newID(), told, content, time, "", 0, "", 0});
            continue;
        }
        const int type = codeOf(prize.id, &PrizeCodes::mail);
        account.mails.push_back({account.newID(), title, content, time, "", type, prize.id, prize.count});
    }
    // New ones throw away the old, not the clock alone: it may be wrong.
    if (account.mails.size() > KEPT_MAILS)
        account.mails.erase(account.mails.begin(), account.mails.end() - KEPT_MAILS);
}
