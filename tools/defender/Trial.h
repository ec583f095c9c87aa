#pragma once
#include "base/Std.h"

/// What came of one battle.
struct Trial {
    bool won = false;
    int lives = 0, stars = 0, score = 0, gold = 0;
    double seconds = 0;
    /// Share of the lives that were left; against the clock, of the time if that was less. 0 for a defeat.
    double ease = 0;
};

/// A program without a window in which the plain defender plays levels, with a team of the recommended power:
/// the first heroes that a player gets, who have grown alike.
class Trials {
public:
    Trials();
    ~Trials();

    /// Throws when something breaks, or the battle never ends.
    Trial play(int level, int seed);
    /// The same on an average of some battles, after the hit points of the level's waves have been
    /// multiplied.
    double ease(int level, double monsters, double bosses);

private:
    void multiplyRates(int level, double monsters, double bosses);

    struct Program;
    std::unique_ptr<Program> mProgram;
};

/// Whether a boss leads these monsters.
bool isBossRow(const struct WaveRow& row);

/// Lets each core work on some of these levels, and returns what it says of each. The engine is one to a
/// process, so each core gets a process of its own. Who throws is told of with "! " before the reason.
std::map<int, std::string> tryAll(const std::vector<int>& levels,
                                  const std::function<std::string(Trials& trials, int level)>& work);

/// The normal and hard levels between these two.
std::vector<int> levelsBetween(int from, int to);
