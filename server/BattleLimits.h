#pragma once
#include "server/Account.h"

/// Stands in the log where a report was too much.
inline constexpr std::string_view TOO_MUCH = "more than possible";

/// The most that can happen in a battle. The server sees none, but it knows the level, when it was entered
/// and who fights, and reads the same tables as the game.
///
/// What a report claims beyond that does not count, and that is all: a victory, its stars and its prizes
/// stay, so nobody loses an honest one, however odd his report may look. All limits are generous: they hold
/// for the quickest fingers, and for clocks that run at half speed.
class BattleLimits {
public:
    BattleLimits(const Account& account, const OpenBattle& battle, int64_t now);

    /// How many of so many kills count. They are gone for the next question.
    int64_t takeKills(const std::string& monster, int64_t count);
    int64_t takeObstacles(int64_t count) { return take(mObstacles, count); }
    int64_t takeBuilt(int64_t count) { return take(mBuilt, count); }
    int64_t takeSkills(int64_t count) { return take(mSkills, count); }
    int64_t takeStreak(int64_t count) { return take(mStreak, count); }
    int64_t takeScore(int64_t points) { return take(mScore, points); }

    int64_t refused = 0; ///< the sum of what did not count

private:
    int64_t take(int64_t& left, int64_t count);
    void addWaves(int level, double seconds);
    void addEndless(double seconds);
    /// Adds monsters that come, with all that they may bring.
    void add(const MonsterRow& monster, int64_t count, double seconds);
    void addAlone(const MonsterRow& monster, int64_t count);

    std::map<std::string, int64_t> mBosses; ///< those that the level sends,
    int64_t mRaised = 0;                    ///< and others that come of them
    std::array<int64_t, 3> mKills{};        ///< normal monsters, elites, bosses
    int64_t mObstacles, mBuilt, mSkills, mStreak, mScore = 0;
    double mMight; ///< of the strongest hero
};
