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
    // All of these groups leave 100 points between two.
    const auto apart = [](const char* id) {
        return DoubleNear(100 / monsterSpeed(tables().MonsterCsv.at(id).MoveSpeedLevel), 1e-9);
    };
    const auto first = apart("M00019"), second = apart("M00104"), plain = apart("M00001");
    EXPECT_THAT(delays({row(1, "G10401"), row(1, "G10504")}, 5),
                ElementsAre(0, first, first, second, second, plain, plain, plain));
    EXPECT_THAT(delays({row(1, "G10504"), row(2, "G10402")}, 5),
                ElementsAre(0, plain, plain, plain, 5, second))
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

TEST(WaveTables, WavesOfALevelFollowEachOther) {
    const auto& waves = tables().WaveCsv;
    for (const int level : waves.keys()) {
        SCOPED_TRACE(level);
        const auto rows = waves.find(level);
        EXPECT_EQ(rows[0].Wave, 1);
        for (size_t i = 0; i < rows.size(); ++i) {
            const WaveRow& row = rows[i];
            EXPECT_TRUE(row.HPRate >= (level < 5 ? 0.5 : 1) && row.HPRate <= 100) << row.HPRate;
            EXPECT_TRUE(tables().MonsterGroupCsv.find(row.Name)) << row.Name;
            if (i == 0) continue;
            const WaveRow& last = rows[i - 1];
            EXPECT_TRUE(row.Wave == last.Wave ? row.Path >= last.Path : row.Wave == last.Wave + 1)
                << "row " << i + 1;
        }
        // Only event levels that nobody enters may name a missing monster.
        if (tables().TollgateScv.find(level)) { EXPECT_NO_THROW(waveMonsters(rows, 0)); }
    }
}
