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
}

TEST(TowerTables, EveryTypeCountersOneClass) {
    std::vector<int> all;
    for (int trait = 1; trait <= 6; ++trait)
        for (const int type : counterTypes(trait)) all.push_back(type);
    std::sort(all.begin(), all.end());
    EXPECT_THAT(all, ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15));
    EXPECT_THAT(counterTypes(0), ElementsAre());
}

TEST(TowerTables, StatsBecomeChartValues) {
    const auto attack = &RadarChartRow::Attack;
    int reached = 0;
    for (int band = 1; band <= 10; ++band) {
        const int step = tables().RadarChart.at(band).*attack;
        EXPECT_EQ(radarValue(attack, reached), 10 * band - 10);
        EXPECT_EQ(radarValue(attack, reached + step), 10 * band - 9);
        reached += 10 * step;
        EXPECT_EQ(radarValue(attack, reached - 1), 10 * band - 1);
    }
    EXPECT_EQ(radarValue(attack, reached), 100);
}
