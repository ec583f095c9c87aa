#pragma once
#include "src/battle/obstacles/Block.h"

class Tower;

/// A lever. A tap sends the tower at one end of its rail to the other end, and the next one back. The tower
/// goes on fighting on its way.
class MoveBlock : public ArmatureBlock {
public:
    MoveBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, int rail);

    bool isMoving() const { return bool(mTower); }

private:
    void pull();
    void ride(double seconds);
    void moveTo(float way);
    void arrive();
    /// The tower has been thrown or eaten: its cart goes back to where it began.
    void breakOff();
    void stop();
    void playRail();
    /// A cell of the rail, counted from where the ride begins.
    Grid& cell(size_t number) const;
    size_t last() const;

    const int mRail; ///< 0: none
    bool mBack = false;
    Ref<Tower> mTower; ///< the tower that rides on it
    Ref<Node> mCart;
    float mWay = 0;        ///< points that it has come
    double mBurst = 0;     ///< points until it stops for a moment
    bool mLongNext = true; ///< long and short bursts take turns
    int mSound = 0;
};
