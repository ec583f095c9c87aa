#include "base/Log.h"
#include "base/Text.h"
#include "tools/defender/Trial.h"

#include <iostream>

namespace {
constexpr int SEEDS = 5;

std::string describe(Trials& trials, int level, double share) {
    int wins = 0, scored = 0, score = INT_MAX; // the least of a victory
    double lives = 0, stars = 0, seconds = 0, clock = 0;
    for (int seed = 1; seed <= SEEDS; ++seed) {
        const Trial trial = trials.play(level, seed, share);
        wins += trial.won;
        scored += trial.stars[1];
        if (trial.won) score = std::min(score, trial.score);
        lives += trial.lives;
        stars += double(std::ranges::count(trial.stars, true));
        seconds += trial.seconds;
        clock += trial.clock;
    }
    char line[200];
    snprintf(line, sizeof line, "%d/%d wins  %5.1f lives  %3.1f stars  %4.0f s  %4.0f left  %6d points", wins,
             SEEDS, lives / SEEDS, stars / SEEDS, seconds / SEEDS, clock / SEEDS, wins ? score : 0);
    const bool isFair = share < 1 || (wins > SEEDS / 2 && scored > wins / 2);
    return isFair ? line : text(line, " !");
}
}

/// try-levels [FROM TO]: a defender of simple rules plays these normal and hard levels, else all, with a team
/// of the recommended power, and with one that has four fifths of it. Prints the mean of several battles for
/// each. Fails when a level throws or never ends, or
/// when a team of that power hardly ever wins, or hardly ever with the score that the level asks for.
int main(int count, char** words) {
    if (count != 1 && count != 3) return fputs("usage: try-levels [FROM TO]\n", stderr), 2;
    redirectLog([](std::string_view) {});
    const std::vector<int> levels =
        count > 1 ? levelsBetween(atoi(words[1]), atoi(words[2])) : levelsBetween(1, 3000);
    bool isSound = true;
    const auto both = [](Trials& trials, int level) {
        return describe(trials, level, 1) + "   |   " + describe(trials, level, 0.8);
    };
    for (const auto& [level, line] : tryAll(levels, both)) {
        std::cout << std::setw(5) << level << "  " << line << '\n';
        isSound &= line.find('!') == line.npos;
    }
    return isSound ? 0 : 1;
}
