#pragma once
#include "src/battle/obstacles/InteractionBlock.h"

class Monster;

/// Once it is destroyed it hunts for a while: it swallows who walks along its edge, and hurts bosses.
class Bog : public InteractionBlock {
public:
    using InteractionBlock::InteractionBlock;

private:
    void fall() override;
    void tick() override;
    void standUp() override;
    void ended(const std::string& animation) override;
    void frame(const std::string& event) override;
    void hunt();
    void grab(Monster& monster, const std::string& side);
    void rest();
    /// At the end of its skill its syrup covers the road around it.
    void spill();
    /// Where a place at its edge lies, as its animations name it; nothing for all others.
    std::string sideOf(MapPoint place) const;

    int mActivationWaitTime = 0; ///< for which it still hunts
    int mPause = 0;              ///< before it grabs again; passes only while it is free to
    bool mFree = true;           ///< no grab plays
    Weak<Monster> mHeld;         ///< until the hand has it
};
