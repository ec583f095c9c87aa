#pragma once
#include "tables/StatusKind.h"
#include "tables/Table.h"

/// The characters, which players build as towers: stats and prices, pieces, bonds, and whom they counter.
/// Columns that nothing reads stay in the files only.

/// A stat that grows by the same amount with each level.
struct Growth {
    double base, perLevel;
    double at(int level) const { return base + perLevel * (level - 1); }
};

enum class AttackType { Physical = 1, Magic = 2 };

/// One of the ten steps of a character's evolution.
struct TowerRow {
    std::string ID = col("ID");
    int Type = col("Type");           ///< the character, counted from 1
    int TypeLevel = col("TypeLevel"); ///< step 1 to 10
    int Level = col("Level");         ///< quality 1 to 4
    int Sort = col("Sort");
    std::string Prototype = col("Prototype");       ///< the first step; stands for the whole character
    std::string UpgradeTower = col("UpgradeTower"); ///< the next step, empty at the last

    Growth Hp{col("Hp"), col("HPPer")};
    Growth PAttack{col("PAttack"), col("PAttackPer")}, MAttack{col("MAttack"), col("MAttackPer")};
    Growth PDefence{col("PDefence"), col("PDefencePer")}, MDefence{col("MDefence"), col("MDefencePer")};
    Growth Hit{col("Hit"), col("HitPer")}, Crit{col("Crit"), col("CritPer")};
    Growth CP{col("CP"), col("CPPer")}; ///< might
    AttackType AtkType = col("AtkType");
    const Growth& attack() const { return AtkType == AttackType::Physical ? PAttack : MAttack; }

    int NormalPrice = col("NormalPrice"), Upgrade1 = col("Upgrade1"), Upgrade2 = col("Upgrade2");
    double TowerCD = col("TowerCD"); ///< seconds until the next one can be built
    /// Battle gold from this build level to the next; out of reach at the last.
    int upgradePrice(int buildLevel) const {
        return buildLevel == 1 ? Upgrade1 : buildLevel == 2 ? Upgrade2 : 1'000'000;
    }

    std::string UpgradeMaterial = col("UpgradeMaterial");       ///< its pieces:
    int UpgradeMaterialNumbers = col("UpgradeMaterialNumbers"); ///< to reach the next step,
    int MadeUp = col("MadeUp");                                 ///< to recruit it (first step only),
    int RegetTowerPieces = col("RegetTowerPieces");             ///< given for a second one
    std::array<std::string, 3> BaseEquip{col("BaseWeapon"), col("BaseOffWeapon"), col("BaseHat")};
    Cols<std::string, 5> Fate{"Fate"};

    std::string ModelFile = col("ModelFile"), ModelID = col("ModelID"), IconTower = col("IconTower");
    std::string BackColor = col("BackColor"), Color = col("Color");
    double AtkTime = col("AtkTime");     ///< seconds of the attack animation
    double MoveSpeed = col("MoveSpeed"); ///< seconds to walk one cell
    int BulletType = col("BulletType");  ///< 1 hurts roped monsters more
};

/// All characters: the types from 1 on.
std::ranges::iota_view<int, int> heroTypes();

/// The id of a character's step; steps above the last count as the last.
std::string towerID(int type, int step);

struct TowerPieceRow {
    std::string ID = col("ID");
    std::string Compose = col("Compose"); ///< the character
    std::string ModelID = col("ModelID");
    int Sort = col("Sort");
};

struct TowerUpgradeRow {
    int TowerCost = col("TowerCost");
};

/// Gold that raises a tower from this level to the next.
int getUpgradeCost(int level);

enum class FateType { Characters = 1, Equipment = 2 };

/// A bond: the stats that it raises once the player owns all its characters, or the character in
/// EffectTowerList wears all its equipment.
struct FateRow {
    std::string ID = col("ID");
    FateType Type = col("Type");
    std::string EffectTowerList = col("EffectTowerList");
    Cols<std::string, 5> Tower{"Tower"};
    Cols<std::string, 3> Equip{"Equip"};
    Cols<std::string, 2> Prop{"Prop"};
    Cols<double, 2> Number{"Number"}; ///< per cent
};

/// What a type of tower does to monsters with a trait.
struct RestrainRow {
    double Damage = col("Damage"); ///< traits 1 to 6: damage factor; 101: seconds more; 301: chance
    StatusKind BuffProperty = statusNamed(col("BuffProperty")); ///< the status that they end
};

/// The types of towers that counter a trait, ascending.
std::vector<int> counterTypes(int trait);

/// How much of each stat one point of the chart stands for, in one of its ten bands.
struct RadarChartRow {
    int Attack = col("Attack"), MAttack = col("MAttack");
    int PDefenceLevel = col("PDefenceLevel"), MDefenceLevel = col("MDefenceLevel");
    int CritLevel = col("CritLevel"), AntiCritLevel = col("AntiCritLevel"), HpLevel = col("HpLevel");
};

/// The chart value, 0 to 100, of an amount of a stat: radarValue(&RadarChartRow::Attack, 5000).
int radarValue(int RadarChartRow::*stat, double amount);

/// Nothing reads the talents yet.
struct TalentRow {
    std::string ID = col("ID");
};

struct TowerTables {
    Table<std::string, TowerRow> TowerCsv{"TowerCsv"};
    Table<std::string, TowerPieceRow> TowerPieces{"TowerPieces"};
    Table<int, TowerUpgradeRow> TowerUpgrade{"TowerUpgrade"};
    Table<std::string, FateRow> fateCsv{"fateCsv"};
    PairTable<RestrainRow> Restrain{"Restrain"}; ///< by trait and type of tower
    Table<int, RadarChartRow> RadarChart{"RadarChart"};
    Table<std::string, TalentRow> TalentCsv{"TalentCsv"};
};
