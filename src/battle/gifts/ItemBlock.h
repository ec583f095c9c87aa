#pragma once
#include "engine/Armature.h"
#include "src/battle/Battle.h"

class Grid;
class Tower;

/// A gift that floats down on a parachute. The player drags it to where it helps, or just touches it; what
/// nobody takes leaves the screen at its lower edge. It stands in window points, and is gone once it has no
/// parent.
class ItemBlock : public Node {
public:
    /// Begins to fall, with this picture under its parachute.
    ItemBlock(Battle& battle, const KillPropRow& row, const char* parachute = "Ex_LevelA_Parachute_1ob_Act");

    const KillPropRow& csvData;

    /// Whether a touch at this point in the window takes it.
    bool takes(Point touch) const;
    /// It is touched; false when there is nothing to drag.
    virtual bool began();
    /// It follows the finger, which is over this cell, if any.
    virtual void moved(Point place, Grid* cell);
    /// The finger lets go of it over a cell, or over none: then it glides back and falls on.
    virtual void ended(Grid* cell);

    /// For lessons: it moves to a place and waits there instead of falling.
    void carryTo(double seconds, Point place);

protected:
    /// Uses it on a cell; false when it is of no use there.
    virtual bool onUsed(Grid&) { return false; }
    /// Stops where it is, and takes no touches.
    void halt();
    /// Nothing weakens the tower for as long as the row says.
    static void protect(Tower& tower, const KillPropRow& row);

    Battle& mBattle;
    Ref<Armature> mParachute;
    float mDepth = 0; ///< of the load below its middle

private:
    void fall();

    Point mTaken; ///< where it was touched
    bool mWaits = false, mHeld = false;
};
