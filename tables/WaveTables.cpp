#include "tables/Tables.h"

std::string waveFile(int level) { return text("tollgate/", padded(level, 3), "WaveMonster0.csv"); }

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
            for (int i = 0; i < run.count; ++i) {
                monsters.push_back({&monster, &row, delay});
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

const EndlessConfigRow& endlessPay(int wave) {
    const auto& waves = tables().EndlessConfig;
    return waves.at(std::min(wave, std::prev(waves.end())->WaveID));
}
