#pragma once
#include "src/battle/obstacles/Block.h"

/// Where a path begins on castle, escort and endless levels. It sleeps until somebody wakes it; awake, it
/// lets the monsters of its path out.
///
/// Only castles can be destroyed, one fortress after the other from the last path to the first: each fall
/// wakes the next one and takes the shield from it. A fallen one still lets monsters out.
class Fortress : public ArmatureBlock {
public:
    Fortress(Battle& battle, int path);

    /// The shield goes in a castle only. One that has begun to wake does not begin again.
    void wake();
    bool isWoken() const { return mState != State::Asleep; }
    bool isAwake() const { return mState >= State::Awake; }
    bool hasFallen() const { return mState == State::Fallen; }
    /// Shows that a monster comes out.
    void playSpawn();

    const int path;

    void playHitAnimation(const std::string& effect) override;
    bool die() override;

private:
    enum class State { Asleep, Waking, WakingOn, Awake, Fallen };
    void ended(const std::string& animation) override;
    void showStartAct();

    State mState = State::Asleep;
    const Ref<Armature> mShield;
};
