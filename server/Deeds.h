#pragma once
#include "server/Account.h"

/// What a request did that tasks and achievements count.
struct Deeds {
    std::array<int64_t, 3> kills{};               ///< normal monsters, elites, bosses
    FlatMap<int, int64_t> monsters;               ///< by number: 113 is M00113
    FlatMap<int, int64_t> killsBy, built, skills; ///< by type of tower, 0 is the sum
    int64_t trapKills = 0, obstacles = 0, streak = 0, score = 0, endlessScore = 0, gold = 0, toolsUsed = 0;

    int level = 0;                    ///< whose record the game waits for; 0 is none
    const TollgateRow* won = nullptr; ///< the level
    int lifeLeft = 0;
    int stars = 0;    ///< of this victory
    int newStars = 0; ///< earned for the first time on the map: perhaps the level's first, or all of them
    bool firstStar = false, allStars = false;
    int endlessPercent = 0; ///< place in the endless ranking; 0 is none

    int sweeps = 0, levelsBought = 0, advances = 0, singleDraws = 0, tenDraws = 0;
    int64_t toolsBought = 0, staminaBought = 0, moneySpent = 0;
};

/// Counts them for the tasks of this day, and for all achievements.
void count(Account& account, const Deeds& deeds, int64_t day);

/// Tasks with dates exist between them only.
bool isOn(const TaskRow& task, int64_t day);
RewardState statusOf(const Account& account, const TaskRow& task);
/// Activity tasks pay in points, which open chests.
int activityPoints(const Account& account);
RewardState chestStatus(const Account& account, int points);
/// The levels of a group are claimed in order.
RewardState statusOf(const Account& account, const AchievementRow& achievement);
