#pragma once
#include "base/Std.h"

/// What came of one battle.
struct Trial {
    bool won = false;
    std::array<bool, 3> stars{};
    int lives = 0, score = 0;
    double seconds = 0;
    int clock = 0; ///< seconds left on it
};

/// A program without a window in which the plain defender plays levels.
class Trials {
public:
    Trials();
    ~Trials();

    /// With a team of this share of the power that players have there; each seed has that of another player.
    /// Throws when something breaks, or the battle never ends.
    Trial play(int level, int seed, double share = 1);

private:
    struct Program;
    std::unique_ptr<Program> mProgram;
};

/// Lets each core work on some of these levels, and returns what it says of each. The engine is one to a
/// process, so each core gets a process of its own. Who throws is told of with "! " before the reason.
std::map<int, std::string> tryAll(const std::vector<int>& levels,
                                  const std::function<std::string(Trials& trials, int level)>& work);

/// The normal and hard levels between these two.
std::vector<int> levelsBetween(int from, int to);
