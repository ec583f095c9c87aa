#pragma once
#include "engine/Sprite.h"
#include "src/battle/Battle.h"
#include "src/battle/extras/SerialKillDropMgr.h"

/// The kill streak: a counter that lives as long as kills keep coming. The longer it is, the more points each
/// kill brings, and from time to time a gift falls.
class SerialKill {
public:
    explicit SerialKill(Battle& battle);

    void killMonsterJudge();
    /// It breaks.
    void reset();

    int number() const { return mNumber; }
    /// Factor on the score of kills.
    double bonus() const { return row().Bonues; }

private:
    const SerialKillRow& row() const;
    void decay(double seconds);
    void showNumber();
    void askThief();

    Battle& mBattle;
    SerialKillDropMgr mDrops;
    int mNumber = 0, mStage = 1;
    Units mLeft = 0; ///< until it breaks
    ProgressTimer* mBar;
};
