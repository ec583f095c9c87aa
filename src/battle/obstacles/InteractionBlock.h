#pragma once
#include "src/battle/obstacles/Block.h"

/// An obstacle that does something once it is destroyed, and comes back after a while: the sphinx fires at
/// who comes near, the hive sends out a bee, chests open. Some bosses feed on them.
///
/// Its clock runs whatever the battle does; only the pause menu stops it.
class InteractionBlock : public ArmatureBlock {
public:
    InteractionBlock(Battle& battle, const ObstacleRow& row, const Grid& corner);

    bool alive() const override { return ArmatureBlock::alive() && !mClaimed; }
    /// A boss begins to feed on it. Until it lets go nobody else can strike it or have it.
    void claim();
    void letGo() { mClaimed = false; }
    struct Bite {
        int hpReply; ///< percent of its life that the boss gets back
        bool eaten;  ///< nothing is left
    };
    /// What is eaten up only comes back: it never does anything again.
    Bite interactionAttack();

    bool die() override;

protected:
    /// All times are counted in tenths of a second.
    static constexpr int TENTH = 100; ///< milliseconds, as rows give them

    /// It has just been destroyed.
    virtual void fall();
    virtual void tick();
    /// Its life grows back from now on; what has no such time stays as it is.
    virtual void cool();
    virtual void standUp();
    /// For a moment it strikes whoever is in reach.
    void lurk();
    void ended(const std::string& animation) override;
    void frame(const std::string& event) override;

    bool mEaten = false; ///< ever, by a boss

private:
    void watch();

    int mCoolCD = 0;      ///< until it stands again; 0 while it does not cool
    int mWaitingTime = 0; ///< for which it still lurks
    bool mClaimed = false;
    int mBites = 0;     ///< since it stood up last, of all meals
    double mBitten = 0; ///< its life at the first one
};
