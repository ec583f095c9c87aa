#include "src/battle/Battle.h"
#include "base/Digest.h"
#include "src/battle/GameMap.h"
#include "src/frame/Module.h"
#include "src/monsters/MonsterManager.h"
#include "src/monsters/TerminalMng.h"
#include "src/tables/Tables.h"

#include <benchmark/benchmark.h>

namespace {
/// A program without a window, with the game's tables and art.
struct Program {
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("krovant-" + randomToken());
    Engine engine{{folder}};

    Program() { Module::start(std::filesystem::read_symlink("/proc/self/exe").parent_path() / ".."); }
    ~Program() { std::filesystem::remove_all(folder); }
};

/// Hits twice a second, and never kills.
struct Striker : Attacker {
    const TowerRow& row = tables().TowerCsv.at("T0101");
    MapPoint place;
    int wait;

    Striker(MapPoint where, int start) : place(where), wait(start) {}
    Attack getAtt(AttackKind, int) const override { return {10, 0}; }
    HitChances getAttAttri(AttackKind, bool) const override { return {8000, 0.1}; }
    double getDamage(AttackKind, int) const override { return 10; }
    void increasePower(double) override {}
    const TowerRow& csv() const override { return row; }
    double power() const override { return 0; }

    void step(MonsterManager& monsters) {
        if (--wait > 0) return;
        wait = 30;
        for (Monster& monster : monsters)
            if (monster.alive() && distance(monster.getPosition(), place) < 2 * CELL) {
                monster.beAttacked({.attacker = this, .kind = AttackKind::Basic, .effect = "SlashSmall_Hit"});
                return;
            }
    }
};

/// A hundred monsters on three paths, and 25 towers that attack: one step.
void crowd(benchmark::State& state) {
    Program program;
    const auto battle = make<Battle>(BattleEntry{.level = 28});
    program.engine.director.scene().add(battle->root);
    battle->startGame();
    std::vector<Ref<Striker>> towers;
    for (Grid& grid : battle->map->grids())
        if (grid.type == GridType::Build && towers.size() < 25)
            towers.push_back(make<Striker>(grid.getPosition(), int(towers.size())));

    auto fill = [&, i = 0]() mutable {
        battle->terminal->HP = 1000;
        while (battle->monsters->mNormalNumber < 100) {
            Monster& monster = battle->monsters->spawnMonster("M00001", 1 + i % 3, 1, 1, 1e6, false);
            monster.moveForward(i++ % 20 * CELL / 2);
        }
    };
    for (auto _ : state) {
        fill();
        for (const Ref<Striker>& tower : towers) tower->step(*battle->monsters);
        program.engine.tick();
    }
    if (program.engine.halted() || battle->isOver()) state.SkipWithError("the battle has ended");
    battle->root->remove();
}
}

BENCHMARK(crowd)->Name("Battle/crowd")->Unit(benchmark::kMicrosecond);
