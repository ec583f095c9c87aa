#pragma once
#include "src/battle/Target.h"

class Monster;
class TowerHost;
class TowerSkill;

/// How one of the fifteen characters strikes. The character chooses whom, and its animations tell when; the
/// kind makes it happen, for towers and for units of a legion alike.
class TowerKind {
public:
    /// The kind that the type of the character stands for.
    static std::unique_ptr<TowerKind> create(TowerHost& host);

    explicit TowerKind(TowerHost& host) : mHost(host) {}
    virtual ~TowerKind() = default;

    // --- Strikes ---------------------------------------------------------------------------------------

    /// The first or second strike of a basic attack, or of an active skill.
    virtual void normalSkillAttack(int strike) = 0;
    virtual void triggerSkillAttack() = 0;
    virtual void skillAttack(int strike) = 0;

    // --- What some kinds do besides --------------------------------------------------------------------

    /// Whether so many basic attacks lead to a trigger skill.
    virtual bool countsAttacks() const { return true; }
    /// A friend that its trigger skill helps, instead of striking a foe; null when nobody needs it.
    virtual TowerHost* findFriend() { return nullptr; }

    /// Whom the active skill would strike if it were cast at a place now. The aim turns them red.
    virtual std::vector<Target*> aimedAt(MapPoint place) const;
    /// Whether it cannot be cast at nobody.
    virtual bool needsTarget() const { return false; }
    /// The cast of the active skill begins; false when there is nothing to strike.
    virtual bool beginSkill();
    /// Before each pass of the animation of the active skill.
    virtual void beginPass() {}
    /// The cast is over.
    virtual void endSkill() {}

    /// Some strikes of some kinds are surer, or more often critical, than the stats say.
    virtual HitChances chances(HitChances plain, AttackKind, bool /*targetFlies*/) const { return plain; }
    /// Whether its cast has led it away from its place: then nothing weakens it.
    virtual bool isAway() const { return false; }
    /// An event of its animations, or the end of one, where the kind gives them another meaning than the
    /// display; true when it has.
    virtual bool frameEvent(const std::string& /*event*/) { return false; }
    virtual bool animationEnded(const std::string& /*animation*/) { return false; }
    /// Whether it looks where it likes, not at its target.
    virtual bool turnsItself() const { return false; }
    /// Whether it is in the middle of an attack that lasts.
    virtual bool isAttacking() const { return false; }
    /// Breaks that attack off.
    virtual void stopNormalSkill() {}
    /// The tower stands there, and again at each new build level.
    virtual void upgraded() {}
    /// The tower is being sold.
    virtual void sold() {}
    /// A monster uses a skill; true when this has been answered.
    virtual bool judgeTriggerSkill(Monster&) { return false; }

protected:
    /// Whether its active skill strikes bodies, or lies on the ground.
    virtual At strikesAt() const { return At::Body; }

    const TowerSkill& basic() const;
    const TowerSkill& trigger() const;
    const TowerSkill& active() const;

    TowerHost& mHost;
};
