/*
 * Measures battles that run in the engine without a player. A Fight starts the game once and holds
 * one battle at a time, which begin() replaces. The benchmarks crowd, frame and late refill the
 * field before each tick, so that the load stays level, and run some rounds untimed first. The
 * benchmarks blast and firstDraw take the time of single steps or pictures themselves and report
 * the longest, while level1 plays to the end. Game time is counted in steps, sixty to a second.
 */
#include "src/battle/Battle.h"
#include "base/ProgramFolder.h"
#include "base/TemporaryFolder.h"
#include "engine/Window.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/Module.h"
#include "tables/Tables.h"

#include <benchmark/benchmark.h>
#include <set>

namespace {
/// A battle with the game's tables and art.
struct Fight {
    const TemporaryFolder folder;
    Engine program{{folder}};
    Ref<Battle> battle;

    explicit Fight(int level) {
        Module::start(programFolder().parent_path());
        // lateKinds reads tables(), so this has to stay behind Module::start.
        mKinds = lateKinds();
        mHeroes = bestHeroes();
        begin(level);
    }
    ~Fight() { battle = nullptr; }
    void begin(int level) {
        // The old battle leaves the scene before the new one enters, or both would be stepped and
        // drawn.
        if (battle) battle->root->remove();
        battle = make<Battle>(BattleEntry{.level = level});
        program.director.scene().add(battle->root);
    }
    void buildOnions(size_t count, int level) {
        build({{"T0101", 1, {Equip("1B1S1T1"), Equip("1B2S1T1"), Equip("1B3S1T1")}}}, count, level);
    }
    /// Towers of these kinds in turn, beside the road, so that all have somebody to strike.
    void build(const std::vector<TowerRecord>& kinds, size_t count, int level) {
        const auto isRoad = [&](int cell) {
            // A neighbour may lie outside the map; a null grid then counts as no road.
            const Grid* grid = battle->map->getGrid(cell);
            return grid && grid->type == GridType::Road;
        };
        for (Grid& grid : battle->map->grids()) {
            const int cell = grid.getID();
            const bool reaches =
                isRoad(cell - 1) || isRoad(cell + 1) || isRoad(cell - 10) || isRoad(cell + 10);
            // Counted anew for each cell, so the number of towers also picks the next kind: with
            // 15 kinds, the tower after the fifteenth is of the first kind again. Once the count
            // is reached nothing more is built, so this may be called at every step.
            const size_t built = battle->towers->towers.size();
            if (reaches && grid.type == GridType::Build && built < count)
                battle->towers->createTower(kinds[built % kinds.size()], grid, level);
        }
    }
    /// Fills the field up to a hundred monsters on three paths: those of levels 60 to 90, each with three
    /// statuses, and always busy with their skills.
    void sendMonsters() {
        MonsterManager& monsters = *battle->monsters;
        // Filled up at each call, so that monsters which get through do not end the battle while
        // it is measured.
        battle->terminal->HP = 1000;
        while (monsters.mNormalNumber < 100) {
            const std::string& id = mKinds[size_t(mSent) % mKinds.size()];
            // Paths count from 1. On a map with two of them the monsters take 1, 2, 1, 2 and so
            // on.
            const int path = 1 + mSent % std::min(3, battle->map->getPathCount());
            Monster& monster = monsters.spawnMonster(id, path, 1, {1, 1e6}, false);
            // Starts them 0 to 9.5 cells along the road, so that they do not stand in one spot.
            // The counter goes up only here, after the kind and the path were chosen with its old
            // value.
            monster.moveForward(float(mSent++ % 20) * CELL / 2);
            for (const Status& status : {Status{StatusKind::SlowByPercent, -0.1},
                                         {StatusKind::Burn, -1},
                                         {StatusKind::MDefence, -0.1}}) {
                Status lasting = status;
                // Long enough that the statuses do not run out while the monster is in use.
                lasting.duration = 1000;
                lasting.interval = 1;
                monster.propertyChange(lasting, AttackKind::Active);
            }
        }
        // Shortens long waits but leaves shorter ones alone. Setting them to 1 outright would
        // start the wait again at each step, and no skill would ever be ready.
        for (Monster& monster : monsters)
            for (SkillSlot& skill : monster.mSkills) skill.mCoolDown = std::min(skill.mCoolDown, 1.0);
    }
    /// A fever without end, heroes of all kinds that cast five skills a second, and always some traps on the
    /// road and gifts in the air.
    void rage() {
        // Does its work in the first step; later calls find 25 towers and add none.
        build(mHeroes, 25, 3);
        if (!battle->fever->isRunning()) battle->fever->addFeverBonusTime(1000);
        // What follows happens in one step of twelve, which makes five casts a second at sixty
        // steps.
        if (program.scheduler.steps() % 12) return;

        const auto& towers = battle->towers->towers;
        // The counter moves on with each cast, so the heroes take turns; it also picks the trap
        // and the gift below.
        Tower& hero = *towers[size_t(++mCasts) % towers.size()];
        const auto away = [&](const Monster& monster) {
            return distance(monster.getPosition(), hero.getPosition());
        };
        // Stays null on an empty field and is used below without a check, so sendMonsters has to
        // come before this in the same step.
        const Monster* nearest = nullptr;
        for (const Monster& monster : *battle->monsters)
            if (!nearest || away(monster) < away(*nearest)) nearest = &monster;
        // A full store of power first, so that the hero need not earn it by fighting.
        hero.increasePower(Tower::MAX_POWER);
        hero.useSkill(nearest->getPosition());

        constexpr const char* TRAPS[] = {"Level1_Spring_1ob", "Level1_Rock_1ob", "Level1_Bomb_1ob"};
        Grid* const cell = battle->map->getGrid(nearest->getPosition());
        // The nearest monster may stand off the road or on a cell that already has its trap; then
        // none is laid this time.
        if (cell && cell->type == GridType::Road && !battle->blocks->traps.isReserved(*cell))
            battle->blocks->layTrap(TRAPS[mCasts % 3], *cell).changeState(*cell);
        const auto& gifts = tables().KillPropCsv;
        // The limit of six keeps gifts that nobody collects from piling up.
        if (battle->gifts->layer->children().size() < 6)
            battle->gifts->createItemBlock(gifts.begin()[size_t(mCasts) % gifts.size()]);
    }
    // Monsters in the middle of a skill at this moment. It is reported beside the time to show
    // that the crowd was really busy.
    double casting() const {
        double count = 0;
        for (const Monster& monster : *battle->monsters) count += bool(monster.mSkill);
        return count;
    }

private:
    static std::vector<std::string> lateKinds() {
        // The set drops kinds that come in several waves and sorts the rest, so each run sends the
        // same monsters in the same order.
        std::set<std::string> kinds;
        for (int level = 60; level <= 90; ++level)
            for (const WaveRow& row : tables().WaveCsv.find(level))
                for (const MonsterRun& run : tables().MonsterGroupCsv.at(row.Name).runs)
                    if (const MonsterRow* const kind = tables().MonsterCsv.find(run.id);
                        kind && kind->Type != MonsterType::Boss)
                        kinds.insert(run.id);
        return {kinds.begin(), kinds.end()};
    }
    static std::vector<TowerRecord> bestHeroes() {
        std::vector<TowerRecord> heroes;
        // Fifteen records for 25 towers: the first ten kinds stand on the field twice.
        for (int type = 1; type <= 15; ++type) {
            const auto worn = [&](int slot) { return Equip(equipID(type, slot, 10, 1)); };
            heroes.emplace_back(towerID(type, 10), 60, std::array{worn(1), worn(2), worn(3)});
        }
        return heroes;
    }
    std::vector<std::string> mKinds; ///< in the order in which they come
    std::vector<TowerRecord> mHeroes;
    int mSent = 0, mCasts = 0;
};

/// One step of a hundred monsters and 25 towers that attack.
void crowd(benchmark::State& state) {
    Fight fight(28);
    fight.battle->startGame();
    fight.buildOnions(25, 1);
    const auto step = [&] {
        fight.sendMonsters();
        fight.program.tick();
    };
    // Ten seconds of game time, not measured.
    for (int i = 0; i < 600; ++i) step(); // until they are busy
    for (auto _ : state) step();
    state.counters["casting"] = fight.casting();
    // Steps of a halted program or a finished battle would be cheap and give a false time, so the
    // result is marked as an error.
    if (fight.program.halted() || fight.battle->isOver()) state.SkipWithError("the battle has ended");
}

/// The same, and its picture.
void frame(benchmark::State& state) {
    // Made before the fight and therefore destroyed after it, so the window outlives what was
    // drawn in it.
    Window window({.offscreen = true});
    Fight fight(28);
    fight.battle->startGame();
    fight.buildOnions(25, 1);
    const auto draw = [&] {
        fight.sendMonsters();
        fight.program.tick();
        window.renderer().begin(window.points(), 640, 960);
        fight.program.draw(window.renderer());
        window.renderer().end();
    };
    for (int i = 0; i < 60; ++i) draw(); // until all art is read
    for (auto _ : state) draw();
    state.counters["draws"] = window.renderer().draws();
}

/// The last level at its worst: how long a step takes, without its picture, and how many calls that needs.
void late(benchmark::State& state) {
    Fight fight(90);
    Renderer bare(true);
    fight.battle->startGame();
    const auto step = [&] {
        fight.sendMonsters();
        fight.rage();
        fight.program.tick();
    };
    int draws = 0;
    const auto draw = [&] {
        bare.begin(fight.program.window(), 640, 960);
        fight.program.draw(bare);
        bare.end();
        draws = std::max(draws, bare.draws());
    };
    // Pictures are drawn only in this untimed part. The reported number of draws is the highest of
    // these 600 frames.
    for (int i = 0; i < 600; ++i) step(), draw();
    for (auto _ : state) step();
    state.counters["casting"] = fight.casting();
    state.counters["draws"] = draws;
    if (fight.program.halted() || fight.battle->isOver()) state.SkipWithError("the battle has ended");
}

double secondsOf(const std::function<void()>& work) {
    // A steady clock, as changes of the system's time must not show in the result.
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// The longest step while eleven bombs burst together in a crowd.
void blast(benchmark::State& state) {
    Fight fight(28);
    for (auto _ : state) {
        // Bombs and monsters are used up by the blast, so each round needs a new battle.
        fight.begin(28);
        fight.battle->startGame();
        fight.sendMonsters();
        // Counted up inside the condition below, after the check for eleven, so only cells that
        // get a bomb count.
        int bombs = 0;
        for (Grid& cell : fight.battle->map->grids())
            if (cell.type == GridType::Road && cell.gridY > 1 && bombs < 11 && ++bombs)
                fight.battle->blocks->layTrap("Level1_Bomb_dasuan1ob", cell).changeState(cell);
        double longest = 0;
        for (int i = 0; i < 60; ++i) longest = std::max(longest, secondsOf([&] { fight.program.tick(); }));
        // Only the longest of the sixty steps is reported; building the battle is left out. This
        // needs UseManualTime at the registration.
        state.SetIterationTime(longest);
    }
}

/// The slowest among the first pictures of all that stands, walks or fights on the field.
void firstDraw(benchmark::State& state) {
    for (auto _ : state) {
        // A new window and program each round, or the pictures would no longer be the first ones.
        Window window({.offscreen = true});
        Fight fight(1);
        fight.program.frames.readAhead = true;
        double longest = 0;
        std::string slowest;
        const auto draw = [&](const std::string& file, const std::string& animation) {
            bool loaded = false; // in the background, with its pictures
            // Loading needs ticks to finish, so the program is stepped until the callback has
            // come. None of this is in the measured time.
            fight.program.armatures.loadLater(file, [&](bool) { loaded = true; });
            while (!loaded) fight.program.tick();
            const Ref<Armature> figure = loadArmature(file);
            figure->play(animation);
            fight.program.director.scene().add(figure);
            const double time = secondsOf([&] {
                window.renderer().begin(window.points(), 640, 960);
                figure->visit(window.renderer(), {}, 1);
                window.renderer().end();
            });
            figure->remove();
            window.renderer().read(); // the next one shall not wait for this
            // Has to compare before the next line raises the longest time.
            if (time > longest) slowest = file;
            longest = std::max(longest, time);
        };
        draw(tables().TowerCsv.at("T0101").ModelFile, "Idle"); // the window itself has its first time, too
        // Forgets the time of the trial picture just drawn.
        longest = 0;
        for (const ObstacleRow& row : tables().BlockCsv)
            if (row.IsInteractionOrNot != BlockKind::Plain) draw(row.file(), row.CoolingAct);
        for (const MonsterRow& row : tables().MonsterCsv) draw(row.ModelFile, "MoveL");
        for (const TowerRow& row : tables().TowerCsv) draw(row.ModelFile, "Idle");
        state.SetIterationTime(longest);
        state.SetLabel(slowest);
    }
}

/// A whole battle, from the countdown to its end.
void level1(benchmark::State& state) {
    Fight fight(1);
    // The steps run on through all battles of this benchmark, so the difference covers them
    // together.
    const uint64_t before = fight.program.scheduler.steps();
    for (auto _ : state) {
        fight.begin(1);
        fight.buildOnions(12, 3);
        fight.battle->countDown();
        while (!fight.battle->isOver() && !fight.program.halted()) fight.program.tick();
        if (fight.battle->terminal->HP <= 0) state.SkipWithError("lost");
    }
    // The seconds of game time are divided by the measured time: 3600 steps in half a second give
    // 120, that is 120 times as fast as play.
    state.counters["real time"] = benchmark::Counter(double(fight.program.scheduler.steps() - before) / 60,
                                                     benchmark::Counter::kIsRate);
}
}

BENCHMARK(level1)->Name("Battle/level1")->Unit(benchmark::kMillisecond);
BENCHMARK(crowd)->Name("Battle/crowd")->Unit(benchmark::kMicrosecond);
BENCHMARK(late)->Name("Battle/late")->Unit(benchmark::kMicrosecond);
// The number of rounds is fixed because the library sees only the short time reported by hand, and
// would otherwise repeat the long preparation very often.
BENCHMARK(blast)->Name("Battle/blast")->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(20);
BENCHMARK(firstDraw)->Name("Battle/firstDraw")->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(3);
BENCHMARK(frame)->Name("Battle/frame")->Unit(benchmark::kMicrosecond);
