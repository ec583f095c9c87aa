#pragma once
#include "src/battle/Battle.h"

/// Lets gifts fall for a kill streak, better ones the longer it is.
class SerialKillDropMgr {
public:
    explicit SerialKillDropMgr(Battle& battle) : mBattle(battle) { reset(); }

    void addKillMonster();
    /// The streak has broken.
    void reset();

private:
    void dropBonusItem(int quality);

    Battle& mBattle;
    int mStage = 1;
    int mNumber = 0; ///< kills until the next gift
};
