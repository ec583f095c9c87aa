#include "src/common/Effects.h"
#include "base/Digest.h"
#include "engine/Engine.h"
#include "tables/Tables.h"

#include <benchmark/benchmark.h>

namespace {
/// Makes an effect, lets it begin, and takes it away.
void makeEffects(benchmark::State& state) {
    const auto folder = std::filesystem::temp_directory_path() / ("krovant-" + randomToken());
    {
        Engine program({folder});
        for (const auto& path : {folder, std::filesystem::path("build/data"), std::filesystem::path("res")})
            program.files.addSearchPath(path);
        loadTables(program.files);
        const EffectRow& row = tables().MonsterEffectCsv.at("eff_apple_BasicAttack");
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
            Object::destroyReleased();
        }
        state.SetItemsProcessed(state.iterations() * 100);
    }
    std::filesystem::remove_all(folder);
}
}

BENCHMARK(makeEffects)->Name("Effects/100")->Unit(benchmark::kMicrosecond);
