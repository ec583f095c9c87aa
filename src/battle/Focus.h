#pragma once
#include "src/battle/BattleMarks.h"
#include "src/battle/Target.h"

class Battle;
class Block;

/// The monster or obstacle that the player has chosen for all towers, and the mark on it.
class Focus {
public:
    explicit Focus(Battle& battle);

    Target* target() const { return mTarget.get(); } ///< null when nothing is chosen
    /// Chooses it, or lets go of it if it was that already. False when it cannot be chosen.
    bool choose(Target& target);
    /// Lets go of it, if it was that.
    void lose(const Target& target);

private:
    void letGo();
    void mark(const Block& block);

    Battle& mBattle;
    Weak<Target> mTarget;
    TargetMark mMark; ///< on an obstacle; a monster takes its own along
};
