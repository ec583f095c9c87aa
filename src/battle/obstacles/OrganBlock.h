#pragma once
#include "src/battle/obstacles/InteractionBlock.h"

/// All traps of this kind on a map belong together: who has fallen waits for the others. With the last one
/// all of them go off, and come back after a while.
class OrganBlock : public InteractionBlock {
public:
    using InteractionBlock::InteractionBlock;

private:
    void fall() override;
    void cool() override;
    void standUp() override;

    bool mFallen = false; ///< since they went off last
};
