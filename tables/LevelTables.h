#pragma once
#include "tables/Table.h"

/// Levels: what opens them, what they cost, ask and pay; and what all battles share.
/// Columns that nothing reads stay in the files only.

/// The drops of a level as its columns name them; a text of one character names none and becomes empty.
std::array<std::string, 3> dropsIn(std::array<std::string, 3> columns);

enum class TollgateType { Normal = 0, Test = 3, Time = 4, Castle = 5, CastleAndOniongrid = 6 };

/// A level. Numbers that are written as texts stay texts.
struct TollgateRow {
    int ID = col("ID");
    TollgateType Classification = col("Classification");
    int TollgateTap = col("TollgateTap"); ///< tab 1 to 3
    std::string MapID = col("MapID");
    std::string Unlock = col("Unlock");

    int InitGold = col("InitGold");
    int runOut = col("runOut");   ///< life of the goal
    int TimeOut = col("TimeOut"); ///< seconds on the clock
    double ObstacleHP = col("ObstacleHP");
    int MaxDrop = col("MaxDrop");
    int ExpectationsCombat = col("ExpectationsCombat"); ///< 0 on levels without a recommended might
    std::string MusicID = col("MusicID"), BossMusicID = col("BossMusicID");
    std::string Information = col("Information"); ///< title of an event that has no text TollgateName_ID

    int CostStrength = col("CostStrength");
    int Restrictions = col("Restrictions"), ExtraTimes = col("ExtraTimes"); ///< plays a day
    int Money = col("Money"), RoleExp = col("RoleExp"), EquipExp = col("EquipExp");
    std::array<std::string, 3> NormalDrop = dropsIn(Cols<std::string, 3>("NormalDrop")); ///< or empty
    Cols<int, 3> Probability{"Probability"};                                             ///< out of 10000
    std::string SweepDrop = col("SweepDrop"), SweepPro = col("SweepPro");

    Cols<std::string, 3> Mission{"Mission"};
    Cols<std::string, 3> MissionProp1{"Mission", "Prop1"}, MissionProp2{"Mission", "Prop2"};
    Cols<std::string, 3> Bonuses{"Bonuses"};
    Cols<std::string, 3> BonusesProp1{"Bonuses", "Prop1"}, BonusesProp2{"Bonuses", "Prop2"};
    double ShiftX = col("ShiftX"), ShiftY = col("ShiftY"); ///< of the avatar on the map

    /// The levels that need a star before this one opens; none when it is open from the start.
    std::vector<int> levelsToClear() const;

    struct SweepItem {
        std::string tool;
        int count, chance; ///< chance out of 10000
    };
    std::vector<SweepItem> sweepItems() const;
};

/// The id alone tells the kind of a level.
inline bool isNormalLevel(int id) { return id < 2000; }
inline bool isHardLevel(int id) { return id > 2000 && id < 10000; }
inline bool isEndlessLevel(int id) { return id > 10000 && id < 20000; }
inline bool isEventLevel(int id) { return id > 20000; }
inline constexpr int ENDLESS_LEVEL = 10001;
/// The number that players see: hard level 2007 is 7.
inline int getTollgateIndex(int id) { return id > 2000 ? id - 2000 : id; }

/// Levels are played once they have waves; the endless ones make up theirs. Others are only sketched.
bool isPlayed(int id);
/// The last normal one that is played.
int lastNormalLevel();

inline constexpr int LEVELS_OF_A_WORLD = 30;
/// The world of a normal or hard level, counted from 1.
inline int worldOf(int id) { return (getTollgateIndex(id) - 1) / LEVELS_OF_A_WORLD + 1; }
/// Whether it is the first normal level of its world.
inline bool beginsWorld(int id) { return isNormalLevel(id) && id % LEVELS_OF_A_WORLD == 1; }

enum class DropKind { Other, TowerPiece, Tower, Equipment, Material };

/// An item that levels drop.
struct TollgateDropRow {
    std::string ID = col("ID");
    DropKind IsPieces = col("IsPieces");
    std::string ModelID = col("ModelID"); ///< icon of the kind Other
    int Star = col("Star");
};

enum class PlayKind { Ordinary = 1, Extra = 2 };

/// Stamina for the plays of a day, by tab.
struct TollgateEnergyRow {
    int Type = col("Type");
    PlayKind Local = col("Local");
    int Times = col("Times");
    int Energy = col("Energy"), Energysweep = col("Energysweep");
};

/// Stamina for the next play, or the next sweep, of a level with so many plays left today.
int getCost(const TollgateRow& level, int remaining, bool sweep = false);
/// The same for the extra plays. They cost as much as the last ordinary one where no price is set.
int getExtraCost(const TollgateRow& level, int remaining, bool sweep = false);

/// What a star asks for. n, x and y are the level's parameters; a tower is named by its prototype.
enum class MissionType {
    None,
    ClearInTime, ///< win against the clock
    Clear,
    ClearCastle,
    ClearBlocks,    ///< destroy every plain obstacle
    UseFever,       ///< n times
    UseBlocks,      ///< set off n interactive obstacles
    NextWaveGold,   ///< earn n gold by calling waves early
    FullLife,       ///< win with the goal unhurt
    MaxTowers,      ///< build n towers at most
    MaxTowersOf,    ///< build tower x n times at most
    TowersAtTop,    ///< have n towers of the id x at build level 3
    OnlyTowers,     ///< build x and y only
    NotTower,       ///< never build x
    NeitherTower,   ///< build neither x nor y
    LifeLeft,       ///< win with more than n life
    TimeLeft,       ///< win with n seconds left
    UpgradeTowers,  ///< n times
    Score,          ///< n points
    SerialKill,     ///< a streak of n kills
    KillsInTime,    ///< y kills within x seconds
    UseTowerSkills, ///< n times
};

struct MissionRow {
    std::string ID = col("ID"); ///< empty for no objective
    MissionType type = col("type");
    bool Progress = col("Progress"); ///< whether its progress is shown
    std::string picture = col("picture");
};

enum class BonusType { FullLife = 1, ClearBlocks, TimeLeft, AllStars, MaxTowersOf };
enum class BonusReward { Gold = 1, Diamonds = 2, Tool = 4 };

struct BonusRow {
    std::string ID = col("ID");
    BonusType type = col("type");
    BonusReward Bonustype = col("Bonustype");
    int Bonuscount = col("Bonuscount");
    std::string BonusToolID = col("BonusToolID");
    std::string picture = col("picture");
};

/// What a road square gives the tower on it.
enum class RoadGridType { PAttack = 1, MAttack, Speed, Power, Crit, Gold, Price, Attack };

struct RoadGridRow {
    std::string GridID = col("GridID");
    RoadGridType Type = col("Type");
    int TypeLevel = col("TypeLevel");
    double Effect = col("Effect");
    std::string RoadEffect = col("RoadEffect"), TowerEffect = col("TowerEffect");
    std::string WordEffect = col("WordEffect");
};

/// What a tool does in battle; others do nothing there.
enum class ToolType { None = 0, Freeze = 7, Slow = 9 };

struct ToolRow {
    std::string toolID = col("toolID");
    ToolType toolType = col("toolType");
    double toolEff1 = col("toolEff1"); ///< change of speed, -0.5 is half; experience of a weapon oil
    double toolEff2 = col("toolEff2"); ///< seconds that it lasts
    double cd = col("cd");
    int toolStars = col("toolStars");
    std::string photo = col("photo");
    std::string winEff = col("winEff"), path = col("path"); ///< armature over the whole screen, its folder
    std::string debuffEff = col("debuffEff");
    std::string NameKey = col("NameKey"), ExplanationKey = col("ExplanationKey"); ///< message keys

    /// Whether it gives experience to equipment.
    bool isOil() const { return toolType == ToolType::None && toolEff1 > 0; }
};

struct SerialKillRow {
    int Stage = col("Stage");
    double Time = col("Time");                ///< seconds until the bar is empty
    int MonsterNumber = col("MonsterNumber"); ///< kills that open the next stage
    double Bonues = col("Bonues");            ///< factor on the score of kills
};

/// An award for many kills.
struct KilltypeRow {
    std::string ID = col("ID");
    int unitType = col("unitType"), killType = col("killType");
    int timeType = col("timeType"); ///< window in seconds; 0 one fever, below 0 the whole battle
    int Number = col("Number");
    int BasicReward = col("BasicReward"), ExtraReward = col("ExtraReward");

    /// Whether a kill counts. Units: 1 monster, 2 obstacle. Kinds: 1 attack, 2 tower skill, 4 obstacle, and
    /// 5, bombs and tools, is both 1 and 4.
    bool counts(int unit, int kind) const { return unitType & unit && killType & kind; }
    /// Score for so many kills.
    int reward(int kills) const { return BasicReward + (kills - Number) * ExtraReward; }
};

struct KillDropLevelRow {
    int Stage = col("Stage");
    int StageKillNum = col("StageKillNum"); ///< kills until an item falls
    std::string QualityArray = col("QualityArray"), QualityRates = col("QualityRates");

    /// Quality of the item for a random number in [0, 1).
    int drawQuality(double random) const;
};

/// An item that falls for a kill streak.
struct KillPropRow {
    std::string ID = col("ID");
    int Quality = col("Quality");
    int Unlock = col("Unlock");
    std::string UseType = col("UseType"), EffectType = col("EffectType"), TargetType = col("TargetType");
    double EffectData = col("EffectData");
    double DisplayTime = col("DisplayTime"); ///< seconds of its fall
    std::string ModelID = col("ModelID");
    std::string UseEffect = col("UseEffect"), LineEffect = col("LineEffect"),
                ClickEffect = col("ClickEffect");
    double LineTime = col("LineTime");
    int Sort = col("Sort"); ///< place in the handbook, 0 is not shown
};

/// The items that can fall for a quality once this level is unlocked (hard levels count by their index).
/// When none is open yet, those of the next lower quality that has some.
std::vector<const KillPropRow*> openKillProps(int quality, int lastUnlocked);

/// The items that the handbook shows, by family and in its order.
std::vector<std::vector<const KillPropRow*>> killPropFamilies();

/// The constants of all battles; the only row has the key 1.
struct GlobalRow {
    double GridWidth = col("GridWidth"), GridHeight = col("GridHeight");
    double PowerHit = col("PowerHit"), PowerKill = col("PowerKill");
    int TipsNumber = col("TipsNumber");
    double FeverMaxNumber = col("FeverMaxNumber");
    double FeverLastTime = col("FeverLastTime"); ///< seconds that a third of the meter burns
    double FeverSpeed = col("FeverSpeed");
    double FeverNextWave = col("FeverNextWave");
    double FeverKillNormal = col("FeverKillNormal"), FeverKillElite = col("FeverKillElite");
    double FeverKillBoss = col("FeverKillBoss");
    double ShinyPercent = col("ShinyPercent"); ///< chain lightning of the fever: chance, targets, damage
    int ShinyNumbers = col("ShinyNumbers");
    double ShinyDamge = col("ShinyDamge");
    std::string ShinyEffect = col("ShinyEffect"), HitEffect = col("HitEffect");
    std::string TowerEffect = col("TowerEffect");
};

struct LevelTables {
    Table<int, TollgateRow> TollgateScv{"TollgateScv"};
    Table<std::string, TollgateDropRow> TollgateDrop{"TollgateDrop"};
    Table<int, TollgateEnergyRow> TollgateEnergy{"TollgateEnergy"};
    Table<std::string, MissionRow> MissionCsv{"MissionCsv"};
    Table<std::string, BonusRow> BonusCsv{"BonusCsv"};
    Table<std::string, RoadGridRow> RoadGridConfig{"RoadGridConfig"};
    Table<std::string, ToolRow> ToolCsv{"ToolCsv"};
    Table<int, SerialKillRow> SerialKillCsv{"SerialKillCsv"};
    Table<std::string, KilltypeRow> KilltypeCsv{"KilltypeCsv"};
    Table<int, KillDropLevelRow> KillDropLevelCsv{"KillDropLevelCsv"};
    Table<std::string, KillPropRow> KillPropCsv{"KillPropCsv"};
    Table<int, GlobalRow> globalCsv{"globalCsv"};
};

/// Stages past the last row stay in it.
template <class Row> const Row& stageRow(const Table<int, Row>& stages, int stage) {
    return stages.at(std::min(stage, int(stages.size())));
}
