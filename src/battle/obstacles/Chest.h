#pragma once
#include "src/battle/obstacles/InteractionBlock.h"

/// Opened, it pays its gold and is gone for good.
class Chest : public InteractionBlock {
public:
    using InteractionBlock::InteractionBlock;

    bool die() override {
        InteractionBlock::die();
        leaveCells();
        return true;
    }
};
