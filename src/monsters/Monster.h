#pragma once
#include "src/battle/Target.h"
#include "src/monsters/BossBehaviour.h"
#include "src/monsters/MonsterBuff.h"
#include "src/monsters/MonsterDisplay.h"
#include "src/monsters/MonsterSkill.h"
#include "src/monsters/PathWalk.h"

class Battle;

/// A monster on its way to the goal. Only the MonsterManager makes them.
///
/// It dies once: from the blow that takes its last life it is no longer alive(), but it stays on the field
/// until its death has been played.
class Monster : public Target {
public:
    Monster(Battle& battle, const std::string& id, int path, int point, int hpLevel, double hpRate);

    const MonsterRow& csv;
    const int UUID; ///< grows from monster to monster
    MonsterType getType() const { return csv.Type; }

    // --- Life ------------------------------------------------------------------------------------------

    bool alive() const override { return !mDeleted && mHp > 0; }
    double getHp() const { return mHp; }
    double maxHp() const { return mMaxHp; }
    const MonsterStats& stats() const { return mStats; }

    Struck beAttacked(const Hit& hit) override;
    Struck beAttackByHurt(Attacker* attacker, AttackKind kind, double damage,
                          const std::string& effect) override;
    void heal(double percent, const std::string& effect);
    void die(int killFly = 0);
    /// Takes it off the field, with or without the reward of a kill.
    void remove(bool killed = false);

    /// Gives it a status. Bosses only take those of tower skills, tools and traps (AttackKind::Active).
    void propertyChange(const Status& status, AttackKind source);
    MonsterBuff buffs{*this};

    // --- Place and way ---------------------------------------------------------------------------------

    MapPoint getPosition() const override { return way.mPos; }
    void setAllPosition(MapPoint place);
    /// The middle of its body, on the map and in the window.
    MapPoint getDisplayPosition() const;
    Point getArmaturePosition() const override;
    Rect getRect() const override;

    void moveForward(double distance);
    void moveBack(double distance);
    /// The same by a push, which breaks off what a boss is doing.
    void pushBack(double distance);
    /// Whether it walks towards this cell.
    bool isNextGrid(int cell) const;

    /// Stands until each stop has been followed by a continueMoving().
    void stopMoving() { ++mStopMove; }
    void continueMoving(const std::string& animation = "");
    bool canMove(int allowedStops = 0) const;

    /// Tosses it up. Bosses only fly from tower skills.
    void bounce(float height, AttackKind source);
    /// Lifts it, holds it and lets it fall, turned over if `flip`.
    void moveup(double hold, float height, bool flip = false);
    bool isBouncing() const { return mIsBouncing; }

    PathWalk way;

private:
    Battle& mBattle;
    MonsterStats mStats;
    double mMaxHp, mHp;
    bool mDeleted = false;
    bool mIsBouncing = false;
    int mStopMove = 0;
};
