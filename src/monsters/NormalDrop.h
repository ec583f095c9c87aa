#pragma once
#include "engine/Node.h"
#include "src/battle/Points.h"

class Battle;

/// Treasures on the field. The boxes of the level fall when it is won, a thief leaves something where it
/// dies; all of them fly to the counter of the heads-up display, at once when they are tapped.
class NormalDrop {
public:
    explicit NormalDrop(Battle& battle);

    enum class Kind { Box, Coin, Gem };
    void addDrop(Kind kind, MapPoint place);
    /// Lets the boxes of the level fall and calls back when the last treasure has reached the counter.
    void dropBox(MapPoint place, std::function<void()> done);

    /// Collects the treasure under a touch, if there is one.
    bool collect(Point touched);

private:
    Battle& mBattle;
};
