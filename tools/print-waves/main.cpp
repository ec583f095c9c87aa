#include "compiler/TableCompiler.h"
#include "tables/Tables.h"

#include <cstdio>

namespace {
void printWaves(int level) {
    int wave = 0;
    double time = 0;
    const std::vector<WaveMonster> monsters = waveMonsters(tables().WaveCsv.find(level), 0);
    for (auto first = monsters.begin(); first != monsters.end();) {
        const WaveRow& row = *first->row;
        if (std::exchange(wave, row.Wave) != row.Wave) {
            printf("\nlevel %d, wave %d\n", level, wave);
            time = 0;
        }
        const auto next = std::find_if(first, monsters.end(), [&](const WaveMonster& monster) {
            return monster.monster != first->monster || monster.row != first->row;
        });
        time += first->delay;
        printf("%6.1f s  path %d  %d x %-8s  level %3d  %8.0f hit points  %s\n", time, row.Path,
               int(next - first), first->monster->ID.c_str(), row.Level,
               first->monster->hp(row.Level) * row.HPRate, row.Name.c_str());
        while (++first != next) time += first->delay;
    }
}
}

/// print-waves LEVEL...: which monsters of a level come when, in seconds from the start of their wave. Those
/// from fortresses keep this order, but wait longer.
int main(int count, char** arguments) try {
    if (count < 2) return fputs("usage: print-waves LEVEL...\n", stderr), 2;
    loadSources("res");
    for (int i = 1; i < count; ++i) printWaves(std::stoi(arguments[i]));
} catch (const std::exception& error) {
    fprintf(stderr, "%s\n", error.what());
    return 1;
}
