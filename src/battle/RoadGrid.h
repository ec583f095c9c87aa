#pragma once
#include "base/Random.h"
#include "src/common/Effects.h"
#include "tables/LevelTables.h"

class Battle;
class Grid;
class Tower;
struct StatChange;

/// A square on the ground that makes the tower on its cell stronger, cheaper or richer. It can be seen while
/// the cell is free.
class RoadGrid : public Object {
public:
    RoadGrid(Battle& battle, const RoadGridRow& row, const Grid& cell);

    const RoadGridRow& csv;

    /// The ID of a square drawn at random, of the types that a player knows who has come to this level. It
    /// also remembers the last type, so that late in the game they take turns.
    static std::string draw(Random& random, int lastUnlock, int& lastType);

    /// Called by the cell: a tower comes, or leaves it when null.
    void setTower(Tower* tower);
    void show(bool visible) { mGround->setVisible(visible); }
    /// What it does to the stats of the tower.
    std::vector<StatChange> changes() const;

private:
    bool suits(const Tower& tower) const;

    Battle& mBattle;
    const Ref<EffectArmature> mGround;
};
