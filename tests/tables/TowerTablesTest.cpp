#include "tables/Tables.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(TowerTables, EvolutionOnlyMakesStronger) {
    for (int type = 1; type <= 15; ++type)
        for (int step = 1; step <= 10; ++step) {
            const TowerRow& tower = tables().TowerCsv.at(towerID(type, step));
            SCOPED_TRACE(tower.ID);
            EXPECT_EQ(tower.Type, type);
            EXPECT_EQ(tower.TypeLevel, step);
            EXPECT_EQ(tower.UpgradeTower, step < 10 ? towerID(type, step + 1) : "");
            EXPECT_EQ(tables().TowerPieces.at(tower.UpgradeMaterial).Compose, tower.Prototype);
            for (const std::string& bond : tower.Fate)
                EXPECT_TRUE(bond.empty() || tables().fateCsv.find(bond));

            const Growth& other = tower.AtkType == AttackType::Magic ? tower.PAttack : tower.MAttack;
            EXPECT_EQ(other.at(60), 0);
            EXPECT_GT(std::min(tower.PDefence.base, tower.MDefence.base), 0) << "legion damage divides by it";
            if (step == 1) continue;
            const TowerRow& before = tables().TowerCsv.at(towerID(type, step - 1));
            for (const auto stat :
                 {&TowerRow::Hp, &TowerRow::PAttack, &TowerRow::MAttack, &TowerRow::PDefence,
                  &TowerRow::MDefence, &TowerRow::Hit, &TowerRow::Crit, &TowerRow::CP}) {
                EXPECT_GE((tower.*stat).base, (before.*stat).base);
                EXPECT_GE((tower.*stat).perLevel, (before.*stat).perLevel);
            }
        }
    EXPECT_EQ(towerID(1, 3), "T0102_2");
    EXPECT_EQ(towerID(11, 12), "T1104_4") << "there is no step above 10";
}

TEST(TowerTables, TowersGrowAndCost) {
    const TowerRow& onion = tables().TowerCsv.at("T0101");
    EXPECT_EQ(onion.Hp.at(10), 259 + 168 * 9);
    EXPECT_EQ(onion.attack().at(10), 63 + 10 * 9);
    EXPECT_EQ(tables().TowerCsv.at("T0501").attack().base, 89);
    EXPECT_EQ(onion.upgradePrice(2), 85);
    EXPECT_EQ(onion.upgradePrice(3), 1'000'000);

    int toTheTop = 0;
    for (int level = 1; level < 60; ++level) toTheTop += getUpgradeCost(level);
    EXPECT_EQ(toTheTop, 893'800);
    EXPECT_EQ(getUpgradeCost(59), 101'690);
    EXPECT_EQ(getUpgradeCost(61), 0);
}

TEST(TowerTables, BondsNameTheirTowers) {
    for (const FateRow& bond : tables().fateCsv) {
        SCOPED_TRACE(bond.ID);
        std::string towers;
        for (const std::string& tower : bond.Tower) {
            if (tower.empty()) continue;
            towers += (towers.empty() ? "" : ";") + tower;
            EXPECT_EQ(tables().TowerCsv.at(tower).Prototype, tower);
        }
        if (bond.Type == FateType::Characters) {
            EXPECT_EQ(towers, bond.EffectTowerList);
            continue;
        }
        const TowerRow& wearer = tables().TowerCsv.at(bond.EffectTowerList);
        EXPECT_THAT(wearer.Fate, testing::Contains(bond.ID));
        EXPECT_TRUE(bond.Equip[0].starts_with(text(wearer.Type, "B1S4T"))) << bond.Equip[0];
    }
    EXPECT_THAT(tables().fateCsv.at("Fate18").Equip, ElementsAre("4B1S4T2", "4B2S4T2", "4B3S4T2"));
    EXPECT_THAT(tables().fateCsv.at("Fate34").Prop, ElementsAre("pDef", "hp"));
}

TEST(TowerTables, EveryTypeCountersOneClass) {
    std::vector<int> all;
    for (int trait = 1; trait <= 6; ++trait)
        for (const int type : counterTypes(trait)) all.push_back(type);
    std::sort(all.begin(), all.end());
    EXPECT_THAT(all, ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15));
    EXPECT_THAT(counterTypes(5), ElementsAre(3, 9, 11));
    EXPECT_THAT(counterTypes(0), ElementsAre());
    EXPECT_EQ(tables().Restrain.at({5, 9}).Damage, 1.4);
    EXPECT_EQ(tables().Restrain.at({401, 5}).BuffProperty, StatusKind::Hp);
}

TEST(TowerTables, StatsBecomeChartValues) {
    const struct {
        int RadarChartRow::*stat;
        double amount;
        int value;
    } cases[]{{&RadarChartRow::Attack, 0, 0},
              {&RadarChartRow::Attack, 5000, 76},
              {&RadarChartRow::Attack, 16079, 99},
              {&RadarChartRow::Attack, 16080, 100},
              {&RadarChartRow::HpLevel, 400, 40}};
    for (const auto& [stat, amount, value] : cases) EXPECT_EQ(radarValue(stat, amount), value) << amount;
}
