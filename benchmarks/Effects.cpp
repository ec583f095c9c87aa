/*
 * Measures a hundred short-lived effects per round, from their making to their destruction. The
 * tables name the effect, but its figure is a tiny one written into the temporary folder, which is
 * searched first.
 */
#include "src/common/Effects.h"
#include "base/TemporaryFolder.h"
#include "engine/Engine.h"
#include "tables/Tables.h"

#include <benchmark/benchmark.h>

namespace {
/// Makes an effect, lets it begin, and takes it away.
void makeEffects(benchmark::State& state) {
    const TemporaryFolder folder;
    Engine program({folder});
    for (const auto& path : std::initializer_list<std::filesystem::path>{folder, "build/data", "res"})
        program.files.addSearchPath(path);
    loadTables(program.files);
    const EffectRow& row = tables().MonsterEffectCsv.at("eff_apple_BasicAttack");
    // The file's name may contain folders, which must exist before it is written.
    std::filesystem::create_directories((folder / row.file()).parent_path());
    writeFile(
        folder / row.file(),
        R"({"box": [0, 0, 9, 9], "bones": [{"name": "body"}], "animations": [{"name": "a", "seconds": 1}]})");
    auto layer = make<Node>();
    program.director.scene().add(layer);
    for (auto _ : state) {
        for (int i = 0; i < 100; ++i)
            createCCSEffectWithPoint(*layer, {10, 10}, row.ID, {{"onEffect", [] {}}}, removeAtEnd);
        layer->removeChildren();
        // No tick runs in this loop, so the released effects are destroyed by hand, within the
        // measured time.
        Object::destroyReleased();
    }
    state.SetItemsProcessed(state.iterations() * 100);
}
}

BENCHMARK(makeEffects)->Name("Effects/100")->Unit(benchmark::kMicrosecond);
