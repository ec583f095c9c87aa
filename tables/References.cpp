#include "tables/References.h"

#include "tables/Tables.h"

namespace {
/// Looks up what the cells of a row name, and keeps what is missing.
struct Finder {
    const AnyTable& from;
    std::vector<std::string>& missing;

    void operator()(const auto& table, const auto&... cells) { (find(table, cells), ...); }

private:
    /// A cell may hold a list. Names of one character stand for none.
    void find(const auto& table, std::string_view cell) {
        while (!cell.empty()) {
            const size_t end = std::min(cell.find(';'), cell.size());
            const std::string_view name = cell.substr(0, end);
            if (name.size() > 1 && !table.find(name))
                missing.push_back(text(from.name(), " names ", name, ", which ", table.name(), " lacks"));
            cell.remove_prefix(std::min(end + 1, cell.size()));
        }
    }
    void find(const auto& table,
              const auto& cells) requires(!std::convertible_to<decltype(cells), std::string_view>) {
        for (const std::string& cell : cells) find(table, cell);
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
        find(all.Corps, row.ID);
        find(all.TowerCsv, row.Prototype, row.UpgradeTower);
        find(all.TowerPieces, row.UpgradeMaterial);
        find(all.EquipCsv, row.BaseEquip);
        find(all.fateCsv, row.Fate);
    });
    look(all.fateCsv, [&](const FateRow& row, Finder& find) {
        find(all.TowerCsv, row.EffectTowerList, row.Tower);
        find(all.EquipCsv, row.Equip);
    });
    look(all.EquipCsv, [&](const EquipRow& row, Finder& find) {
        find(all.EquipCsv, row.EquipProto, row.NextEquip);
        for (const EquipInput& input : row.inputs)
            if (input.kind == EquipInput::Equipment)
                find(all.EquipCsv, input.id);
            else if (input.kind == EquipInput::Material)
                find(all.Material, input.id);
        find(all.TowerSkillCsv, row.Skill);
        find(effects, row.WeaponEffectName, row.BulletEffectName);
    });
    look(all.CorpsEquip, [&](const CorpsEquipRow& row, Finder& find) {
        find(all.EquipCsv, row.BaseWeapon, row.BaseOffWeapon, row.BaseHat);
    });

    look(all.TowerSkillCsv, [&](const TowerSkillRow& row, Finder& find) {
        find(all.TowerBuff, row.TowerBuff);
        find(all.AfterSkill, row.AfterSkill);
        find(effects, row.WeaponEffName, row.AttackEffect, row.BulletEffect, row.MonsterHitedEffect,
             row.SpecialHitedEffect, row.MonsterStatusChangeEffect, row.SkillEffectChange);
    });
    look(all.TowerBuff,
         [&](const TowerBuffRow& row, Finder& find) { find(effects, row.SustainEffect, row.TriggerEffect); });
    look(all.AfterSkill, [&](const AfterSkillRow& row, Finder& find) {
        find(effects, row.effectName, row.MonsterHitedEffect, row.BulletEffect);
    });

    look(all.MonsterCsv, [&](const MonsterRow& row, Finder& find) { find(all.MonsterSkillCsv, row.Skill); });
    look(all.MonsterSkillCsv, [&](const MonsterSkillRow& row, Finder& find) {
        find(all.MonsterCsv, row.SummonID);
        find(effects, row.IdleEffect, row.CasterFrontEffect, row.CasterBackEffect, row.TargetEffect,
             row.TargetEffect02, row.TargetEffect03);
    });
    look(all.BlockCsv, [&](const ObstacleRow& row, Finder& find) {
        find(all.BlockInteraction, row.FriendlyArmy);
        find(all.AfterSkill, row.AfterSkill);
        find(effects, row.HitEffect, row.Animation1, row.Animation2);
    });
    look(all.BlockInteraction,
         [&](const ObstacleUnitRow& row, Finder& find) { find(effects, row.Animation, row.HitedAnimation); });

    look(all.TollgateScv, [&](const TollgateRow& row, Finder& find) {
        find(all.TollgateDrop, row.NormalDrop);
        find(all.MissionCsv, row.Mission);
        find(all.BonusCsv, row.Bonuses);
    });
    for (const TollgateRow& level : all.TollgateScv) {
        const auto waves = all.WaveCsv.find(level.ID);
        if (!waves.empty() && !isEventLevel(level.ID) && !isEndlessLevel(level.ID)
            && std::ranges::count(level.Bonuses, ""))
            missing.push_back(text(all.TollgateScv.name(), " lacks bonuses of level ", level.ID));
        for (const WaveRow& row : waves) {
            Finder{all.WaveCsv, missing}(all.MonsterGroupCsv, row.Name);
            if (const MonsterGroupRow* group = all.MonsterGroupCsv.find(row.Name))
                for (const MonsterRun& run : group->runs)
                    Finder{all.MonsterGroupCsv, missing}(all.MonsterCsv, run.id);
        }
    }
    look(all.RoadGridConfig, [&](const RoadGridRow& row, Finder& find) {
        find(effects, row.RoadEffect, row.TowerEffect, row.WordEffect);
    });
    look(all.KillPropCsv, [&](const KillPropRow& row, Finder& find) {
        find(effects, row.UseEffect, row.LineEffect, row.ClickEffect);
    });
    look(all.ToolCsv, [&](const ToolRow& row, Finder& find) { find(effects, row.debuffEff); });
    look(all.globalCsv, [&](const GlobalRow& row, Finder& find) {
        find(effects, row.ShinyEffect, row.HitEffect, row.TowerEffect);
    });

    for (const auto* shop : {&all.NormalShop, &all.SalesShop, &all.GiftPackCsv})
        look(*shop, [&](const GoodsRow& row, Finder& find) {
            if (row.BuyType == GoodsType::ToolPack) find(all.ShopPackageCsv, row.ToolsID);
        });
    look(all.Treasure, [&](const TreasureRow& row, Finder& find) {
        if (row.CostType == DrawPrice::Item) find(all.ToolCsv, row.CostID);
    });
    const auto findPack = [&](const Reward& reward, Finder& find) {
        if (reward.type == RewardType::Pack) find(all.ShopPackageCsv, reward.item);
    };
    look(all.TaskCsv, [&](const TaskRow& row, Finder& find) { findPack(row.reward, find); });
    look(all.DailyRewardCsv, [&](const DailyRewardRow& row, Finder& find) { findPack(row.reward, find); });
    look(all.AchievementCsv, [&](const AchievementRow& row, Finder& find) { findPack(row.reward, find); });
    look(all.ActiveRewardCsv, [&](const ActiveRewardRow& row, Finder& find) {
        for (const Reward& reward : row.rewards) findPack(reward, find);
    });

    const auto countFrom = [&](int first, const auto& rows) {
        for (int number = first; number < first + int(rows.size()); ++number)
            if (!rows.find(number)) missing.push_back(text(rows.name(), " lacks number ", number));
    };
    countFrom(0, all.EquipExp);
    countFrom(1, all.RoleExp);
    countFrom(1, all.TowerUpgrade);
    countFrom(1, all.CorpsExp);
    countFrom(1, all.DailyRewardCsv);
    return missing;
}
