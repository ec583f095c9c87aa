#pragma once
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "src/tables/LevelTables.h"

/// The map of the levels: a long road through the worlds, on which the player picks the next battle.
class WorldMap : public Node {
public:
    /// Leads there from any other scene, to the current level or to the one that the last battle has opened.
    static void show();

private:
    WorldMap();
    void build();
    void addHeader();
    void addLevel(int index);
    void addCage(Node& cage, const TollgateRow& level);
    /// Covers a world as long as it is closed.
    void addClouds(int world);
    void addTopClouds(Node& top);
    /// Puts the player's portrait on the current level.
    void placeAvatar();
    /// Adds the pictures of the ground that have come into view, and has those near it read.
    void loadGrounds();

    struct Level;
    Ref<ScrollView> mMap = make<ScrollView>(engine().window());
    Ref<Layout> mLayerWay; ///< the road, on which everything else stands
    std::vector<Ref<Level>> mLevels;
    Ref<Layout> mAvatar;
    std::array<bool, 12> mRead{}; ///< pictures of the ground that are read ahead
    int mStand = 0;               ///< number of the level that the avatar stands on
};
