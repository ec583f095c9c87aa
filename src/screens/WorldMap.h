#pragma once
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "src/common/MaskLayer.h"
#include "src/screens/ModeSelector.h"
#include "tables/LevelTables.h"

/// The map of the levels: a long road through the worlds, on which the player picks the next battle. After a
/// battle that has opened the next level it leads him there.
class WorldMap : public Node {
public:
    /// Leads there from any other scene. Unless there is something new to show, the level that is given
    /// opens.
    static void show(int levelId = 0);

private:
    struct Level : Layout {
        Label &NumberRed = member("NumberRed"), &NumberGray = member("NumberGray");
        Node &ButtonAble = member("ButtonAble"), &ButtonAblesx = member("ButtonAblesx");
        Node &ButtonCircle = member("ButtonCircle"), &ButtonCircleEffect = member("ButtonCircleEffect");
        Node &StarNode = member("StarNode"), &AvatarNode = member("AvatarNode");

        void showProgress(int id);
        /// Shines around the one that the avatar stands on.
        void setHalo(bool shines);
    };

    WorldMap();
    void build();
    void addHeader();
    void addModes();
    void addLevel(int index, int id);
    /// Puts the tower that a level gives away into its cage.
    void fillCage(const TollgateRow& level);
    /// Covers a world as long as it is closed.
    void addClouds(int world);
    void addTopClouds(Node& top);
    /// Adds the pictures of the ground that have come into view, and has those near it read.
    void loadGrounds();

    void openLevel(int id);
    /// Shows the levels of the mode, normal or hard, and how far the player is.
    void refresh();
    /// Brings a level into the middle of the view.
    void lookAt(int id, bool glides);
    /// Puts the player's portrait on the current level.
    void placeAvatar();
    Point placeOnLevel(int id) const;
    /// Refreshes behind a curtain of clouds, and before that may go to the other mode.
    void switchMode(bool toggle);

    // --- What has changed since the last visit ---------------------------------------------------------

    /// Shows that, or else the level that is given.
    void arrive(int levelId);
    void openCage(int levelId, std::function<void()> done);
    void introduceHardMode();
    void shareWorld(int world, std::function<void()> done);
    /// Leads the player to the level that waits for him. A touch takes him there at once.
    void travel();
    void disperseClouds();
    void walk();
    void openWaitingLevel();
    /// Darkens the map and keeps touches from it, until it is removed.
    Ref<MaskLayer> addMask();

    Ref<ScrollView> mMap = make<ScrollView>(engine().window());
    Ref<Layout> mLayerWay; ///< the road, on which everything else stands
    Ref<ModeSelector> mModes;
    int mCount = 0;                    ///< levels on the road
    std::map<int, Ref<Level>> mLevels; ///< by id; those of a mode once it was shown
    Ref<Layout> mAvatar;
    int mStand = 0;         ///< id of the level that the avatar stands on
    int mWaiting = 0;       ///< and of the one that is to be opened before the player's eyes
    int mClosed = 0;        ///< or of one that has to wait for a normal level
    int mCaged = 0;         ///< whose prisoner has just been won
    Ref<MaskLayer> mTravel; ///< takes the touch that cuts the way there short
    std::vector<std::pair<int, Ref<Armature>>> mDispersing; ///< kinds and clouds over the world just reached
    std::vector<Ref<ColorLayer>> mTints;                    ///< make the hard mode gloomy
    bool mSwitching = false;
    std::array<bool, 12> mRead{}; ///< pictures of the ground that are read ahead
};
