#include "tables/Tables.h"

std::string waveFile(int level) { return text("tollgate/", padded(level, 3), "WaveMonster0.csv"); }

namespace {
/// No boss, but more than four times as strong as the weakest of its wave.
bool isTough(const WaveRow& row, const MonsterRow& monster, std::span<const WaveRow> rows) {
    constexpr double FAR_TOUGHER = 4;
    return monster.Type != MonsterType::Boss && std::ranges::any_of(rows, [&](const WaveRow& other) {
               return other.Wave == row.Wave && row.HPRate > FAR_TOUGHER * other.HPRate;
           });
}
}

std::vector<WaveMonster> waveMonsters(std::span<const WaveRow> rows, double pause) {
    std::vector<WaveMonster> monsters;
    double delay = 0;
    int wave = 1;
    for (const WaveRow& row : rows) {
        if (std::exchange(wave, row.Wave) != row.Wave) delay = pause;
        for (const MonsterRun& run : tables().MonsterGroupCsv.at(row.Name).runs) {
            if (run.id.empty()) continue;
            const MonsterRow& monster = tables().MonsterCsv.at(run.id);
            // Those that stand still would hold up all others.
            const double speed = std::max(monsterSpeed(monster.MoveSpeedLevel), 25.0);
            const bool tough = isTough(row, monster, rows);
            for (int i = 0; i < run.count; ++i) {
                monsters.push_back({&monster, &row, delay, tough});
                delay = run.space / speed;
            }
            delay = run.gap / speed;
        }
    }
    return monsters;
}

bool hasBoss(int level) {
    for (const WaveRow& row : tables().WaveCsv.find(level))
        for (const MonsterRun& run : tables().MonsterGroupCsv.at(row.Name).runs)
            if (!run.id.empty() && tables().MonsterCsv.at(run.id).Type == MonsterType::Boss) return true;
    return false;
}
