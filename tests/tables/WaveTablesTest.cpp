#include "tables/Tables.h"

#include <gmock/gmock.h>

#include <set>

using testing::DoubleNear;
using testing::ElementsAre;

namespace {
WaveRow row(int wave, std::string group) {
    return {.Wave = wave, .Path = 1, .Level = 1, .HPRate = 1, .Name = group};
}

std::vector<double> delays(const std::vector<WaveRow>& rows, double pause) {
    std::vector<double> result;
    for (const WaveMonster& next : waveMonsters(rows, pause)) result.push_back(next.delay);
    return result;
}
}

TEST(WaveTables, MonstersKeepTheirDistance) {
    // Two monsters of 50 points a second, then two of 75.
    EXPECT_THAT(delays({row(1, "G10401"), row(1, "G10504")}, 5),
                ElementsAre(0, 2, 2, DoubleNear(4 / 3., 1e-9), DoubleNear(4 / 3., 1e-9), 1.6, 1.6, 1.6));
    EXPECT_THAT(delays({row(1, "G10504"), row(2, "G10402")}, 5),
                ElementsAre(0, 1.6, 1.6, 1.6, 5, DoubleNear(4 / 3., 1e-9)))
        << "the next wave waits";
    EXPECT_THAT(delays({row(1, "G21002")}, 0), ElementsAre(0, 4)) << "what stands still counts as slow";

    const std::vector<WaveRow> rows{row(1, "G10504"), row(2, "G19905")};
    const std::vector<WaveMonster> monsters = waveMonsters(rows, 0);
    EXPECT_EQ(monsters.back().monster->ID, "M00113");
    EXPECT_EQ(monsters.back().row, &rows[1]);
    EXPECT_THROW(waveMonsters(std::vector{row(1, "G39906")}, 0), std::out_of_range)
        << "its monster is missing";
}

TEST(WaveTables, ToughOnesStandOutFromTheirWave) {
    std::vector<WaveRow> rows{row(1, "G10501"), row(1, "G10501"), row(1, "G19905"), row(2, "G10501")};
    rows[0].HPRate = 2;
    rows[1].HPRate = 9;
    rows[2].HPRate = 50;
    rows[3].HPRate = 9;
    std::map<const WaveRow*, bool> tough;
    for (const WaveMonster& next : waveMonsters(rows, 0)) tough[next.row] = next.isTough;
    EXPECT_FALSE(tough[&rows[0]]);
    EXPECT_TRUE(tough[&rows[1]]);
    EXPECT_FALSE(tough[&rows[2]]) << "a boss has a look of its own";
    EXPECT_FALSE(tough[&rows[3]]) << "all of this wave are alike";
}

TEST(WaveTables, GroupsNameMonsters) {
    std::set<std::string> missing;
    for (const MonsterGroupRow& group : tables().MonsterGroupCsv) {
        SCOPED_TRACE(group.ID);
        size_t runs = 0;
        while (runs < 3 && !group.runs[runs].id.empty()) ++runs;
        for (size_t i = 0; i < 3; ++i) {
            const MonsterRun& run = group.runs[i];
            EXPECT_EQ(run.count > 0 && run.space > 0 && run.gap > 0, i < runs);
            EXPECT_EQ(run.count || run.space || run.gap, i < runs);
            if (i >= runs) continue;
            if (!tables().MonsterCsv.find(run.id)) missing.insert(group.ID);
            // Groups of a world draw on its own monsters and the shared ones; G9 and tests on all.
            const char world = group.ID[1];
            EXPECT_TRUE(world < '1' || world > '4' || run.id[3] == '0' || run.id[3] == world) << run.id;
        }
    }
    EXPECT_THAT(missing, ElementsAre("G39906", "G90009", "G90017", "G90024", "Gtest10", "Gtest11"));
}

TEST(WaveTables, EveryEndlessWaveMayDropAChest) {
    for (const EndlessConfigRow& wave : tables().EndlessConfig) EXPECT_EQ(wave.Prob, wave.WaveID ? 10000 : 0);
}

namespace {
int waveCount(int level) { return tables().WaveCsv.find(level).back().Wave; }
}

TEST(WaveTables, WavesOfALevelFollowEachOther) {
    const auto& waves = tables().WaveCsv;
    std::array<std::array<int, 3>, 3> sums{}; // levels, rows and waves of normal, hard and event levels
    for (const int level : waves.keys()) {
        SCOPED_TRACE(level);
        const auto rows = waves.find(level);
        auto& sum = sums[isEventLevel(level) ? 2 : isHardLevel(level)];
        sum[0] += 1;
        sum[1] += int(rows.size());
        sum[2] += waveCount(level);

        EXPECT_EQ(rows[0].Wave, 1);
        for (size_t i = 0; i < rows.size(); ++i) {
            const WaveRow& row = rows[i];
            EXPECT_TRUE(row.HPRate >= 0.5 && row.HPRate <= 100) << row.HPRate;
            EXPECT_TRUE(tables().MonsterGroupCsv.find(row.Name)) << row.Name;
            if (i == 0) continue;
            const WaveRow& last = rows[i - 1];
            EXPECT_TRUE(row.Wave == last.Wave ? row.Path >= last.Path : row.Wave == last.Wave + 1)
                << "row " << i + 1;
        }
        // Only event levels that nobody enters may name a missing monster.
        if (tables().TollgateScv.find(level)) { EXPECT_NO_THROW(waveMonsters(rows, 0)); }
    }
    EXPECT_THAT(
        sums, ElementsAre(ElementsAre(90, 3358, 651), ElementsAre(90, 3108, 488), ElementsAre(10, 292, 10)));
}

TEST(WaveTables, LevelsHaveTheWavesOfTheirKind) {
    for (const auto& [level, waves] :
         std::map<int, int>{{1, 3},    {5, 3},    {6, 4},    {8, 4},     {9, 6},    {10, 8},    {11, 6},
                            {12, 8},   {17, 1},   {19, 8},   {21, 8},    {30, 12},  {88, 8},    {90, 12},
                            {2002, 3}, {2003, 4}, {2008, 4}, {2009, 6},  {2010, 5}, {2011, 8},  {2012, 5},
                            {2017, 1}, {2019, 8}, {2021, 8}, {2030, 12}, {2088, 5}, {2090, 12}, {20001, 1}})
        EXPECT_EQ(waveCount(level), waves) << level;

    const struct {
        int level;
        size_t row; ///< from 1
        int wave, monsterLevel;
        std::string group;
        double rate = 0; ///< 0 where only the balance decides
    } cells[]{
        {1, 1, 1, 1, "G10504", 1.2}, {3, 1, 1, 3, "G10502", 0.5},       {3, 7, 3, 5, "G19905", 3},
        {12, 29, 8, 19, "G19903"},   {22, 28, 8, 37, "G19902"},         {90, 158, 12, 101, "G31401", 32},
        {2017, 1, 1, 17, "", 60},    {20005, 83, 1, 108, "G39906", 46},
    };
    for (const auto& cell : cells) {
        SCOPED_TRACE(cell.level);
        const WaveRow& row = tables().WaveCsv.find(cell.level)[cell.row - 1];
        EXPECT_EQ(row.Wave, cell.wave);
        EXPECT_EQ(row.Level, cell.monsterLevel);
        EXPECT_TRUE(cell.group.empty() || row.Name == cell.group) << row.Name;
        EXPECT_TRUE(cell.rate == 0 || row.HPRate == cell.rate) << row.HPRate;
    }

    std::vector<int> levels;
    for (const WaveRow& row : tables().WaveCsv.find(17)) levels.push_back(row.Level);
    EXPECT_THAT(levels, ElementsAre(17, 18, 19, 20, 21, 21, 22)) << "timed levels climb";
}

TEST(WaveTables, APlainWinReachesTheScoreOfTheStar) {
    for (const TollgateRow& level : tables().TollgateScv) {
        if (level.ID > 2090 || level.Mission[1] != "TG018") continue;
        if (level.Classification == TollgateType::CastleAndOniongrid) continue; // she arrives before all come
        const double power =
            level.ExpectationsCombat / 5.; // of each hero in a team that is just strong enough
        double score = 0;
        for (const WaveMonster& next : waveMonsters(tables().WaveCsv.find(level.ID), 0)) {
            const MonsterRow& monster = *next.monster;
            const double worth = 1 + (monster.IsFlight == FlightType::Flying ? 0.25 : 0)
                                 + monster.MoveSpeedLevel * 0.02
                                 + (monster.PDefLevel + monster.MDefLevel) * 0.01;
            score += std::floor(std::min(worth, 2.) * monster.HP * 0.1 * (1 + power / 2000));
        }
        EXPECT_LE(std::stoi(level.MissionProp1[1]), 0.8 * score) << level.ID;
    }
}
