#pragma once
#include "src/battle/Target.h"

/// Whom traps, a zone or a wall of ice have stopped.
class Grip {
public:
    void seize(Target& target) {
        target.stopMoving();
        mHeld.emplace_back(&target);
    }
    bool holds(const Target& target) const {
        return std::ranges::count(mHeld, &target, &Weak<Target>::get) > 0;
    }
    /// Those who live walk on.
    void letGo() {
        for (const Ref<Target>& held : take()) held->continueMoving();
    }
    /// Leaves those who live to the caller, who lets them walk on.
    std::vector<Ref<Target>> take() {
        std::vector<Ref<Target>> living;
        for (const Weak<Target>& held : std::exchange(mHeld, {}))
            if (held && held->alive()) living.emplace_back(held.get());
        return living;
    }

private:
    std::vector<Weak<Target>> mHeld;
};
