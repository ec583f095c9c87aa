#include "tables/References.h"

#include "tables/Tables.h"

namespace {
/// Looks up what the columns of a row name, and keeps what is missing.
struct Finder {
    const AnyTable& from;
    std::vector<std::string>& missing;

    /// A cell may hold a list. Names of one character stand for none.
    void operator()(const char* column, std::string_view cell, const auto& table) {
        while (!cell.empty()) {
            const size_t end = std::min(cell.find(';'), cell.size());
            const std::string_view name = cell.substr(0, end);
            if (name.size() > 1 && !table.find(name))
                missing.push_back(
                    text(from.name(), ": ", column, " names ", name, ", which ", table.name(), " lacks"));
            cell.remove_prefix(std::min(end + 1, cell.size()));
        }
    }
    void operator()(const char* column, const auto& cells,
                    const auto& table) requires(!std::convertible_to<decltype(cells), std::string_view>) {
        for (const std::string& cell : cells) (*this)(column, cell, table);
    }
};
}

std::vector<std::string> missingRows(const Tables& all) {
    std::vector<std::string> missing;
    const auto look = [&](const auto& table, const auto& namesOf) {
        Finder find{table, missing};
        for (const auto& row : table) namesOf(row, find);
    };
    const auto& effects = all.MonsterEffectCsv;

    look(all.TowerCsv, [&](const TowerRow& row, Finder& find) {
        find("ID", row.ID, all.Corps);
        find("Prototype", row.Prototype, all.TowerCsv);
        find("UpgradeTower", row.UpgradeTower, all.TowerCsv);
        find("UpgradeMaterial", row.UpgradeMaterial, all.TowerPieces);
        find("a column of its first equipment", row.BaseEquip, all.EquipCsv);
        find("Fate", row.Fate, all.fateCsv);
    });
    look(all.fateCsv, [&](const FateRow& row, Finder& find) {
        find("EffectTowerList", row.EffectTowerList, all.TowerCsv);
        find("Tower", row.Tower, all.TowerCsv);
        find("Equip", row.Equip, all.EquipCsv);
    });
    look(all.EquipCsv, [&](const EquipRow& row, Finder& find) {
        find("EquipProto", row.EquipProto, all.EquipCsv);
        find("NextEquip", row.NextEquip, all.EquipCsv);
        for (const EquipInput& input : row.inputs)
            if (input.kind == EquipInput::Equipment)
                find("Material", input.id, all.EquipCsv);
            else if (input.kind == EquipInput::Material)
                find("Material", input.id, all.Material);
        find("Skill", row.Skill, all.TowerSkillCsv);
        find("WeaponEffectName", row.WeaponEffectName, effects);
        find("BulletEffectName", row.BulletEffectName, effects);
    });
    look(all.CorpsEquip, [&](const CorpsEquipRow& row, Finder& find) {
        find("BaseWeapon", row.BaseWeapon, all.EquipCsv);
        find("BaseOffWeapon", row.BaseOffWeapon, all.EquipCsv);
        find("BaseHat", row.BaseHat, all.EquipCsv);
    });

    look(all.TowerSkillCsv, [&](const TowerSkillRow& row, Finder& find) {
        find("TowerBuff", row.TowerBuff, all.TowerBuff);
        find("AfterSkill", row.AfterSkill, all.AfterSkill);
        find("WeaponEffName", row.WeaponEffName, effects);
        find("AttackEffect", row.AttackEffect, effects);
        find("BulletEffect", row.BulletEffect, effects);
        find("MonsterHitedEffect", row.MonsterHitedEffect, effects);
        find("SpecialHitedEffect", row.SpecialHitedEffect, effects);
        find("MonsterStatusChangeEffect", row.MonsterStatusChangeEffect, effects);
        find("SkillEffectChange", row.SkillEffectChange, effects);
    });
    look(all.TowerBuff, [&](const TowerBuffRow& row, Finder& find) {
        find("SustainEffect", row.SustainEffect, effects);
        find("TriggerEffect", row.TriggerEffect, effects);
    });
    look(all.AfterSkill, [&](const AfterSkillRow& row, Finder& find) {
        find("effectName", row.effectName, effects);
        find("MonsterHitedEffect", row.MonsterHitedEffect, effects);
        find("BulletEffect", row.BulletEffect, effects);
    });

    look(all.MonsterCsv,
         [&](const MonsterRow& row, Finder& find) { find("Skill", row.Skill, all.MonsterSkillCsv); });
    look(all.MonsterSkillCsv, [&](const MonsterSkillRow& row, Finder& find) {
        find("SummonID", row.SummonID, all.MonsterCsv);
        find("IdleEffect", row.IdleEffect, effects);
        find("CasterFrontEffect", row.CasterFrontEffect, effects);
        find("CasterBackEffect", row.CasterBackEffect, effects);
        find("TargetEffect", row.TargetEffect, effects);
        find("TargetEffect02", row.TargetEffect02, effects);
        find("TargetEffect03", row.TargetEffect03, effects);
    });
    look(all.BlockCsv, [&](const ObstacleRow& row, Finder& find) {
        find("FriendlyArmy", row.FriendlyArmy, all.BlockInteraction);
        find("AfterSkill", row.AfterSkill, all.AfterSkill);
        find("HitEffect", row.HitEffect, effects);
        find("Animation1", row.Animation1, effects);
        find("Animation2", row.Animation2, effects);
    });
    look(all.BlockInteraction, [&](const ObstacleUnitRow& row, Finder& find) {
        find("Animation", row.Animation, effects);
        find("HitedAnimation", row.HitedAnimation, effects);
    });

    look(all.TollgateScv, [&](const TollgateRow& row, Finder& find) {
        find("NormalDrop", row.NormalDrop, all.TollgateDrop);
        find("Mission", row.Mission, all.MissionCsv);
        find("Bonuses", row.Bonuses, all.BonusCsv);
    });
    for (const TollgateRow& level : all.TollgateScv)
        for (const WaveRow& row : all.WaveCsv.find(level.ID)) {
            Finder{all.WaveCsv, missing}("Name", row.Name, all.MonsterGroupCsv);
            if (const MonsterGroupRow* group = all.MonsterGroupCsv.find(row.Name))
                for (const MonsterRun& run : group->runs)
                    Finder{all.MonsterGroupCsv, missing}("MonsterID", run.id, all.MonsterCsv);
        }
    look(all.RoadGridConfig, [&](const RoadGridRow& row, Finder& find) {
        find("RoadEffect", row.RoadEffect, effects);
        find("TowerEffect", row.TowerEffect, effects);
        find("WordEffect", row.WordEffect, effects);
    });
    look(all.KillPropCsv, [&](const KillPropRow& row, Finder& find) {
        find("UseEffect", row.UseEffect, effects);
        find("LineEffect", row.LineEffect, effects);
        find("ClickEffect", row.ClickEffect, effects);
    });
    look(all.ToolCsv, [&](const ToolRow& row, Finder& find) { find("debuffEff", row.debuffEff, effects); });
    look(all.globalCsv, [&](const GlobalRow& row, Finder& find) {
        find("ShinyEffect", row.ShinyEffect, effects);
        find("HitEffect", row.HitEffect, effects);
        find("TowerEffect", row.TowerEffect, effects);
    });

    for (const auto* shop : {&all.NormalShop, &all.SalesShop, &all.GiftPackCsv})
        look(*shop, [&](const GoodsRow& row, Finder& find) {
            if (row.BuyType == GoodsType::ToolPack) find("ToolsID", row.ToolsID, all.ShopPackageCsv);
        });
    look(all.Treasure, [&](const TreasureRow& row, Finder& find) {
        if (row.CostType == DrawPrice::Item) find("CostID", row.CostID, all.ToolCsv);
    });
    const auto findPack = [&](const Reward& reward, Finder& find) {
        if (reward.type == RewardType::Pack) find("a reward", reward.item, all.ShopPackageCsv);
    };
    look(all.TaskCsv, [&](const TaskRow& row, Finder& find) { findPack(row.reward, find); });
    look(all.DailyRewardCsv, [&](const DailyRewardRow& row, Finder& find) { findPack(row.reward, find); });
    look(all.AchievementCsv, [&](const AchievementRow& row, Finder& find) { findPack(row.reward, find); });
    look(all.ActiveRewardCsv, [&](const ActiveRewardRow& row, Finder& find) {
        for (const Reward& reward : row.rewards) findPack(reward, find);
    });
    return missing;
}
