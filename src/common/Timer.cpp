#include "src/common/Timer.h"

#include "engine/Engine.h"

namespace {
struct Waiting {
    Units delay;
    Late<> func;
    int number; ///< tells a timer from a later one of the same name
};
struct Timers : std::map<std::string, Waiting> {
    int lastNumber = 0;
    Weak<Node> ticking;
    double lastTick = 0; ///< on the clock
};
Timers& timers() { return engine().own<Timers>(); }

void tick(double seconds) {
    // Steps stand still while the device sleeps.
    const double now = engine().clock.now();
    seconds = std::max(seconds, now - std::exchange(timers().lastTick, now));
    // Callbacks add, replace and clear timers: what they add counts from the next tick on.
    std::vector<std::pair<std::string, int>> due;
    for (auto& [name, timer] : timers())
        if ((timer.delay -= toUnits(seconds)) <= 0) due.emplace_back(name, timer.number);
    for (const auto& [name, number] : due) {
        const auto found = timers().find(name);
        if (found == timers().end() || found->second.number != number) continue;
        const auto func = std::move(found->second.func);
        timers().erase(found);
        func();
    }
}
}

void Timer::addTimer(const std::string& name, double seconds, Late<> func) {
    timers()[name] = {toUnits(seconds), std::move(func), ++timers().lastNumber};
}

void Timer::clear() { timers().clear(); }

void Timer::schedule(Node& scene) {
    if (const Ref<Node> old = timers().ticking.get()) old->remove();
    const auto node = make<Node>();
    node->onUpdate(tick, 1);
    scene.add(node);
    timers().ticking = node;
    timers().lastTick = engine().clock.now();
}
