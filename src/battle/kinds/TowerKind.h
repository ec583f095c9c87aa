#pragma once
#include "src/tables/SkillTables.h"

class Monster;
class Target;
class TowerHost;

/// How one of the fifteen characters strikes. The character chooses whom, and its animations tell when; the
/// kind makes it happen, for towers and for units of a legion alike.
class TowerKind {
public:
    /// That of the type of the character.
    static std::unique_ptr<TowerKind> create(TowerHost& host);
    /// Whether a type of character can fight.
    static bool exists(int type);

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
    /// The cast of the active skill begins; false when there is nothing to strike.
    virtual bool beginSkill();
    /// Before each pass of the animation of the active skill.
    virtual void beginPass() {}
    /// The cast is over.
    virtual void endSkill() {}

    /// Whether it looks where it likes, not at its target.
    virtual bool turnsItself() const { return false; }
    /// Whether it is in the middle of an attack that lasts.
    virtual bool isAttacking() const { return false; }
    /// Breaks that attack off.
    virtual void stopNormalSkill() {}
    /// The tower stands at a new build level.
    virtual void upgraded() {}
    /// The tower is being sold.
    virtual void sold() {}
    /// A monster uses a skill; true when this has been answered.
    virtual bool judgeTriggerSkill(Monster&) { return false; }

protected:
    TowerHost& mHost;
};
