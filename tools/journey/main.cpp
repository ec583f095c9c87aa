#include "base/Log.h"
#include "base/ProgramFolder.h"
#include "base/Require.h"
#include "base/TemporaryFolder.h"
#include "server/BattleLimits.h"
#include "src/account/PlayerAccount.h"
#include "tables/Tables.h"
#include "tools/defender/Teams.h"
#include "tools/journey/Chores.h"
#include "tools/journey/Team.h"

#include <atomic>
#include <fstream>
#include <iostream>

namespace {
constexpr double HOUR = 3600, DAY = 24 * HOUR, PATIENCE = 10 * DAY;

/// The player looks in three times a day, when there is stamina to be had.
double nextVisit(double now) {
    Calendar date = toCalendar(now);
    date.minute = 30, date.second = 0;
    for (const int hour : {12, 18, 21, 36}) {
        date.hour = hour;
        if (const double visit = fromCalendar(date); visit > now) return visit;
    }
    return now + DAY;
}

void showRow(int level, int tries, int old, const Session::Result& result, double hours, double days) {
    const PlayerData& player = account().player;
    std::cout << std::setw(5) << level << std::setw(7) << tries << std::setw(5) << old << std::setw(7)
              << result.lives << std::setw(7) << result.clock << std::setw(7) << result.stars << std::setw(8)
              << int(player.battlePower()) << std::setw(8)
              << tables().TollgateScv.at(level).ExpectationsCombat << std::setw(9) << player.mGold
              << std::setw(7) << player.mGem << std::setw(7) << player.mLevel << std::setw(7)
              << player.towers.size() << std::setw(7) << std::fixed << std::setprecision(1) << hours
              << std::setw(7) << days << std::endl;
}

/// All that a visit begins with, and that a battle may have changed.
void prepare(Session& session, int defeats) {
    claimRewards(session);
    growTeam(session, defeats);
    goShopping(session);
    leadLegion(session);
    playEvents(session);
    goShopping(session); // with what the victories paid
    growTeam(session, defeats);
}

/// Whether there is stamina for so many tries; diamonds buy some as long as it is cheap.
bool affords(Session& session, int level, int tries) {
    constexpr int CHEAP = 2; ///< purchases a day
    return canPlay(level, tries)
           || (account().player.strengthBuyTimes <= CHEAP
               && session.ask(&Endpoints::fastPurchase, Endpoints::Stamina) && canPlay(level, tries));
}

std::ofstream teams; ///< for those who try levels

double courage = 1; ///< the share of the recommended power at which the player goes on

/// How much of the power that the player waits for the team has.
double readiness(int level) {
    return account().player.battlePower() / tables().TollgateScv.at(level).ExpectationsCombat / courage;
}

/// Whether this visit has been long enough.
bool isTired(const Session& session) { return session.playedNow() > 40 * 60; }

/// Plays old levels until the team is as strong as the next one recommends, and one for each defeat. Stamina
/// for a try is kept. Returns how many it were.
int train(Session& session, int level, int defeats) {
    for (int i = 0;; ++i) {
        if (i >= defeats && readiness(level) >= 1) return i;
        if (isTired(session) || !affords(session, level, 2) || !playOldLevel(session)) return i;
        growTeam(session, defeats);
    }
}

/// Tries a level until it is won. After each defeat the team trains more.
void win(Session& session, int level, double start) {
    constexpr double ENOUGH = 0.9; ///< of the recommended power, when days would pass until there is all
    const double begin = session.now();
    int old = 0;
    for (int defeats = 0;; ++defeats) {
        if (isTired(session)) session.comeBack(nextVisit(session.now()));
        prepare(session, defeats);
        old += train(session, level, defeats);
        while (readiness(level) < ENOUGH || !affords(session, level, 1)) {
            if (session.now() - begin > PATIENCE)
                throw std::runtime_error(text("nobody gets past level ", level, "\n", describeTeam()));
            session.comeBack(nextVisit(session.now()));
            prepare(session, defeats);
            old += train(session, level, defeats);
        }
        if (!defeats && isKept(level)) teams << writeTeam(level) << std::endl;
        const Session::Result result = session.play(level);
        if (result.won)
            return showRow(level, defeats + 1, old, result, session.played() / HOUR,
                           (session.now() - start) / DAY);
    }
}
}

/// journey [LEVELS [SEED [SHARE]]]: plays a new account from the first start on, day after day, and tells how
/// each level went. The player tries a level once the team has this share of the power that it recommends.
/// Fails when the way ends before the last one.
int main(int count, char** words) {
    const int levels = count > 1 ? std::atoi(words[1]) : INT_MAX;
    const uint64_t seed = count > 2 ? std::strtoull(words[2], nullptr, 10) : 1;
    if (count > 3) courage = std::atof(words[3]);
    if (levels < 1 || courage <= 0) return fputs("usage: journey [LEVELS [SEED [SHARE]]]\n", stderr), 2;
    const auto records = programFolder() / "teams";
    std::filesystem::create_directories(records);
    teams.open(records / text(seed, '-', courage, ".txt"));
    const TemporaryFolder folder;
    std::atomic<int> refused = 0;
    redirectLog([&](std::string_view line) {
        if (line.find(TOO_MUCH) == line.npos) return;
        ++refused;
        std::cerr << line << '\n';
    });
    int status = 0;
    try {
        Session session(folder, seed);
        const double start = session.now();
        std::cout << "level  tries  old  lives  clock  stars   power  wanted     gold   gems player heroes"
                     "  hours   days\n";
        for (int level = 1; level <= levels && isPlayed(level); ++level) win(session, level, start);
        const Session::SlowStep& slowest = session.slowest();
        std::cout << "slowest step: " << slowest.milliseconds << " ms, level " << slowest.level << " after "
                  << slowest.seconds << " s\n"
                  << describeTeam() << "honest reports that the server cut: " << refused << '\n';
        require(refused == 0, "the server takes an honest player for a cheat");
    } catch (const std::exception& problem) {
        std::cerr << "journey: " << problem.what() << '\n';
        status = 1;
    }
    return status;
}
