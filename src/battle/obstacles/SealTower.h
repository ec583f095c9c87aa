#pragma once
#include "src/account/TowerRecord.h"
#include "src/battle/obstacles/Block.h"
#include "tables/LevelMap.h"

/// A hero in ice. Once it breaks he fights for the player, for nothing.
class SealTower : public Block {
public:
    SealTower(Battle& battle, Grid& cell, const MapTower& tower);

    bool die() override;

private:
    Grid& mCell;
    const TowerRecord mRecord;
    const int mLevel; ///< the build level that he begins with
};
