#pragma once
#include "src/account/Backpack.h"
#include "src/account/Legion.h"
#include "src/account/Rewards.h"
#include "src/account/Roster.h"

/// What the server last said of the player: level, currencies and stamina, and all that is owned. Screens may
/// run ahead of it with what they have asked for; the next reply sets everything right.
struct PlayerData : Roster, Backpack, Rewards, Legion {
    int64_t mGold = 0, mGem = 0; ///< gold and diamonds
    std::string playerName;
    int playerIcon = 1; ///< number of the portrait

    int mLevel = 1, mExp = 0; ///< experience within the level
    double mExpPercent = 0;
    /// The level that was last celebrated. A higher mLevel is a reason to celebrate.
    int mLevelCompose = 0;

    // --- Stamina ---------------------------------------------------------------------------------------

    /// One point comes back every 300 seconds below 100; purchases may go above.
    int mStrength = 0;
    std::string mLifeCountDownStr; ///< until the next point: "4:59"
    int strengthBuyTimes = 1;      ///< ordinal of the next purchase today
    /// Lets the stamina come back that is due. Screens that show it call this every second.
    void updateStrength();

    bool mDailyEnergyFlag = false;    ///< whether the daily gift of stamina can be claimed
    int64_t mSyncTimeDailyEnergy = 0; ///< when that changes

    // --- What the player can do ------------------------------------------------------------------------

    /// Whether there are pieces enough for a character that the player does not have.
    bool canComposeTower() const;
    /// The id of a lord whose army can rise a level now; empty when there is none.
    std::string getPvpLvlIndex() const;

    void initPlayer(const Json& record);

private:
    int leftTime = 0;      ///< seconds to the next point of stamina,
    int64_t mSyncTime = 0; ///< as of this time
};
