#include "tests/LoadedTables.h"

#include <gmock/gmock.h>

TEST(Tables, AreNeverEmpty) {
    for (const AnyTable* table : tables().all()) EXPECT_GT(table->size(), 0u) << table->name();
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
