#pragma once
#include "tables/TowerTables.h"

/// Equipment: its chains, stats by level, recipes and looks; and the materials that recipes use up.
/// Columns that nothing reads stay in the file only.

/// One input of a recipe.
struct EquipInput {
    enum Kind { None, Equipment, Material };
    std::string id;
    Kind kind;
    int count;
};

/// How far a piece has come with its experience.
struct EquipProgress {
    int level;
    int inside;   ///< experience since the level began; all of it once the last level is complete
    int required; ///< what the level takes
};

/// A piece of equipment. The 17 pieces of a class and slot form a chain of ten steps. After the third it
/// forks into two branches, which differ in look and skill.
struct EquipRow {
    std::string ID = col("ID");     ///< see equipID()
    int Class = col("Class");       ///< the type of tower that wears it
    int Slot = col("Slot");         ///< 1 main hand, 2 off-hand, 3 hat
    int Star = col("Star");         ///< quality 1 to 4
    int UserStar = col("UserStar"); ///< step 1 to 10
    int MaxLevel = col("MaxLevel");
    int Sort = col("Sort");
    std::string EquipProto = col("EquipProto"); ///< the first piece of its star and branch

    std::string NextEquip = col("NextEquip");
    /// What it can be advanced into: one piece, two at the fork, none at the end.
    std::vector<const EquipRow*> targets() const;
    /// The same step and branch one star higher; the piece itself where there is none.
    const EquipRow& oneStarUp() const;

    Growth PAttack{col("PAttack"), col("PAttackPer")}, MAttack{col("MAttack"), col("MAttackPer")};
    Growth CP{col("CP"), col("CPPer")};                            ///< might
    Growth Hit{col("Hit"), col("HitPer")}, Speed{col("Speed"), 0}; ///< speed is only shown
    Growth Crit{col("Crit"), col("CritPer")}, PDefence{col("PDefence"), col("PDefencePer")};
    Growth Hp{col("Hp"), col("HPPer")}, MDefence{col("MDefence"), col("MDefencePer")};
    const Growth& attack() const { return PAttack.base > 0 ? PAttack : MAttack; }
    /// Besides attack and might, each slot gives two stats of its own.
    const Growth& firstStat() const { return Slot == 1 ? Hit : Slot == 2 ? Crit : Hp; }
    const Growth& secondStat() const { return Slot == 1 ? Speed : Slot == 2 ? PDefence : MDefence; }
    EquipProgress progress(int experience) const;
    /// Of two pieces for the same slot, the one with the greater rank is put on.
    auto rank(int level) const { return std::tuple(Star, level, UserStar); }

    /// What it is made from; the first input is the piece that is advanced.
    std::array<EquipInput, 3> inputs{{{col("Material"), col("MaterialType1"), col("MNumbers1")},
                                      {col("Material2"), col("MaterialType2"), col("MNumbers2")},
                                      {col("Material3"), col("MaterialType3"), col("MNumbers3")}}};
    int SellPrice = col("SellPrice");

    std::string ItemShow = col("ItemShow"); ///< icon, a frame of iconAtlas()
    std::string ModelID = col("ModelID");   ///< what the character wears
    std::string iconAtlas() const { return text("tower/", towerID(Class, 1), "/icon.plist"); }

    std::string Skill = col("Skill");
    std::string WeaponEffectName = col("WeaponEffectName"); ///< plays on the character with its basic attack
    std::string BulletEffectName = col("BulletEffectName"); ///< projectile of the basic attack
    double BulletSpeed = col("BulletSpeed");                ///< seconds for each cell
    bool CanAttack = col("CanAttack");
    /// Whether a character of this build level strikes with its off-hand, this piece, too.
    bool doubleAttack(int buildLevel) const { return CanAttack && buildLevel > 1; }
};

/// What a weapon effect plays with a basic attack, whose animation ends in the direction: "BasicAttack_LT_1".
std::string weaponAnimation(bool doubleAttack, std::string_view direction, int buildLevel);

/// The id of a step of a chain: equipID(12, 1, 5, 2) is "12B1S3T2_1", class 12, slot 1, star 3, branch 2.
/// The first three steps have no second branch.
std::string equipID(int type, int slot, int step, int branch);

/// The piece that a shard, such as "12B1S3T2_pi", is part of; null when the id is no such shard.
const EquipRow* shardEquip(std::string_view shardID);

/// Packs name equipment with a level: "4B1S2T1L9" is the piece "4B1S2T1" at level 9. Without one it is 1.
struct PackedEquip {
    std::string ID;
    int level;
};
PackedEquip unpackEquip(std::string_view entry);

struct EquipExpRow {
    int ItemLevel = col("ItemLevel");
    int ExpRequired = col("ExpRequired"); ///< to get from this level to the next
    int TotalExp = col("TotalExp");       ///< with which the next level begins
};

/// The experience with which a level begins.
int equipExperience(int level);

/// How much more experience a piece can take while its tower has this level.
int experienceRoom(int experience, int towerLevel);

/// How many a player holds of an input: stored pieces, without the one that is advanced, or materials.
using HeldInputs = std::function<int(const EquipInput&)>;

/// Whether a piece can be advanced into the target: the other two inputs are held.
bool holdsInputs(const EquipRow& target, const HeldInputs& held);

/// Whether a worn piece can be advanced. At the fork only the first branch counts.
bool canCombine(const EquipRow& worn, const HeldInputs& held);

/// Whether a worn piece can be advanced into any target, after making the pieces that are missing.
bool needShowCombineEffect(const EquipRow& worn, const HeldInputs& held);

enum class MaterialType { Shard = 1, Generic };

struct MaterialRow {
    std::string ID = col("ID");
    MaterialType Type = col("Type");
    int Star = col("Star");
    std::string ModelID = col("ModelID"); ///< icon; a shard shows that of its equipment
    int SellPrice = col("SellPrice");
};

struct EquipTables {
    Table<std::string, EquipRow> EquipCsv{"EquipCsv"};
    Table<int, EquipExpRow> EquipExp{"EquipExp"};
    Table<std::string, MaterialRow> Material{"Material"};
};
