#include "src/tables/Tables.h"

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

TEST(WaveTables, GroupsNameMonsters) {
    ASSERT_EQ(tables().MonsterGroupCsv.size(), 414u);
    std::array<int, 4> sizes{};
    std::set<std::string> named, missing;
    for (const MonsterGroupRow& group : tables().MonsterGroupCsv) {
        SCOPED_TRACE(group.ID);
        size_t runs = 0;
        while (runs < 3 && !group.runs[runs].id.empty()) ++runs;
        ++sizes[runs];
        for (size_t i = 0; i < 3; ++i) {
            const MonsterRun& run = group.runs[i];
            EXPECT_EQ(run.count > 0 && run.space > 0 && run.gap > 0, i < runs);
            EXPECT_EQ(run.count || run.space || run.gap, i < runs);
            if (i >= runs) continue;
            named.insert(run.id);
            if (!tables().MonsterCsv.find(run.id)) missing.insert(group.ID);
            // Groups of a world draw on its own monsters and the shared ones; G9 and tests on all.
            const char world = group.ID[1];
            EXPECT_TRUE(world < '1' || world > '4' || run.id[3] == '0' || run.id[3] == world) << run.id;
        }
    }
    EXPECT_THAT(sizes, ElementsAre(1, 212, 171, 30));
    EXPECT_EQ(named.size(), 129u);
    EXPECT_THAT(missing, ElementsAre("G39906", "G90009", "G90017", "G90024", "Gtest10", "Gtest11"));
}

TEST(WaveTables, EveryEndlessWaveMayDropAChest) {
    ASSERT_EQ(tables().EndlessConfig.size(), 251u);
    for (const EndlessConfigRow& wave : tables().EndlessConfig) EXPECT_EQ(wave.Prob, wave.WaveID ? 10000 : 0);
}
