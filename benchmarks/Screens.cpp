#include "base/ProgramFolder.h"
#include "base/TemporaryFolder.h"
#include "benchmarks/Allocations.h"
#include "benchmarks/RichPlayer.h"
#include "engine/Renderer.h"
#include "engine/ScrollView.h"
#include "src/common/Module.h"
#include "src/net/Endpoints.h"
#include "src/screens/AllScreens.h"
#include "src/screens/EquipCombineUI.h"
#include "src/screens/LevelStartUI.h"
#include "src/screens/WorldMap.h"

#include <benchmark/benchmark.h>

namespace {
/// The game of somebody who has everything, without a window.
struct Session {
    const TemporaryFolder folder;
    Engine program{{folder}};
    Endpoints connection{[](const std::string&, const std::string&, const auto&) {}};
    Renderer bare{true};

    Session() {
        Module::start(programFolder().parent_path());
        newAccount();
        account().apply(everything());
        account().player.towers.at("1").mEquips[0] = Equip(equipID(1, 1, 5, 1)); // something to forge
        screens() = {{"heroes", makeCharacterMainUI()}, {"team", makeChangeCharacterUI()},
                     {"bag", makeDepotBagUI()},         {"handbook", makeHandbookUI()},
                     {"equipment", makeEquipmentUI()},  {"forge", makeEquipCombineUI()}};
    }

    void frame() {
        program.tick();
        bare.begin(program.window(), 640, 960);
        program.draw(bare);
        bare.end();
    }
    /// Until the screen before has gone and all art is read.
    void settle() {
        for (int i = 0; i < 120; ++i) frame();
    }
};

const std::map<std::string, void (*)()> SCREENS{
    {"world map", [] { WorldMap::show(); }},
    {"level dialog", [] { LevelStartUI::show(12); }},
    {"heroes", [] { openScreen("heroes"); }},
    {"team", [] { openScreen("team"); }},
    {"bag", [] { openScreen("bag"); }},
    {"handbook", [] { openScreen("handbook"); }},
    {"equipment",
     [] {
         openScreen("equipment", {{"hero", "1"}, {"slot", 1}});
     }},
    {"forge",
     [] {
         openScreen("forge", {{"hero", "1"}, {"slot", 1}});
     }},
};

/// From the touch to the first step of a screen whose art is loaded: the worst of all.
void open(benchmark::State& state) {
    Session session;
    for (const auto& [name, show] : SCREENS) {
        show();
        session.settle();
    }
    std::map<std::string, double> worst;
    for (auto _ : state) {
        double longest = 0;
        for (const auto& [name, show] : SCREENS) {
            const auto start = std::chrono::steady_clock::now();
            show();
            session.frame();
            const double time =
                std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
            worst[name] = std::max(worst[name], time);
            longest = std::max(longest, time);
            session.settle();
        }
        state.SetIterationTime(longest);
    }
    const auto slowest = std::ranges::max_element(worst, {}, [](const auto& each) { return each.second; });
    state.SetLabel(slowest->first);
}

ScrollView* findMap(Node& node) {
    if (const auto map = dynamic_cast<ScrollView*>(&node)) return map;
    for (const Ref<Node>& child : node.children())
        if (ScrollView* map = findMap(*child)) return map;
    return nullptr;
}

/// One frame of the map of the levels in motion.
void scroll(benchmark::State& state) {
    Session session;
    WorldMap::show();
    session.settle();
    ScrollView& map = *findMap(session.program.director.scene());
    const float end = map.smallestOffset().y;
    auto move = [&, y = end, step = 7.f]() mutable {
        if (y + step > 0 || y + step < end) step = -step;
        map.setOffset({0, y += step});
        session.frame();
    };
    for (float way = 0; way < -2 * end; way += 7) move(); // until all art is read
    const size_t before = allocations();
    for (auto _ : state) move();
    state.counters["allocations"] = double(allocations() - before) / double(state.iterations());
}
}

BENCHMARK(open)->Name("Screens")->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(scroll)->Name("Screens/map scrolls")->Unit(benchmark::kMicrosecond);
