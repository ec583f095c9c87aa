#pragma once
#include "engine/Touch.h"
#include "src/battle/Battle.h"

class Grid;
class Tower;

/// What a finger does on the field: a tap opens menus, picks a target for all towers or collects treasures, a
/// swipe upwards raises a tower, and a drag away from one of the last level aims its skill.
class TouchLayer {
public:
    explicit TouchLayer(Battle& battle);

    /// Lessons switch the swipe off while they ask for something else.
    void setSlideEnabled(bool enabled) { mSlides = enabled; }

    /// Forgets the finger; an aim ends without a cast. The battle does so whenever it stops.
    void drop();

private:
    Claim began(const Touch& touch);
    void moved(const Touch& touch);
    void ended(const Touch& touch);
    void cancelled(const Touch&) { drop(); }
    /// Makes a monster under the finger the target of all towers; what flies can also be touched on its
    /// shadow. Beside the road only those who are mostly there can be touched.
    bool chooseMonster(MapPoint place, bool beside);
    /// The tower on the cell that was touched, or null: it may have been sold, thrown or eaten meanwhile.
    Tower* tower() const;

    Battle& mBattle;
    const Ref<Node> mLayer = make<Node>();
    std::optional<int> mFinger; ///< the finger that acts; others wait
    Grid* mGrid = nullptr;      ///< the cell that it has touched
    bool mOpensMenu = false;
    double mLastTime = 0; ///< when a finger last came
    bool mSlides = true;
};
