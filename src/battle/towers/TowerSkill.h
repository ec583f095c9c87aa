#pragma once
#include "src/battle/Points.h"
#include "tables/SkillTables.h"

class Target;
class TowerHost;

/// One of the three skills of a character. The row says what it does, in cells; here lengths are points.
class TowerSkill {
public:
    explicit TowerSkill(const std::string& id);

    const TowerSkillRow& csv;
    AttackKind kind() const { return csv.SkillType; }

    /// How far it reaches from the middle of the character.
    double getRange() const { return mRange; }
    /// Units of a legion stand at distances of their own.
    void correctRange(double offset, double factor) { mRange = (mRange + offset) * factor; }
    double getBlindRange() const { return csv.blindReach() * CELL; }
    double getDamageRange() const { return csv.DamageRange * CELL; }
    double getSputteringRange() const { return csv.SputteringRange * CELL; }

    // --- Trigger skill: due after so many basic attacks ------------------------------------------------

    int mTriggerCount = 0;
    bool canPlayTriggerSkill() const { return mTriggerCount >= csv.TriggerTimes; }
    /// The same for one that strikes foes.
    bool judgeCanTrigger() const { return !csv.TowerIsIn && canPlayTriggerSkill(); }

    // --- Active skill ----------------------------------------------------------------------------------

    int mNowLoops = 0; ///< passes of its animation in this cast
    /// Plays the next pass, or ends the cast.
    void skillAttack(TowerHost& host);

    // --------------------------------------------------------------------------------------------------

    /// Shows its effect on the character, if this is the time for it: 1 at the start of its animation, 2 at
    /// the strike.
    void playAttackEffect(TowerHost& host, int phase) const;
    /// Offers all its buffs.
    void buffSkill(TowerHost& caster, Target& target) const;

private:
    double mRange;
};
