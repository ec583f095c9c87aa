/*
 * Measures battles between two computer players. A Field starts the game and its servers once, and
 * begin() puts a new battle into the director each time. One benchmark times single steps and
 * starts another battle when one is over, the other times whole battles; both leave the
 * preparation out.
 */
#include "base/ProgramFolder.h"
#include "base/TemporaryFolder.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/pvp/PVPScene.h"
#include "src/common/Module.h"
#include "src/net/Endpoints.h"
#include "tools/defender/Legions.h"

#include <benchmark/benchmark.h>

namespace {
/// Legions of computer players with the game's tables and art.
struct Field {
    const TemporaryFolder folder;
    Engine program{{folder}};
    std::unique_ptr<Endpoints> servers;
    Ref<PVPScene> scene;
    int fights = 0;

    Field() {
        Module::start(programFolder().parent_path());
        servers = std::make_unique<Endpoints>();
        newAccount();
    }
    ~Field() {
        // The scene is taken off the director, with a tick after it, before its last reference
        // goes; the servers it may use go last.
        program.director.replace(makeLayer());
        program.tick();
        scene = nullptr;
        servers.reset();
    }
    /// Sixty units, others each time.
    void begin() {
        ++fights;
        // The remainder plus 1 and plus 2 gives two neighbouring players, with numbers from 1 on.
        PVPData data = computerBattle(700 * fights % COMPUTERS + 1, 700 * fights % COMPUTERS + 2, 1);
        for (PvpBattleSide* side : {&data.self, &data.enemy})
            for (PvpFormationEntry& army : side->formation) army.corps_soldier_count_max = 5;
        scene = make<PVPScene>(data);
        // Runs the loading steps in one go, before the scene is shown.
        for (const auto& step : scene->steps()) step();
        // Nothing shall follow a battle's end here; the benchmarks notice it by isStart().
        scene->battle->onEnd = [](bool) {};
        program.director.replace(scene);
        program.tick();
        scene->battle->start();
    }
};

/// One step of a battle of sixty.
void fight(benchmark::State& state) {
    Field field;
    field.begin();
    for (auto _ : state) {
        if (!field.scene->battle->isStart()) {
            state.PauseTiming();
            field.begin();
            state.ResumeTiming();
        }
        field.program.tick();
    }
    if (field.program.halted()) state.SkipWithError("something was thrown");
}

/// Whole battles, from the first blow to the last.
void battle(benchmark::State& state) {
    Field field;
    uint64_t steps = 0;
    for (auto _ : state) {
        state.PauseTiming();
        field.begin();
        state.ResumeTiming();
        for (; field.scene->battle->isStart(); ++steps) field.program.tick();
    }
    // Seconds of game time for each measured second.
    state.counters["real time"] = benchmark::Counter(double(steps) / 60, benchmark::Counter::kIsRate);
}
}

BENCHMARK(fight)->Name("Legion/fight")->Unit(benchmark::kMicrosecond);
BENCHMARK(battle)->Name("Legion/battle")->Unit(benchmark::kMillisecond);
