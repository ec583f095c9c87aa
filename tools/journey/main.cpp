#include "base/Digest.h"
#include "base/Log.h"
#include "src/account/Account.h"
#include "src/tables/Tables.h"
#include "tools/journey/Chores.h"

#include <iostream>

namespace {
constexpr int LAST_LEVEL = 90;
constexpr double DAY = 86400, PATIENCE = 10 * DAY;

/// The player looks in at noon and in the evening, when there is stamina to be had.
double nextVisit(double now) {
    Calendar date = toCalendar(now);
    date.minute = 30, date.second = 0;
    for (const int hour : {12, 18, 36}) {
        date.hour = hour;
        if (const double visit = fromCalendar(date); visit > now) return visit;
    }
    return now + DAY;
}

void showRow(int level, int tries, const Session::Result& result, double days) {
    const PlayerData& player = account().player;
    std::cout << std::setw(5) << level << std::setw(7) << tries << std::setw(7) << result.lives
              << std::setw(7) << result.stars << std::setw(8) << int(player.battlePower()) << std::setw(8)
              << tables().TollgateScv.at(level).ExpectationsCombat << std::setw(9) << player.mGold
              << std::setw(7) << player.mGem << std::setw(7) << player.mLevel << std::setw(7) << std::fixed
              << std::setprecision(1) << days << std::endl;
}

void prepare(Session& session) {
    claimRewards(session);
    goShopping(session);
    growTeam(session);
}

/// Tries a level until it is won. After a defeat the team grows by old levels first.
void win(Session& session, int level, double start) {
    const double begin = session.now();
    for (int tries = 1;; ++tries) {
        prepare(session);
        while (!canPlay(level)) {
            if (session.now() - begin > PATIENCE)
                throw std::runtime_error(text("nobody gets past level ", level, "\n", describeTeam()));
            session.comeBack(nextVisit(session.now()));
            prepare(session);
        }
        const Session::Result result = session.play(level);
        if (result.won) return showRow(level, tries, result, (session.now() - start) / DAY);
        for (int i = 0; i < tries && playOldLevel(session); ++i) {}
    }
}
}

/// journey [LEVELS [SEED]]: plays a new account from the first start on, day after day, and tells how each
/// level went. Fails when the way ends before the last one.
int main(int count, char** words) {
    const int levels = count > 1 ? std::atoi(words[1]) : LAST_LEVEL;
    const uint64_t seed = count > 2 ? std::strtoull(words[2], nullptr, 10) : 1;
    if (levels < 1 || levels > LAST_LEVEL) return std::cerr << "journey [LEVELS [SEED]]\n", 1;
    const auto folder = std::filesystem::temp_directory_path() / text("krovant-journey-", randomToken());
    std::filesystem::create_directories(folder);
    redirectLog([](std::string_view) {});
    int status = 0;
    try {
        Session session(folder, seed);
        const double start = session.now();
        std::cout << "level  tries  lives  stars   power  wanted     gold   gems player   days\n";
        for (int level = 1; level <= levels; ++level) win(session, level, start);
    } catch (const std::exception& problem) {
        std::cerr << "journey: " << problem.what() << '\n';
        status = 1;
    }
    std::filesystem::remove_all(folder);
    return status;
}
