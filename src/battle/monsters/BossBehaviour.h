#pragma once
#include "engine/Ref.h"

class Monster;

/// What a boss does with the obstacles beside its road, apart from its skills.
class BossBehaviour : public Object {
public:
    /// That of a monster; null for those that just walk.
    static Ref<BossBehaviour> create(Monster& monster);

    /// After every step of the monster.
    virtual void scheduleUpdate(double seconds) = 0;
    /// Breaks off what it does now.
    virtual void doBreak() = 0;
    virtual bool canUseSkill(const std::string& /*skill*/) const { return true; }
    /// That it dies with; empty for none.
    virtual std::string dieAnimation() const { return ""; }
};
