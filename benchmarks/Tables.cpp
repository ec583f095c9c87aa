#include "tables/Tables.h"
#include "base/Csv.h"
#include "base/Files.h"
#include "base/ProgramFolder.h"
#include "tables/References.h"

#include <benchmark/benchmark.h>

namespace {
/// The compiled tables, which lie beside the program.
Files packagedFiles() {
    Files files(std::filesystem::temp_directory_path() / "krovant-benchmarks");
    files.addSearchPath(programFolder() / "data");
    return files;
}
}

/// Reads a generation of tables and their sums. It should take at most three times as long as ReadCells.
static void LoadTables(benchmark::State& state) {
    const Files files = packagedFiles();
    for (auto _ : state) {
        std::unique_ptr<Tables> generation = readTables(files);
        state.PauseTiming();
        generation.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(LoadTables)->Unit(benchmark::kMillisecond);

/// Looks for all that tables name, at every start.
static void FindMissingRows(benchmark::State& state) {
    const std::unique_ptr<Tables> tables = readTables(packagedFiles());
    for (auto _ : state) benchmark::DoNotOptimize(missingRows(*tables));
}
BENCHMARK(FindMissingRows)->Unit(benchmark::kMillisecond);

/// Only splits the same files into cells.
static void ReadCells(benchmark::State& state) {
    const Files files = packagedFiles();
    std::vector<std::filesystem::path> modules;
    for (const auto& entry : std::filesystem::directory_iterator(files.searchPaths()[0] / "tables"))
        modules.push_back(entry.path());
    size_t cells = 0;
    for (auto _ : state) {
        cells = 0;
        for (const std::filesystem::path& module : modules) {
            CsvReader reader(*readFile(module), module);
            while (reader.next()) cells += reader.cells().size();
        }
    }
    state.counters["cells"] = double(cells);
}
BENCHMARK(ReadCells)->Unit(benchmark::kMillisecond);
