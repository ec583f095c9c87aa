#pragma once
#include "src/battle/Points.h"
#include "src/battle/Status.h"
#include "tables/SkillTables.h"
#include "tables/TowerTables.h"

/// What strikes and what can be struck, as far as they need to know each other. Towers and legion units
/// strike; monsters, obstacles and legion units are struck. Both are counted objects: whoever aims at one for
/// longer than a moment keeps a Weak and asks it again every time.

class Armature;
class Attacker;
struct TowerBuffRow;

enum class HitResult { Critical = 1, Hit, Miss };

/// How a hit may become critical: by chance, surely at a fifth of the life, or surely on who fears.
enum class CritMode { Roll, OnWeak, OnAfraid };

/// One hit on its way.
struct Hit {
    Attacker* attacker; ///< null for tools, traps and zones
    AttackKind kind;
    std::string effect = {}; ///< shown on the target when the hit lands
    double factor = 1;       ///< on the damage
    int strike = 1;
    CritMode critMode = CritMode::Roll;
    double critBonus = 0;        ///< added to the factor of a critical hit
    std::string popup = {};      ///< layout that shows the damage of a plain hit
    int killFly = 0;             ///< -1 or 1: whom it kills flies off to the left or right
    std::string killEffect = {}; ///< in place of the effect when the hit kills
};

/// What came of a hit.
struct Struck {
    enum Result { None, Alive, Killed } result = None; ///< None: no hit landed
    HitResult roll = HitResult::Hit;
    double damage = 0;

    explicit operator bool() const { return result != None; }
    bool killed() const { return result == Killed; }
};

/// What of someone a strike has to meet: his body, or the ground on which he stands.
enum class At { Body, Ground };

class Target : public Object {
public:
    /// False once it is dying or gone; nothing can hurt it any more.
    virtual bool alive() const = 0;
    virtual MapPoint getPosition() const = 0;
    /// The middle of its body, which may fly above its place.
    virtual MapPoint getDisplayPosition() const { return getPosition(); }
    /// The same in the window.
    Point getArmaturePosition() const { return getDisplayPosition().inWindow(); }
    /// Its picture in the window; projectiles hit what they touch.
    virtual Rect getRect() const = 0;

    virtual Struck beAttacked(const Hit& hit) = 0;
    /// A fixed damage without chance or defence.
    virtual Struck beAttackByHurt(Attacker* attacker, AttackKind kind, double damage,
                                  const std::string& effect) = 0;

    /// Whether this holds for a point at which it can be met; obstacles have several. Whoever chooses it,
    /// marks it or strikes it asks here, so that they never differ.
    virtual bool isWhere(At at, const std::function<bool(MapPoint)>& test) const {
        return test(at == At::Body ? getDisplayPosition() : getPosition());
    }
    bool isWithin(At at, MapPoint centre, double radius) const {
        return isWhere(at, [=](MapPoint point) { return distance(point, centre) <= radius; });
    }

    /// Turns red while a skill is aimed at it.
    virtual void beSkillSelected() {}
    virtual void resetColor() {}

    // --- What skills do besides; obstacles stay as they are ---------------------------------------------

    /// Whether a buff works on it at all, when a skill of this kind offers it.
    virtual bool takesBuff(const TowerBuffRow& /*buff*/, AttackKind /*source*/,
                           const Attacker& /*giver*/) const {
        return false;
    }
    virtual void propertyChange(const Status& /*status*/, AttackKind /*source*/) {}
    virtual bool buffExist(StatusKind /*kind*/) const { return false; }
    /// Ends all statuses of some kinds.
    virtual void clearBuff(StatusSet /*kinds*/) {}
    /// Ends what skills of monsters have given it.
    virtual void clearBuff() {}
    /// Shows an effect of the effect table on it.
    virtual void showEffect(const std::string& /*effect*/) {}
    /// Its figure, standing still, for a body that is thrown about; also after its death.
    virtual Ref<Armature> stillFigure() const { return nullptr; }

    /// Stands until each stop has been followed by a continueMoving().
    virtual void stopMoving() {}
    virtual void continueMoving() {}
    virtual bool canMove() const { return false; }

    // Monsters keep to their path, whichever way they are pushed: they go on or back on it.

    /// Back to where it came from.
    virtual void pushBack(double /*distance*/) {}
    virtual void pushAwayFrom(MapPoint /*place*/, double /*distance*/) {}
    /// In a direction, as angles are measured in Aim.h; units of a legion just go back.
    virtual void pushAlong(float /*angle*/, double /*distance*/) {}
    /// Nearer to a place, but not beyond it. It breaks off what it is doing.
    virtual void pullTowards(MapPoint /*place*/, double /*distance*/) {}

    /// Tosses it up; by a skill of this kind.
    virtual void bounce(float /*height*/, AttackKind /*source*/) {}
    /// Lifts it, holds it and lets it fall, upside down if `flip`.
    virtual void moveup(double /*hold*/, float /*height*/, bool /*flip*/ = false) {}
    virtual bool isBouncing() const { return false; }
    /// The trait by which some towers slow it for longer, or 0.
    virtual int getSlowType() const { return 0; }
    virtual bool getIsBurrowed() const { return false; }
    virtual bool flies() const { return false; }
    virtual bool isBoss() const { return false; }
    virtual bool isBlock() const { return false; }
};

/// The chances of one strike: a rating against which the target sets its dodge, and the part of critical
/// hits.
struct HitChances {
    double hit, critical;
};

/// Who strikes can be the target of a skill, too: of a friend's, or of a legion's.
class Attacker : public Target {
public:
    /// The attack of strike 1 or 2 of one attack animation.
    virtual Attack getAtt(AttackKind kind, int strike) const = 0;
    virtual HitChances hitChances(AttackKind kind, bool targetFlies) const = 0;
    /// Both attacks together, for what has no defence.
    virtual double getDamage(AttackKind kind, int strike) const = 0;
    virtual void increasePower(double points) = 0;
    virtual const TowerRow& csv() const = 0;
    /// On the roster; it raises the score of kills.
    virtual double might() const = 0;
};
