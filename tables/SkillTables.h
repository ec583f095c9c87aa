#pragma once
#include "tables/Table.h"

/// What the skills of the characters do, the buffs that they hand out and the ground zones that they leave.
/// Columns that nothing reads stay in the files only.

struct TowerBuffRow;

/// What a hit comes from. The first three are also the number of a skill on its character, and the slot of
/// the equipment that grants it.
enum class AttackKind { Basic = 1, Trigger, Active, Obstacle, Tool };

/// How the cast of an active skill ends.
enum class CastEnd { AfterPlays, WithZone, ByCharacter };

/// How an active skill is aimed.
enum class AimShape { None, Circle, Cone, Line };

/// The two parts of an attack; each meets a defence of its own.
struct Attack {
    double physical, magic;
};

/// One level of a skill. Distances count grid cells.
struct TowerSkillRow {
    std::string SkillID = col("SkillID"); ///< see skillID()
    AttackKind SkillType = col("SkillType");
    int SkillFamily = col("SkillFamily"); ///< branch: 0 before the fork of the equipment, 1 and 2 after it
    std::string SkillFile = col("SkillFile"); ///< icon

    double CD = col("CD");                                  ///< basic attack: seconds between two
    int TriggerTimes = col("TriggerTimes");                 ///< trigger skill: basic attacks before it
    int CostNumber = col("CostNumber");                     ///< active skill: power for a cast
    double ZoppyEnergy = col("ZoppyEnergy");                ///< fever points for each use
    CastEnd Casting = col("Casting");                       ///< of an active skill, as the next two
    int AttackAnimationLoops = col("AttackAnimationLoops"); ///< plays in one cast
    bool ChangeTarget = col("ChangeTarget");                ///< whether it goes on without a target

    double PDamage = col("PDamage"), MDamage = col("MDamage"); ///< factors of the character's attack
    /// The attack of one strike. A second one carries 0.4, the first of a double attack 0.6 of the whole.
    Attack getAtt(bool doubleAttack, int strike, Attack character) const;
    /// Both parts together, for what no defence lowers. Only a double attack is split.
    double getDamage(bool doubleAttack, int strike, Attack character) const;
    double Attribute = col("Attribute"); ///< raises critical chance or hit rating by this fraction

    double Range = col("Range"), BlindRage = col("BlindRage");
    /// How far it reaches from the middle of the character's cell, and from where on.
    double reach() const { return Range + 0.5; }
    double blindReach() const { return BlindRage ? BlindRage + 0.5 : 0; }
    double DamageRange = col("DamageRange");           ///< radius of the area around its point of effect
    int SpecialEffect = col("SpecialEffect");          ///< 1 splashes
    double SputteringDamage = col("SputteringDamage"); ///< splash as a fraction of the hit
    double SputteringRange = col("SputteringRange");   ///< radius of splash or burst; angle of a cone
    /// What these are for depends on the character.
    double MonsterHitDamage = col("MonsterHitDamage"), ChainNumber = col("ChainNumber");
    double DamageContinue = col("DamageContinue"); ///< seconds

    AimShape TargateRange = col("TargateRange");
    bool SkillRange = col("SkillRange");          ///< whether the aim must stay within reach
    int SkillAdsorption = col("SkillAdsorption"); ///< 1 snaps the aim to a cell
    bool IsSkyOrGround = col("IsSkyOrGround");    ///< whether it hits what flies
    bool TowerIsIn = col("TowerIsIn"), MonsterIsIn = col("MonsterIsIn"), ObjectIsIn = col("ObjectIsIn");

    std::string TowerBuff = col("TowerBuff");
    /// The buffs that it offers to whomever it lands on, in this order.
    std::vector<const TowerBuffRow*> buffs() const;
    std::string AfterSkill = col("AfterSkill"); ///< the zone that it leaves

    std::string AttackAnimation = col("AttackAnimation");
    int AttackAnimationUpAndDown = col("AttackAnimationUpAndDown");
    /// What the names of its animation end in, one for each direction drawn.
    const std::vector<std::string>& animationEndings() const;
    std::string FrameEvent1 = col("FrameEvent1"), FrameEvent2 = col("FrameEvent2"); ///< the strikes
    std::string WayOut1 = col("WayOut1"), WayOut2 = col("WayOut2"); ///< bones where projectiles start
    std::string WeaponEffName = col("WeaponEffName"); ///< on the off-hand while the trigger skill is ready
    std::string AttackEffect = col("AttackEffect");   ///< on the caster:
    int PlayTime = col("PlayTime");                   ///< 1 from the start, 2 from the strike
    std::string BulletEffect = col("BulletEffect");
    double BulletSpeed = col("BulletSpeed"); ///< seconds for each cell
    std::string MonsterHitedEffect = col("MonsterHitedEffect");
    std::string SpecialHitedEffect = col("SpecialHitedEffect"); ///< on whom the hit kills
    std::string MonsterStatusChangeEffect = col("MonsterStatusChangeEffect");
    std::string SkillEffectChange = col("SkillEffectChange");
    /// All effects to load before a battle, those of its zone included.
    std::vector<std::string> effects() const;
};

/// The id of a skill: skillID("PSmite", 1, 3) is "PSmite0103".
std::string skillID(std::string_view family, int branch, int level);

/// What a buff does: its type, 1 to 3, and two digits of its flag.
enum class BuffEffect {
    // changes a value of a foe
    Burn = 101,
    SlowByPercentNoColor,
    PDefence,
    MDefence,
    AntiCritLv = 106,
    SlowByPercent,
    HitAddPower,
    Squash,
    // controls a foe
    Freeze = 201,
    Dizzy,
    Move, ///< held in place
    NoSkill,
    EndHide,
    EndBurrow,
    EndBuffs, ///< those of monster skills
    Bounce,
    Fear,
    MoveBack,
    Morph,
    MorphCrit,
    Rope,
    MorphBoom,
    SavingPot,
    NoSkillInfect,
    FreezeSlowed, ///< freezes only whom something slows
    MoveFarBack,  ///< moves back, by chance to the start of the path
    // helps a tower
    PAtt = 301,
    MAtt,
    Speed,
    Range,
    Crit,
    Hit,
    Disperse,
    Power,
    Immunity,
    Big,
};

struct TowerBuffRow {
    std::string ID = col("ID");
    int Type = col("Type"), Flag = col("Flag");
    BuffEffect effect() const { return BuffEffect(Type * 100 + Flag); }
    /// Whether it is for the character himself or his friends; all others are for foes.
    bool helps() const { return Type == 3; }
    int Target = col("Target");      ///< 2 never works on the caster itself
    double Percent = col("Percent"); ///< chance of the buff, or of MoveFarBack's long way; 0 is always
    double Time = col("Time");       ///< seconds
    double Number = col("Number");   ///< amount; cells where it is a distance
    bool Superposition = col("Superposition"); ///< whether it stacks on towers
    std::string SustainEffect = col("SustainEffect"), TriggerEffect = col("TriggerEffect");
};

enum class ZoneMode { Plain, Pull, Wall, Launch };

/// A zone that a skill or an obstacle leaves on the ground for a while.
struct AfterSkillRow {
    std::string id = col("id");
    ZoneMode XiGuai = col("XiGuai");
    double sustain = col("sustain"); ///< seconds
    double Range = col("Range");     ///< radius in grid cells
    double hurtCD = col("hurtCD");   ///< seconds between two hits
    double hurtPerSec = col("hurtPerSec");
    int hurtType = col("hurtType");
    /// The damage of one hit, from the damage of whoever placed the zone.
    double hitDamage(double placer) const { return hurtType == 1 ? hurtPerSec * placer : hurtPerSec; }

    bool SpecialEffect = col("SpecialEffect");   ///< whether it slows:
    double SpecialNumber = col("SpecialNumber"); ///< by this fraction, below 0
    double SpecialTime = col("SpecialTime");     ///< seconds of the slow or the fear
    double MinTime = col("MinTime");             ///< seconds that a wall stands

    std::string effectName = col("effectName"), EffectPosition = col("EffectPosition");
    std::string MonsterHitedEffect = col("MonsterHitedEffect"), BulletEffect = col("BulletEffect");
};

struct SkillTables {
    Table<std::string, TowerSkillRow> TowerSkillCsv{"TowerSkillCsv"};
    Table<std::string, TowerBuffRow> TowerBuff{"TowerBuff"};
    Table<std::string, AfterSkillRow> AfterSkill{"AfterSkill"};
};
