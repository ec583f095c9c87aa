#pragma once
#include "engine/Node.h"
#include "src/battle/Points.h"
#include "tables/Species.h"

class Battle;

/// Treasures on the field. The boxes of the level fall when it is won, and a thief leaves something where it
/// dies. All of them fly to the counter of the heads-up display, at once when they are tapped.
class NormalDrop {
public:
    explicit NormalDrop(Battle& battle);

    void addDrop(Loot loot, MapPoint place);
    /// Lets the boxes of the level fall, and calls back when the last treasure has reached the counter.
    void dropBox(MapPoint place, std::function<void()> done);
    /// Endless runs only count their chests: the server gives what is in them at the end.
    void showChest(MapPoint place);
    /// Treasures that have reached the counter, and chests.
    int collected() const { return mCollected; }
    /// The counter, where treasures fly to.
    Weak<Node> mCounter;

    /// Collects the treasures at this point of the map; false if none lies anywhere.
    bool collect(MapPoint touched);

private:
    void drop(Loot loot, MapPoint place);
    void getDrop(Node& treasure);

    Battle& mBattle;
    int mOwed; ///< boxes that are still to fall, and treasures that have not reached the counter
    int mCollected = 0;
    std::function<void()> mDone;
    std::vector<Ref<Node>> mTreasures; ///< those that lie on the field
};
