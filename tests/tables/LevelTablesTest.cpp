#include "tables/Tables.h"

#include <gmock/gmock.h>

#include <set>

using testing::ElementsAre;

TEST(LevelTables, LevelsFollowTheirKind) {
    std::map<std::pair<int, TollgateType>, int> lastScore;
    for (const TollgateRow& level : tables().TollgateScv) {
        if (level.ID == 0 || isEndlessLevel(level.ID)) continue;
        SCOPED_TRACE(level.ID);
        const int index = getTollgateIndex(level.ID);
        if (!isEventLevel(level.ID)) {
            EXPECT_EQ(level.MapID, text((index + 29) / 30));
            if (index > 90) continue; // nobody gets there
        }
        EXPECT_GT(level.ExpectationsCombat, 0) << "the damage factor divides by it";
        EXPECT_EQ(level.TimeOut > 0,
                  level.Classification == TollgateType::Time || level.Classification == TollgateType::Castle);
        for (const std::string& mission : level.Mission) EXPECT_TRUE(tables().MissionCsv.find(mission));
        if (isEventLevel(level.ID)) continue;
        for (const std::string& bonus : level.Bonuses) EXPECT_TRUE(tables().BonusCsv.find(bonus));
        EXPECT_TRUE(tables().TowerCsv.find(level.BonusesProp1[1]));

        const MissionType win = tables().MissionCsv.at(level.Mission[0]).type;
        EXPECT_EQ(win, level.Classification == TollgateType::Time     ? MissionType::ClearInTime
                       : level.Classification == TollgateType::Castle ? MissionType::ClearCastle
                                                                      : MissionType::Clear);
        if (level.Mission[1] != "TG018") continue;
        int& last = lastScore[{isHardLevel(level.ID), level.Classification}];
        EXPECT_GE(toNumber(level.MissionProp1[1]), std::max(last, isHardLevel(level.ID) ? 1000 : 700));
        // How much comes before an escort is over depends on its way.
        if (level.Classification != TollgateType::CastleAndOniongrid) last = std::stoi(level.MissionProp1[1]);
    }
}

TEST(LevelTables, LevelsOpenAfterOthers) {
    const std::map<int, std::vector<int>> needed{
        {1, {}},           {2, {1}},
        {90, {89}},        {2001, {10}}, // "10;1": nothing after the last separator counts
        {2002, {2001, 2}}, {10001, {}},
        {20001, {20}},     {22002, {60}}};
    for (const auto& [level, levels] : needed)
        EXPECT_EQ(tables().TollgateScv.at(level).levelsToClear(), levels) << level;
}

TEST(LevelTables, EveryDropIsKnownAndCanBeFound) {
    std::map<std::string, std::vector<int>> levels;
    for (const TollgateRow& level : tables().TollgateScv)
        for (size_t i = 0; i < 3; ++i) {
            const std::string& drop = level.NormalDrop[i];
            EXPECT_EQ(level.Probability[i], drop.empty() ? 0 : 10000) << level.ID;
            if (drop.empty()) continue;
            levels[drop].push_back(level.ID);
            EXPECT_TRUE(tables().TollgateDrop.find(drop)) << drop;
            EXPECT_TRUE(i == 0 || !level.NormalDrop[i - 1].empty()) << level.ID;
        }
    EXPECT_THAT(levels["T0101_pi"], ElementsAre(3, 15, 28, 40, 52, 65, 78));
    EXPECT_THAT(levels["T1001_pi"], ElementsAre(2012, 2030, 2040, 2065));
    EXPECT_THAT(levels["DJ015"], ElementsAre(21002, 22002, 22002));

    std::vector<std::string> nowhere;
    std::set<int> withTower;
    for (const TollgateDropRow& drop : tables().TollgateDrop) {
        if (!levels.contains(drop.ID)) nowhere.push_back(drop.ID);
        if (drop.IsPieces == DropKind::Tower)
            for (const int level : levels[drop.ID]) {
                withTower.insert(level);
                EXPECT_EQ(tables().TollgateScv.at(level).NormalDrop[0], drop.ID);
            }
    }
    EXPECT_THAT(nowhere,
                testing::UnorderedElementsAre("DJ013", "Gold4", "Gold5", "ExtranDrop101", "ExtranDrop102",
                                              "ExtranDrop103", "PiecesForBear", "ToolsForBear", "T0501"));
    EXPECT_THAT(withTower, ElementsAre(1, 2, 30, 60, 90, 2030, 2060, 2090));
    EXPECT_EQ(tables().TollgateScv.at(1).NormalDrop[0], "T0301");
    EXPECT_EQ(tables().TollgateScv.at(2).NormalDrop[0], "T0401");
}

TEST(LevelTables, PlaysAndSweepsCostEnergy) {
    const TollgateRow& level = tables().TollgateScv.at(1);
    EXPECT_EQ(getCost(level, 3), 6);
    EXPECT_EQ(getCost(level, 100), 6) << "more plays than prices";
    EXPECT_EQ(getExtraCost(level, 3), 6) << "no price of its own";
    EXPECT_EQ(getCost(level, 3, true), 6);
    EXPECT_EQ(getCost(tables().TollgateScv.at(20001), 1), 0);

    const auto items = tables().TollgateScv.at(51).sweepItems();
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0].tool, "DJ015");
    EXPECT_EQ(items[0].count, 3);
    EXPECT_EQ(items[1].chance, 10000);
}

TEST(LevelTables, NamedRowsHoldTheirValues) {
    EXPECT_EQ(tables().MissionCsv.at("").type, MissionType::None);
    EXPECT_EQ(tables().MissionCsv.at("TG021").type, MissionType::UseTowerSkills);
    EXPECT_TRUE(tables().ToolCsv.find(tables().BonusCsv.at("Bonus4").BonusToolID));
    EXPECT_EQ(tables().RoadGridConfig.at("rg6").Effect, 10);
    EXPECT_EQ(tables().RoadGridConfig.at("rg7_4").Effect, 0.55);
    EXPECT_EQ(tables().RoadGridConfig.find("rg9"), nullptr);
    EXPECT_EQ(tables().ToolCsv.at("DJ003").toolEff1, -0.5);
    EXPECT_EQ(640 / tables().globalCsv.at(1).GridWidth, 8);
    EXPECT_EQ(960 / tables().globalCsv.at(1).GridHeight, 12);
}

TEST(LevelTables, KillStreaksGrowAndPay) {
    const auto& streak = tables().SerialKillCsv;
    EXPECT_EQ(streak.at(2).Bonues, 1.5);
    EXPECT_EQ(stageRow(streak, 42).MonsterNumber, 9999);
    for (const SerialKillRow& stage : streak)
        EXPECT_LE(text(stage.Bonues).size(), 4u) << "the banner has four places";

    const KilltypeRow& bySkill = tables().KilltypeCsv.at("10002");
    EXPECT_EQ(bySkill.reward(6), 700);
    EXPECT_TRUE(bySkill.counts(1, 2));
    EXPECT_FALSE(bySkill.counts(2, 2));
    EXPECT_TRUE(tables().KilltypeCsv.at("10001").counts(1, 5)) << "bombs are obstacles too";
}

TEST(LevelTables, KillStreaksDropOpenItems) {
    const KillDropLevelRow& third = tables().KillDropLevelCsv.at(3);
    EXPECT_EQ(third.drawQuality(0), 1);
    EXPECT_EQ(third.drawQuality(0.31), 2);
    EXPECT_EQ(third.drawQuality(0.999), 3);

    struct Case {
        int quality, unlocked;
        std::vector<std::string> items;
    };
    for (const Case& c :
         {Case{1, 6, {}}, Case{1, 7, {"DragZoppy01"}}, Case{5, 23, {"Paratrooper004"}},
          Case{5, 22, {"Bomb003", "Supply002"}}, Case{4, 12, {"DragZoppy02", "DragProtect002"}}}) {
        std::vector<std::string> items;
        for (const KillPropRow* prop : openKillProps(c.quality, c.unlocked)) items.push_back(prop->ID);
        EXPECT_EQ(items, c.items) << c.quality << " at level " << c.unlocked;
    }

    std::string handbook;
    for (const auto& family : killPropFamilies()) {
        for (const KillPropRow* prop : family) handbook += prop->ID + " ";
        handbook += "| ";
    }
    EXPECT_EQ(handbook,
              "DragAllEnergy001 | DragProtect001 | Bomb001 Bomb002 Bomb003 | Supply001 Supply002 | ");
}
