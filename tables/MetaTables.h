#pragma once
#include "tables/TowerTables.h"

/// What surrounds the battles: tasks and rewards, shops, player levels, rankings, the soldiers of legions,
/// sounds. Columns that nothing reads stay in the files only.

/// What a task, chest, login day or achievement pays.
enum class RewardType {
    None,
    Gold,
    Diamonds,
    Tower,
    ActivityPoints = Tower, ///< on activity tasks
    Tool,
    Stamina,
    TowerPieces,
    Equipment,
    Merit,
    Material,
    Pack, ///< of ShopPackageCsv
};

struct Reward {
    RewardType type;
    int count;
    std::string item; ///< empty where the type says it all
};

enum class TaskKind { Daily = 1, Activity = 3 };

/// Where the button of an activity task leads.
enum class JumpTarget { None, WorldMap, Characters, EventStages, Shop, EndlessRanking, Treasure, Stamina };

struct TaskRow {
    int TaskID = col("TaskID");
    TaskKind TaskSystem = col("TaskSystem");
    int TaskType1 = col("TaskType1");   ///< what counts
    int Condition1 = col("Condition1"); ///< how much of it
    int TaskType2 = col("TaskType2"), TaskType3 = col("TaskType3"), Condition2 = col("Condition2");
    Reward reward{col("RewardType"), col("RewardNumber"), col("RewardItemID")};
    std::string Start = col("Start"), Over = col("Over"); ///< first and last day, "2026/1/1"; or empty
    JumpTarget JumpMap = col("JumpMap");
};

/// A chest that opens with activity points; its key is their number as a text.
struct ActiveRewardRow {
    std::string ActivePoint = col("ActivePoint");
    std::array<Reward, 3> rewards{{{col("RewardType1"), col("RewardNum1"), col("RewardPropertyID1")},
                                   {col("RewardType2"), col("RewardNum2"), col("RewardPropertyID2")},
                                   {col("RewardType3"), col("RewardNum3"), col("RewardPropertyID3")}}};
};

struct DailyRewardRow {
    int Id = col("Id"); ///< the day
    Reward reward{col("RewardType"), col("RewardNumber"), col("ToolsID")};
};

struct AchievementRow {
    int GroupID = col("GroupID");
    int Level = col("Level"); ///< 1 to 3 within the group
    std::string AchievementID = col("AchievementID");
    int TaskType1 = col("TaskType1");   ///< what counts
    int Condition1 = col("Condition1"); ///< how much of it
    int AchievementType2 = col("AchievementType2"), AchievementType3 = col("AchievementType3");
    Reward reward{col("RewardType"), col("RewardNumber"), col("RewardItemID")};
};

enum class GoodsType { Diamonds = 1, Gold, ToolPack, Tool, Equipment = 6, Material, Tower, TowerPieces };
enum class PriceType { Diamonds = 1, Gold, Money };
enum class BonusGoods { None, Diamonds, Stamina = 5 };
enum class Promotion { None, Discount, EndDate, DiscountAndEndDate, FirstPurchase, Limited };

/// Something to buy, of the shop, the promotions or the gift packs. Members that a table lacks are 0 or
/// empty.
struct GoodsRow {
    std::string ID = col("ID");
    int queue = col("queue", 0);
    GoodsType BuyType = col("BuyType");
    int BuyNumber = col("BuyNumber");
    std::string ToolsID = col("ToolsID"); ///< the item; packs are in ShopPackageCsv
    BonusGoods GiftType = col("GiftType", BonusGoods::None);
    int GiftNumber = col("GiftNumber");
    PriceType UseType = col("UseType");
    int UseNumber = col("UseNumber");
    int UnLock = col("UnLock", 0); ///< locked until the lesson of this level
    std::string Image = col("Image", "");
    bool view = col("view", false); ///< whether it is never shown

    Promotion Promotions = col("Promotions", Promotion::None);
    int Restriction = col("Restriction", 0); ///< purchases allowed,
    int Refresh = col("Refresh", 0);         ///< 1 each day, 2 once and for all
    std::string Discount = col("Discount", "");
    std::string StartTime = col("StartTime", ""), OverTime = col("OverTime", "");
    /// Whether it vanishes once it is sold out.
    bool vanishes() const {
        return Promotions == Promotion::FirstPurchase || Promotions == Promotion::Limited;
    }
};

enum class PackItemType {
    None,
    Gold,
    Diamonds,
    Tool,
    Stamina,
    Tower,
    TowerPieces,
    Equipment, ///< perhaps with a level, see unpackEquip()
    Material,
};

struct PackItem {
    PackItemType type;
    std::string id;
    int count;
};

struct ShopPackageRow {
    std::string PackageID = col("PackageID");
    std::array<PackItem, 5> items{{{col("Type1"), col("Tools1ID"), col("Tools1Number")},
                                   {col("Type2"), col("Tools2ID"), col("Tools2Number")},
                                   {col("Type3"), col("Tools3ID"), col("Tools3Number")},
                                   {col("Type4"), col("Tools4ID"), col("Tools4Number")},
                                   {col("Type5"), col("Tools5ID"), col("Tools5Number")}}};
};

/// How the stores know something that is sold for money.
struct ChargePointRow {
    std::string GoodID = col("GoodID");
    std::string Point = col("Point"); ///< goods of one price share it
    int Payment = col("Payment");
};

enum class DrawPrice { Money = 3, Item = 4 };

/// A draw of the treasure hunt.
struct TreasureRow {
    std::string ID = col("ID");
    int LotteryType = col("LotteryType"); ///< 1 for coupons, 2 for money
    int Type = col("Type");               ///< 1 single, 2 ten draws
    DrawPrice CostType = col("CostType");
    std::string CostID = col("CostID");
    int CostCount = col("CostCount");
    std::string ToolPackID = col("ToolPackID"); ///< pool of the server
};

struct EnergyPriceRow {
    int Times = col("Times");
    int Price = col("Price");
    int EnergyAdd = col("EnergyAdd");
};

/// The n-th purchase of stamina on a day; null when there are no more.
const EnergyPriceRow* staminaOffer(int n);

struct RoleExpRow {
    int ItemLevel = col("ItemLevel");
    int ExpRequired = col("ExpRequired"); ///< to get from this level to the next
};

struct PlayerLevel {
    int level;
    int inside;   ///< experience since the level began
    int required; ///< what the level takes
};

/// The level of a player with so much experience in all. Beyond the last level that one is full.
PlayerLevel playerLevel(int experience);
/// One point short of what would complete the last level; no player has more.
int mostExperience();
/// The last level, of players and so of their heroes.
int highestLevel();

/// What a band of the daily PVP ranking pays.
struct PvpRankRow {
    int RankingTag1 = col("RankingTag1"), RankingTag2 = col("RankingTag2"); ///< both within the band
    Cols<int, 3> AttachmentID{"AttachmentID"};                              ///< PrizeCodes::rank
    Cols<std::string, 3> ToolsID{"ToolsID"};
    Cols<int, 3> AttachmentNum{"AttachmentNum"};
};

/// The band of a rank from 1 to the last one that is paid.
const PvpRankRow& pvpRankBand(int rank);
int lastPvpRank();

/// A tier of the PVP reward list, as it is shown.
struct PvPDanRow {
    std::string Template = col("Template");
    std::string DanTag1 = col("DanTag1"), DanTag2 = col("DanTag2");
};

/// The soldiers of a lord, by the id of the lord's tower.
struct CorpsRow {
    std::string ID = col("ID");
    int Type = col("Type");
    AttackType AtkType = col("AtkType");
    Growth Hp{col("Hp"), col("HPPer")};
    Growth PAttack{col("PAttack"), col("PAttackPer")}, MAttack{col("MAttack"), col("MAttackPer")};
    Growth PDefence{col("PDefence"), col("PDefencePer")}, MDefence{col("MDefence"), col("MDefencePer")};
    Growth Crit{col("Crit"), col("CritPer")}, Hit{col("Hit"), col("HitPer")};
    Growth CP{col("BaseCP"), col("CP")}; ///< might
    int BroNumber = col("BroNumber");    ///< soldiers
    const Growth& attack() const { return AtkType == AttackType::Physical ? PAttack : MAttack; }
};

/// What soldiers wear in a band of corps levels.
struct CorpsEquipRow {
    int LevelStart = col("LevelStart"), LevelEnd = col("LevelEnd"); ///< above the first, up to the last
    int Type = col("Type");
    std::string BaseWeapon = col("BaseWeapon"), BaseOffWeapon = col("BaseOffWeapon");
    std::string BaseHat = col("BaseHat");
};

/// The equipment of the soldiers of a type of tower, for a corps level from 1 to 90.
const CorpsEquipRow& corpsEquip(int type, int corpsLevel);

struct CorpsExpRow {
    int CorpsLevel = col("CorpsLevel");
    int LevelExp = col("LevelExp"); ///< gold that raises a corps from this level to the next
};

struct AudioRow {
    std::string id = col("id");
    std::string Path = col("Path");
};

/// Parts of random player names: one of each column makes a name.
struct NameRow {
    std::string FirstName = col("FirstName"), MidName = col("MidName"), LastName = col("LastName");
    std::string EnglishFirst = col("EnglishFirst"), EnglishLast = col("EnglishLast");
};

/// What a band of the endless ranking pays.
struct EndlessRankRow {
    int ID = col("ID");
    int RankingType = col("RankingType"); ///< 1 by place, 2 by per cent of the players:
    int RankingTag1 = col("RankingTag1"), RankingTag2 = col("RankingTag2");
    Cols<int, 3> AttachmentType{"AttachmentType"}; ///< PrizeCodes::endless
    Cols<std::string, 3> ToolsID{"ToolsID"};
    Cols<int, 3> AttachmentNum{"AttachmentNum"};
    std::string MailTemplate = col("MailTemplate");
};

struct MetaTables {
    Table<int, TaskRow> TaskCsv{"TaskCsv"};
    Table<std::string, ActiveRewardRow> ActiveRewardCsv{"ActiveRewardCsv"};
    Table<int, DailyRewardRow> DailyRewardCsv{"DailyRewardCsv"};
    PairTable<AchievementRow> AchievementCsv{"AchievementCsv", {"GroupID", "Level"}};

    Table<std::string, GoodsRow> NormalShop{"NormalShop"}, SalesShop{"SalesShop"}, GiftPackCsv{"GiftPackCsv"};
    Table<std::string, ShopPackageRow> ShopPackageCsv{"ShopPackageCsv"};
    Table<std::string, ChargePointRow> ChargePointCsv{"ChargePointCsv"};
    Table<std::string, TreasureRow> Treasure{"Treasure"};
    Table<int, EnergyPriceRow> EnergyPrice{"EnergyPrice"};

    Table<int, RoleExpRow> RoleExp{"RoleExp"};
    ListTable<PvpRankRow> PvpRank{"PvpRank"};
    Table<std::string, PvPDanRow> PvPDanCsv{"PvPDanCsv"};

    Table<std::string, CorpsRow> Corps{"Corps"};
    PairTable<CorpsEquipRow> CorpsEquip{"CorpsEquip"}; ///< by type and LevelStart
    Table<int, CorpsExpRow> CorpsExp{"CorpsExp"};

    Table<std::string, AudioRow> AudioCsv{"AudioCsv"};
    ListTable<NameRow> NameCsv{"NameCsv"};
    Table<int, EndlessRankRow> EndlessRank{"EndlessRank"};
};
