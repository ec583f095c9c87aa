#include "tests/LoadedTables.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

/// More may come at any time.
TEST(Tables, HaveAtLeastTheirRows) {
    const std::map<std::string_view, size_t> rows{
        {"RadarChart", 11},       {"NameCsv", 121},          {"ActiveRewardCsv", 5},
        {"TowerUpgrade", 60},     {"ChargePointCsv", 20},    {"BlockInteraction", 1},
        {"TollgateEnergy", 10},   {"Material", 244},         {"CorpsExp", 60},
        {"BlockCsv", 177},        {"EquipCsv", 765},         {"MonsterGroupCsv", 414},
        {"EndlessConfig", 251},   {"KillPropCsv", 20},       {"RoadGridConfig", 40},
        {"TollgateScv", 376},     {"TowerBuff", 677},        {"AchievementCsv", 111},
        {"PvpRank", 14},          {"ShopPackageCsv", 14},    {"GiftPackCsv", 4},
        {"AudioCsv", 11},         {"PvPDanCsv", 7},          {"TaskCsv", 64},
        {"globalCsv", 1},         {"TowerCsv", 150},         {"RoleExp", 60},
        {"KilltypeCsv", 10},      {"EnergyPrice", 8},        {"fateCsv", 38},
        {"KillDropLevelCsv", 6},  {"MonsterEffectCsv", 283}, {"ToolCsv", 17},
        {"EquipExp", 61},         {"InfinityChange", 3},     {"DailyRewardCsv", 14},
        {"EndlessRank", 6},       {"Treasure", 4},           {"MissionCsv", 22},
        {"MonsterSkillCsv", 63},  {"BonusCsv", 5},           {"NormalShop", 18},
        {"SalesShop", 12},        {"TowerPieces", 20},       {"TowerSkillCsv", 675},
        {"Corps", 200},           {"TollgateDrop", 266},     {"TalentCsv", 28},
        {"AfterSkill", 46},       {"SerialKillCsv", 41},     {"MonsterCsv", 149},
        {"Restrain", 22},         {"CorpsEquip", 90},        {"WaveCsv", 6758},
        {"LangHintCsv", 376},     {"LangEquipCsv", 1531},    {"LangTowerCsv", 1691},
        {"LangMonsterCsv", 296},  {"LangTaskCsv", 103},      {"LangAchievementCsv", 223},
        {"LangMaterialCsv", 699}, {"LangOtherCsv", 952},
    };
    std::map<std::string_view, size_t> found;
    for (const AnyTable* table : tables().all()) found[table->name()] = table->size();
    for (const auto& [table, least] : rows) EXPECT_GE(found[table], least) << table;
    EXPECT_GE(tables().WaveCsv.keys().size(), 190u);
}

namespace {
/// The texts that a column, or a list of columns, holds.
template <class Rows, class Column> std::vector<std::string> texts(const Rows& rows, Column column) {
    std::vector<std::string> result;
    for (const auto& row : rows) {
        const auto& value = std::invoke(column, row);
        if constexpr (std::is_convertible_v<decltype(value), std::string>)
            result.push_back(value);
        else
            result.insert(result.end(), value.begin(), value.end());
    }
    return result;
}
}

TEST(Tables, NameOnlyRowsThatExist) {
    const Tables& t = tables();
    const auto in = [](const auto& table) {
        return [&](const std::string& id) { return table.find(id) != nullptr; };
    };
    const auto hasText = [&](const std::string& key) { return t.LangOtherCsv.find(key, "EN").has_value(); };
    const struct {
        const char* column;
        std::vector<std::string> ids; ///< an empty one names nothing
        std::function<bool(const std::string&)> exists;
    } references[]{
        {"next step of a tower", texts(t.TowerCsv, &TowerRow::UpgradeTower), in(t.TowerCsv)},
        {"pieces of a tower", texts(t.TowerCsv, &TowerRow::UpgradeMaterial), in(t.TowerPieces)},
        {"first equipment of a tower", texts(t.TowerCsv, &TowerRow::BaseEquip), in(t.EquipCsv)},
        {"bond of a tower", texts(t.TowerCsv, &TowerRow::Fate), in(t.fateCsv)},
        {"drop of a level", texts(t.TollgateScv, &TollgateRow::NormalDrop), in(t.TollgateDrop)},
        {"projectile of equipment", texts(t.EquipCsv, &EquipRow::BulletEffectName), in(t.MonsterEffectCsv)},
        {"weapon of soldiers", texts(t.CorpsEquip, &CorpsEquipRow::BaseWeapon), in(t.EquipCsv)},
        {"off-hand of soldiers", texts(t.CorpsEquip, &CorpsEquipRow::BaseOffWeapon), in(t.EquipCsv)},
        {"hat of soldiers", texts(t.CorpsEquip, &CorpsEquipRow::BaseHat), in(t.EquipCsv)},
        {"soldiers of a tower", texts(t.TowerCsv, &TowerRow::ID), in(t.Corps)},
        {"contents of a gift pack", texts(t.GiftPackCsv, &GoodsRow::ToolsID), in(t.ShopPackageCsv)},
        {"name of a tool", texts(t.ToolCsv, &ToolRow::NameKey), hasText},
        {"explanation of a tool", texts(t.ToolCsv, &ToolRow::ExplanationKey), hasText},
        {"price of a draw", texts(t.Treasure, &TreasureRow::CostID), in(t.ToolCsv)},
        {"zone of a skill", texts(t.TowerSkillCsv, &TowerSkillRow::AfterSkill), in(t.AfterSkill)},
        {"hit of a skill", texts(t.TowerSkillCsv, &TowerSkillRow::MonsterHitedEffect),
         in(t.MonsterEffectCsv)},
        {"projectile of a skill", texts(t.TowerSkillCsv, &TowerSkillRow::BulletEffect),
         in(t.MonsterEffectCsv)},
        {"effect of a buff", texts(t.TowerBuff, &TowerBuffRow::SustainEffect), in(t.MonsterEffectCsv)},
        {"start of a buff", texts(t.TowerBuff, &TowerBuffRow::TriggerEffect), in(t.MonsterEffectCsv)},
        {"hit of a zone", texts(t.AfterSkill, &AfterSkillRow::MonsterHitedEffect), in(t.MonsterEffectCsv)},
    };
    for (const auto& [column, ids, exists] : references)
        for (const std::string& id : ids) EXPECT_TRUE(id.empty() || exists(id)) << column << ": " << id;
}

TEST(Tables, IndexWhatLevelsDrop) {
    const auto& levels = tables().DropTollgateMap;
    EXPECT_THAT(levels.at("T0101_pi"), ElementsAre(3, 15, 28, 40, 52, 65, 78));
    EXPECT_THAT(levels.at("DJ015"), ElementsAre(21002, 22002, 22002));
    EXPECT_FALSE(levels.contains("T1601_pi"));
    EXPECT_FALSE(levels.contains(""));
}
