#pragma once
#include "tables/StatusKind.h"
#include "tables/Table.h"

/// Monsters and their skills, the effects that the whole game plays, and the obstacles on the maps.
/// Columns that nothing reads stay in the files only.

struct MonsterSkillRow;

enum class MonsterType { Normal, Elite, Boss };

/// Ground towers reach all but flying monsters.
enum class FlightType { Ground, Flying, Stealth, GroundBoss = 4 };

/// What the card of a monster says of its defences.
enum class Armor { None = 1, Physical, Magic, Both };

/// How a monster plays its animations while it walks in one direction.
struct MonsterFacing {
    std::string suffix; ///< ending of the names of its animations
    int x, y;           ///< -1 mirrors it from side to side, or turns it upside down
};

struct MonsterRow {
    std::string ID = col("ID");
    MonsterType Type = col("Type", {"Normal", "Elite", "Boss"});

    /// Base values, and the parts of them that each monster level adds.
    int HP = col("HP"), DdgLevel = col("DdgLevel");
    double HPperLevel = col("HPperLevel"), DdgLevelPerLevel = col("DdgLevelPerLevel");
    int hp(int level) const;
    int dodge(int level) const;
    int PDefLevel = col("PDefLevel"), MDefLevel = col("MDefLevel"); ///< percent
    Armor ArmorType = col("ArmorType");
    int MoveSpeedLevel = col("MoveSpeedLevel"); ///< see monsterSpeed()
    FlightType IsFlight = col("IsFlight");

    /// Traits that some types of towers exploit: the first keys of the Restrain table, or 0.
    int BeiKe = col("BeiKe");     ///< they hit it harder
    int JianSu = col("JianSu");   ///< their slows last longer
    int FanYin = col("FanYin");   ///< they see it when it hides
    int XuanYun = col("XuanYun"); ///< their hits may stun it
    int KeBuff = col("KeBuff");   ///< their hits end its healing

    std::string Skill = col("Skill");
    std::vector<const MonsterSkillRow*> skills() const;

    int Cost = col("Cost");               ///< life that the goal loses when it gets through
    int GetMoney = col("GetMoney");       ///< battle gold for the kill
    std::string InfType = col("InfType"); ///< see endlessPool()

    bool IsAtlas = col("IsAtlas", {"0", "1"}); ///< whether the handbook lists it
    int Class = col("Class");                  ///< its family there
    int Queue = col("Queue");                  ///< its place there

    std::string ModelID = col("ModelID"), ModelFile = col("ModelFile");
    double Scale = col("Scale");
    double FlightHeight = col("FlightHeight"); ///< of its picture above the shadow
    std::string Sound = col("Sound");          ///< list; one is drawn for its death
    MonsterFacing up{col("AnimationT"), col("AnimationTX"), col("AnimationTY")};
    MonsterFacing down{col("AnimationB"), col("AnimationBX"), col("AnimationBY")};
    MonsterFacing left{col("AnimationL"), col("AnimationLX"), col("AnimationLY")};
    MonsterFacing right{col("AnimationR"), col("AnimationRX"), col("AnimationRY")};
};

/// Points a second at a speed level. A monster below level 0 stands still.
double monsterSpeed(int level);

/// The monsters of the handbook, in its order: one to three of a family stand together.
std::vector<std::vector<const MonsterRow*>> monsterFamilies();

/// Endless runs draw their monsters from pools of a kind ("Normal", "Elite", "Boss", "Eboss") and a tier.
std::vector<const MonsterRow*> endlessPool(std::string_view kind, int tier);

enum class MonsterSkillType { Trait, Buff, Debuff, Summon, Spliter, Teleport, Kill, Eat, Rebirth };
enum class SkillTrigger { None, Schedule, BelowHp, Attacked, NotAttacked, Die };
enum class SkillTarget { None, Monster, Tower, Obstacle };
enum class SkillArea { None, Self, Circle, Row, Column, Other, View };
enum class SkillFilter { None, NoDebuff, BelowHp };
enum class SkillCaster { None, AllCaster, OneCaster, DieCaster };
enum class SummonPlace { None, CurPos, Round, TwoSplit, Start, Random, Front, Back };

/// What a monster can do. Distances count grid cells, times seconds.
struct MonsterSkillRow {
    std::string ID = col("ID");
    /// A trait does nothing; it stands in the handbook.
    MonsterSkillType Type =
        col("Type", {"", "Buff", "Debuff", "Summon", "Spliter", "Teleport", "Kill", "Eat", "Rebirth"});

    SkillTrigger Trigger = col("Trigger", {"None", "Schedule", "BelowHp", "Attacked", "NotAttacked", "Die"});
    /// BelowHp: the part of its hit points. NotAttacked: for how long. Schedule: at most so much longer
    /// between two.
    double TriggerData = col("TriggerData");
    double FirstCoolDown = col("FirstCoolDown"), CoolDown = col("CoolDown");

    SkillTarget TargetType = col("TargetType", {"", "monster", "tower", "Obstacle"});
    SkillArea TargetArea = col("TargetArea", {"", "self", "circle", "row", "column", "other", "view"});
    double Range = col("Range");           ///< summons at its place: points behind it
    double ExtraRange = col("ExtraRange"); ///< when it is wider, monsters are sought again as the skill lands
    int TargetNumber = col("TargetNumber");
    SkillFilter TargetStatus = col("TargetStatus", {"", "NoDebuff", "BelowHp"});
    double TargetStatusData = col("TargetStatusData"); ///< BelowHp: the part of their hit points
    bool IsExclamation = col("IsExclamation");         ///< marks the towers in danger

    /// The status that it gives; Fly or Die: how the tower goes that it takes.
    StatusKind BuffProperty = statusNamed(col("BuffProperty"));
    double Delta = col("Delta");
    double Duration = col("Duration"), DurationRand = col("DurationRand"), Interval = col("Interval");
    std::string DurationType = col("DurationType"); ///< "Pesist": its effect never outlasts it

    std::string SummonID = col("SummonID"); ///< or the only monsters that it helps
    int SummonNum = col("SummonNum");
    SummonPlace SummonPos =
        col("SummonPos", {"", "curpos", "round", "twoSplit", "start", "random", "front", "back"});
    double Distance = col("Distance"); ///< of a teleport, in points

    SkillCaster CasterType = col("CasterType", {"", "AllCaster", "OneCaster", "DieCaster"});
    bool Stop = col("Stop"); ///< whether it stands while it casts
    /// The wind-up. Its effects are a list.
    std::string IdleAnimation = col("IdleAnimation"), IdleEffect = col("IdleEffect");
    double IdleTime = col("IdleTime");
    std::string CasterAnimation = col("CasterAnimation");
    std::string CasterFrontEffect = col("CasterFrontEffect"), CasterBackEffect = col("CasterBackEffect");
    std::string ProjectileEffect = col("ProjectileEffect"); ///< a layout
    std::string TargetEffect = col("TargetEffect"), TargetEffect02 = col("TargetEffect02");
    std::string TargetEffect03 = col("TargetEffect03");
    /// Of the monster that the status is given to.
    std::string BuffStartAnimation = col("BuffStartAnimation"), BuffAnimation = col("BuffAnimation");
    std::string BuffEndAnimation = col("BuffEndAnimation");
    std::string Icon = col("Icon");
};

/// The file of an armature. Some folders end in a slash.
std::string armatureFile(std::string_view folder, std::string_view name);

enum class EffectType { None, Once, Loop };
/// Where an effect sits on its host.
enum class AttachPlace { None, Top, Center, Bottom, Bone, Shadow };

/// An effect that is played by its id. An id of at most one character means none.
struct EffectRow {
    std::string ID = col("ID");
    std::string Path = col("Path"), Name = col("Name"); ///< empty: the row only has a sound
    std::string file() const { return armatureFile(Path, Name); }
    EffectType Type = col("Type", {"", "Once", "Loop"});
    double Duration = col("Duration"); ///< seconds that a lasting one stays on a monster
    double DefaultScaleSize = col("DefaultScaleSize");
    bool Scale = col("Scale"); ///< whether the size of the monster counts, too
    AttachPlace AttachType = col("AttachType", {"", "Top", "Center", "Bottom", "Bone", "Shadow"});
    std::string AttachBone = col("AttachBone");
    std::string Zorder = col("Zorder");  ///< "Front"; anything else is behind the host
    bool Follow = col("Follow");         ///< whether it goes with a monster
    bool DebuffSort = col("DebuffSort"); ///< whether it stands in the row of marks above a tower
    /// Degrees on a monster that walks up, down, left or right.
    double RotateT = col("RotateT"), RotateB = col("RotateB");
    double RotateL = col("RotateL"), RotateR = col("RotateR");
    std::string SoundEvent = col("SoundEvent"); ///< frame event at which it sounds by itself
    std::string Sound = col("Sound");
    std::string soundFile() const { return text("music/", Sound, ".mp3"); }
    bool Isloop = col("Isloop"); ///< whether it sounds at every such event
};

enum class BlockKind { Plain, Interactive, Fortress, Trigger, Lever, Bomb, Spring, Rock };

/// Anything that stands on the cells of a map; a cell has 80 points a side. Times are milliseconds.
struct ObstacleRow {
    std::string ID = col("ID");
    BlockKind IsInteractionOrNot = col("IsInteractionOrNot");
    int Width = col("Width"), Height = col("Height");
    int GridNumber = col("GridNumber"); ///< cells

    int HP = col("HP"), HPperLevel = col("HPperLevel");
    double hp(double level) const { return HP + HPperLevel * level; }
    int GetGold = col("GetGold");
    int Drop = col("Drop");                       ///< percent for each cell
    int HpReply = col("HpReply");                 ///< percent that a monster heals by a bite
    int BossAttackTimes = col("BossAttackTimes"); ///< bites that it takes; 0: one
    int Damage = col("Damage");
    int DamageGrid = col("DamageGrid");   ///< blast: 2 is a square of 3 by 3 cells, else a cross of 5 by 5
    int AttackRange = col("AttackRange"); ///< cells
    int ActivationTime = col("ActivationTime"), CoolingTime = col("CoolingTime");
    std::string FriendlyArmy = col("FriendlyArmy"); ///< unit that it sets free
    std::string AfterSkill = col("AfterSkill");     ///< ground zone that it leaves; "0" is none

    std::string ModelID = col("ModelID"); ///< frame of a plain one, effect on a sealed tower, else armature
    std::string EffectPath = col("EffectPath");
    std::string file() const { return armatureFile(EffectPath, ModelID); }
    std::string IdleAct = col("IdleAct"), PlayerHitAct = col("PlayerHitAct");
    std::string TriggerIdle = col("TriggerIdle"), PlayerSkillAct = col("PlayerSkillAct");
    std::string CoolingAct = col("CoolingAct");
    std::string BossHitAct = col("BossHitAct"); ///< the number of the bite follows
    std::string Animation1 = col("Animation1"), HitEffect = col("HitEffect"); ///< effects of its beam
    std::string EffectPath1 = col("EffectPath1"); ///< folder of the figure Animation1, for the checker
    std::string Animation2 = col("Animation2");   ///< effect of a trap that goes off
};

/// A unit that an obstacle sets free. Times are milliseconds.
struct ObstacleUnitRow {
    std::string ID = col("ID");
    std::string ModelFile = col("ModelFile"), ModelID = col("ModelID");
    std::string file() const { return armatureFile(ModelFile, ModelID); }
    int AttRange = col("AttRange"); ///< cells
    int AttTimes = col("AttTimes"), AttInterval = col("AttInterval"), SustainTime = col("SustainTime");
    bool IsRanged = col("IsRanged");
    int AttType = col("AttType"); ///< only 3 hurts
    int MinTAtt = col("MinTAtt"), MaxTAtt = col("MaxTAtt");
    std::string Animation = col("Animation"), HitedAnimation = col("HitedAnimation"); ///< effects
    std::string BornArmature = col("BornArmature"), IdleArmature = col("IdleArmature");
    std::string AttArmature = col("AttArmature");
};

struct MonsterTables {
    Table<std::string, MonsterRow> MonsterCsv{"MonsterCsv"};
    Table<std::string, MonsterSkillRow> MonsterSkillCsv{"MonsterSkillCsv"};
    Table<std::string, EffectRow> MonsterEffectCsv{"MonsterEffectCsv"};
    Table<std::string, ObstacleRow> BlockCsv{"BlockCsv"};
    Table<std::string, ObstacleUnitRow> BlockInteraction{"BlockInteraction"};
};
