#pragma once
#include "src/battle/Battle.h"

#include <deque>

/// Awards for special runs of kills: many by skills, many within a few seconds, many in one fever. Each
/// brings points and shows a banner; banners wait for each other.
class SerialKillBonus {
public:
    explicit SerialKillBonus(Battle& battle);

    enum Unit { Monster = 1, Obstacle = 2 };
    void kill(Unit unit, AttackKind kind);
    /// A fever is over.
    void feverTimeEnd();
    /// The goal was hurt: all begins anew.
    void reset();

private:
    struct Counter {
        const KilltypeRow& csv;
        int value = 0;
        std::vector<int> seconds; ///< kills in each of the last ones, where only these count
    };
    void passSecond();
    void settle(Counter& counter);
    struct Award {
        const KilltypeRow* csv;
        int count, score;
    };
    void showNext();

    Battle& mBattle;
    std::vector<Counter> mCounters;
    size_t mSecond = 0;
    std::deque<Award> mWaiting;
};
