#pragma once
#include "base/Record.h"
#include "tables/Rules.h"

#include <set>

struct MissionRecord {
    int progress = 0;
    TaskKind type = TaskKind::Daily;
    RewardState status = RewardState::InProgress;
};

struct AchievementRecord {
    int progress = 0, condition = 0;
    int stat = 0; ///< the progress that is shown
    RewardState status = RewardState::InProgress;
};

/// How far the player has come with tasks, achievements and logins, and what can be claimed for it.
struct Rewards {
    std::map<int, MissionRecord> mMission; ///< the tasks on offer
    /// By group and level, from 1. One that the server has not named is in progress.
    std::map<int, std::map<int, AchievementRecord>> mAchievement;
    int activity_value = 0;               ///< activity points of the day
    std::map<int, RewardState> mActivity; ///< the chests, by the points that they need
    int mLoginTimes = 0;                  ///< days with a login, as far as there are rewards for them
    std::set<int> mRewardList;            ///< days whose reward can be claimed
    int mSingleDraws = 0;                 ///< of the treasure hunt; before the first one it is free

    // --- How many can be claimed, for the badges -------------------------------------------------------

    int getAchievementItemNumber() const; ///< groups
    int getActivityItemNumber() const;
    int getTrophyItemNumber() const; ///< daily tasks
    int getSignInItemNumber() const { return int(mRewardList.size()); }
    int getRewardNumber() const;

    // --- Sections of replies ---------------------------------------------------------------------------

    void updateMission(const Json& section);
    void updateAchievement(const Json& groups);
    void initLoginReward(const Json& section);
    void initLottery(const Json& record);
};
