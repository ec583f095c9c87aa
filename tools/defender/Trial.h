#pragma once
#include "base/Std.h"

/// What came of one battle.
struct Trial {
    bool won = false;
    int lives = 0, stars = 0, score = 0, gold = 0;
    double seconds = 0;
    int clock = 0; ///< seconds left on it
    /// How near the monsters of each row of the waves came: the longest part of the way that one walked; for
    /// one that got through, 1 and the part of its life that it had left. Below 0 for those who never came.
    std::vector<double> danger;
};

/// A program without a window in which the plain defender plays levels, with the first heroes that a player
/// gets, who have grown alike.
class Trials {
public:
    Trials();
    ~Trials();

    /// With a team of this share of the recommended power; another one for odd and for even seeds. Throws
    /// when something breaks, or the battle never ends.
    Trial play(int level, int seed, double share = 1);
    /// The same, but a lost battle goes on for a while, so that all waves are seen. Its lives are below 0.
    Trial study(int level, int seed, double share);

private:
    Trial play(int level, int seed, double share, int moreLives);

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
