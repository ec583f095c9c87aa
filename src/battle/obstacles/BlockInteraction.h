#pragma once
#include "engine/Armature.h"
#include "src/battle/Battle.h"
#include "tables/MonsterTables.h"

class Monster;

/// A unit that an obstacle has set free: it stays near, strikes some monsters, leaves and is gone. Whoever
/// adds it to a layer can forget it.
class BlockInteraction : public Node {
public:
    /// All distances are measured from its home.
    BlockInteraction(Battle& battle, const ObstacleUnitRow& row, MapPoint home);

private:
    void ended(const std::string& animation);
    void tick();
    Monster* findTarget() const;
    void face(const Monster& monster);
    void strike();
    void leave();

    Battle& mBattle;
    const ObstacleUnitRow& mCsv;
    const MapPoint mHome;
    const double mDamage;
    const Ref<Armature> mArmature;
    bool mBusy = true; ///< comes, strikes or leaves
    int mAttTimes;     ///< left
    int mSustainTime;  ///< tenths of a second until it leaves
    int mAttCount = 0; ///< and until it may strike again
    Weak<Monster> mTarget;
    Point mLastPlace; ///< of the target, in the window
};
