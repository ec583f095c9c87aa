#pragma once
#include "src/battle/Points.h"
#include "src/battle/monsters/PathWalk.h"

class Monster;

/// What a boss does with the obstacles beside its road, apart from its skills. It drives the monster, step by
/// step, and stands back while a status or a toss holds it.
class BossBehaviour : public Object {
public:
    /// That of a monster; null for those that just walk.
    static Ref<BossBehaviour> create(Monster& monster);
    explicit BossBehaviour(Monster& boss) : mBoss(boss) {}

    /// After every step of the monster.
    virtual void scheduleUpdate(double /*seconds*/) {}
    /// Breaks off what it does now.
    virtual void doBreak() {}
    /// It is moved along its road, as it walks or is pushed. Whoever is off the road comes back to it first;
    /// the answer is what is left of the distance then.
    virtual double move(double distance) { return distance; }
    /// It dies or leaves.
    virtual void clear() {}
    virtual bool canUseSkill(const std::string& /*skill*/) const { return true; }
    /// That it dies with; empty for none.
    virtual std::string dieAnimation() const { return ""; }

protected:
    /// Plays an animation of the boss, and calls back at the end of each pass of it.
    void play(const std::string& animation, Direction direction, std::function<void()> onEnd,
              std::function<void()> onEffect = {});
    /// Whether another animation has taken the place of that one, so that it will not call back any more.
    bool isDisturbed() const;
    /// A step towards a place beside the road, along both axes at once.
    void approach(MapPoint place, double seconds);
    Direction towards(MapPoint place) const; ///< left or right

    Monster& mBoss;

private:
    int mAnimation = 0;
};

Ref<BossBehaviour> createBear(Monster& boss);
Ref<BossBehaviour> createCentipede(Monster& boss);
Ref<BossBehaviour> createPharaoh(Monster& boss);
