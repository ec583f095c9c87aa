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
            if (!isPlayed(level.ID)) continue; // nobody gets there
            if (index <= 90) { EXPECT_EQ(level.MapID, text(worldOf(level.ID))); }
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
    TollgateRow level = tables().TollgateScv.at(1);
    for (const auto& [unlock, levels] : std::map<std::string, std::vector<int>>{
             {"0", {}}, {"20", {20}}, {"10;1", {10}}, {"2001;2;", {2001, 2}}}) {
        level.Unlock = unlock; // nothing after the last separator counts
        EXPECT_EQ(level.levelsToClear(), levels) << unlock;
    }
}

TEST(LevelTables, EveryDropIsKnownAndEveryShardCanBeFound) {
    const auto& levels = tables().DropTollgateMap;
    for (const TollgateRow& level : tables().TollgateScv)
        for (size_t i = 0; i < 3; ++i) {
            const std::string& drop = level.NormalDrop[i];
            EXPECT_EQ(level.Probability[i], drop.empty() ? 0 : 10000) << level.ID;
            if (drop.empty()) continue;
            EXPECT_TRUE(tables().TollgateDrop.find(drop)) << drop;
            EXPECT_TRUE(i == 0 || !level.NormalDrop[i - 1].empty()) << level.ID;
        }
    for (const TollgateDropRow& drop : tables().TollgateDrop) {
        const bool isShard = drop.IsPieces == DropKind::TowerPiece || drop.IsPieces == DropKind::Material;
        EXPECT_TRUE(!isShard || levels.contains(drop.ID)) << drop.ID;
        if (drop.IsPieces != DropKind::Tower || !levels.contains(drop.ID)) continue;
        for (const int level : levels.at(drop.ID))
            EXPECT_EQ(tables().TollgateScv.at(level).NormalDrop[0], drop.ID);
    }
}

TEST(LevelTables, PlaysAndSweepsCostEnergy) {
    TollgateRow level = tables().TollgateScv.at(1);
    EXPECT_GT(getCost(level, level.Restrictions), 0);
    EXPECT_EQ(getCost(level, 100), getCost(level, 1)) << "more plays than prices";
    EXPECT_EQ(getExtraCost(level, 3), getCost(level, 1)) << "no price of its own";
    EXPECT_EQ(getCost(tables().TollgateScv.at(20001), 1), tables().TollgateScv.at(20001).CostStrength);

    level.SweepDrop = "DJ015*3;DJ014*1;";
    level.SweepPro = "500;10000;";
    const auto items = level.sweepItems();
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0].tool, "DJ015");
    EXPECT_EQ(items[0].count, 3);
    EXPECT_EQ(items[1].chance, 10000);
}

TEST(LevelTables, KillStreaksGrowAndPay) {
    for (const SerialKillRow& stage : tables().SerialKillCsv)
        EXPECT_LE(text(stage.Bonues).size(), 4u) << "the banner has four places";

    const KilltypeRow& bySkill = tables().KilltypeCsv.at("10002");
    EXPECT_TRUE(bySkill.counts(1, 2));
    EXPECT_FALSE(bySkill.counts(2, 2));
    EXPECT_TRUE(tables().KilltypeCsv.at("10001").counts(1, 5)) << "bombs are obstacles too";
}

TEST(LevelTables, KillStreaksDropOpenItems) {
    KillDropLevelRow stage = *tables().KillDropLevelCsv.begin();
    stage.QualityArray = "1;2;3";
    stage.QualityRates = "0.3;0.4;0.3";
    for (const auto& [random, quality] : std::map<double, int>{{0, 1}, {0.31, 2}, {0.999, 3}})
        EXPECT_EQ(stage.drawQuality(random), quality) << random;

    const auto& all = tables().KillPropCsv;
    for (int quality = 0; quality <= 5; ++quality)
        for (int unlocked = 0; unlocked <= 30; ++unlocked) {
            const auto isOpen = [=](const KillPropRow& prop) {
                return prop.Quality <= quality && prop.Unlock <= unlocked;
            };
            const auto drawn = openKillProps(quality, unlocked);
            EXPECT_EQ(drawn.empty(), std::none_of(all.begin(), all.end(), isOpen));
            for (const KillPropRow* prop : drawn)
                EXPECT_TRUE(isOpen(*prop) && prop->Quality == drawn[0]->Quality) << prop->ID;
        }
}
