#include "src/battle/Battle.h"
#include "base/Digest.h"
#include "src/battle/GameMap.h"
#include "src/frame/Module.h"
#include "src/monsters/MonsterManager.h"
#include "src/monsters/TerminalMng.h"
#include "src/towers/TowerMng.h"

#include <benchmark/benchmark.h>

namespace {
/// A program without a window, with the game's tables and art.
struct Program {
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("krovant-" + randomToken());
    Engine engine{{folder}};

    Program() { Module::start(std::filesystem::read_symlink("/proc/self/exe").parent_path() / ".."); }
    ~Program() { std::filesystem::remove_all(folder); }
};

/// A hundred monsters on three paths, and 25 towers that attack: one step.
void crowd(benchmark::State& state) {
    Program program;
    const auto battle = make<Battle>(BattleEntry{.level = 28});
    program.engine.director.scene().add(battle->root);
    battle->startGame();
    const TowerRecord onion("T0101", 1, {Equip("1B1S1T1"), Equip("1B2S1T1"), Equip("1B3S1T1")});
    const auto isRoad = [&](int cell) {
        const Grid* grid = battle->map->getGrid(cell);
        return grid && grid->type == GridType::Road;
    };
    for (Grid& grid : battle->map->grids()) {
        const int cell = grid.getID();
        const bool reaches = isRoad(cell - 1) || isRoad(cell + 1) || isRoad(cell - 10) || isRoad(cell + 10);
        if (reaches && grid.type == GridType::Build && battle->towers->towers.size() < 25)
            battle->towers->createTower(onion, grid);
    }

    auto fill = [&, i = 0]() mutable {
        battle->terminal->HP = 1000;
        while (battle->monsters->mNormalNumber < 100) {
            Monster& monster = battle->monsters->spawnMonster("M00001", 1 + i % 3, 1, 1, 1e6, false);
            monster.moveForward(i++ % 20 * CELL / 2);
        }
    };
    for (auto _ : state) {
        fill();
        program.engine.tick();
    }
    if (program.engine.halted() || battle->isOver()) state.SkipWithError("the battle has ended");
    battle->root->remove();
}
}

BENCHMARK(crowd)->Name("Battle/crowd")->Unit(benchmark::kMicrosecond);
