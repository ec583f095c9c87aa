#pragma once
#include "base/Std.h"

class Monster;

/// What a boss does with the obstacles beside its road, apart from its skills.
class BossBehaviour {
public:
    /// That of this monster; null for those that just walk.
    static std::unique_ptr<BossBehaviour> create(Monster& monster);
    virtual ~BossBehaviour() = default;

    /// After every step of the monster.
    virtual void scheduleUpdate(double seconds) = 0;
    /// Breaks off what it does now.
    virtual void doBreak() = 0;
    virtual bool canUseSkill(const std::string& /*skill*/) const { return true; }
    /// That it dies with; empty for none.
    virtual std::string dieAnimation() const { return ""; }
};
