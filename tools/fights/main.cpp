#include "base/Files.h"
#include "base/TemporaryFolder.h"
#include "engine/Window.h"
#include "server/Armies.h"
#include "server/Computers.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/pvp/PVPScene.h"
#include "src/common/Module.h"
#include "src/net/Endpoints.h"
#include "tools/defender/Legions.h"

#include <iostream>

namespace {
namespace fs = std::filesystem;
constexpr int LONGEST = 600, BETWEEN_PICTURES = 4; ///< seconds

struct Outcome {
    bool won = false;
    int seconds = 0;
};

/// Lets them fight to the end. `watch` is called every second.
Outcome fight(const PVPData& data, const std::function<void(int second)>& watch) {
    const auto scene = make<PVPScene>(data);
    for (const auto& step : scene->steps()) step();
    engine().director.replace(scene);
    engine().tick();
    std::optional<bool> won;
    scene->battle->onEnd = [&](bool win) { won = win; };
    scene->battle->start();
    int second = 0;
    while (!won && second < LONGEST && !engine().halted()) {
        watch(second++);
        for (int i = 0; i < 60; ++i) engine().tick();
    }
    if (!won) throw std::runtime_error("it never ends");
    return {*won, second};
}
}

/// fights OWN ENEMY [SEEDS]: lets the legions of two computer players fight so many times, and tells how it
/// ends. fights OWN ENEMY DIR: saves a picture of every few seconds of one battle.
int main(int count, char** words) {
    if (count < 3) return fputs("usage: fights OWN ENEMY [SEEDS | DIR]\n", stderr), 2;
    const TemporaryFolder folder;
    int failed = 0;
    try {
        const int own = std::stoi(words[1]), enemy = std::stoi(words[2]);
        const std::string last = count > 3 ? words[3] : "1";
        const bool draws = !toNumber(last);
        std::optional<Window> window;
        if (draws) {
            fs::create_directories(last);
            window.emplace(Window::Options{.offscreen = true});
        }
        Engine program({folder});
        Module::start(".");
        Endpoints servers;
        newAccount();
        const auto legion = [](int number) { return computerPlayer(number, COMPUTERS, "EN"); };
        const bool isBelieved = canBeat(legion(own), legion(enemy));
        for (int seed = 1; seed <= (draws ? 1 : std::stoi(last)); ++seed) {
            const auto start = std::chrono::steady_clock::now();
            const Outcome outcome = fight(computerBattle(own, enemy, uint64_t(seed)), [&](int second) {
                if (draws && second % BETWEEN_PICTURES == 0)
                    writeFile(fs::path(last) / (padded(second, 3) + ".png"), encodePng(window->picture()));
            });
            const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
            std::cout << (outcome.won ? "won" : "lost") << " after " << outcome.seconds << " seconds, "
                      << int(outcome.seconds / took.count()) << " times as fast"
                      << (outcome.won && !isBelieved ? ", but the server refuses it\n" : "\n");
        }
        program.director.replace(makeLayer());
        program.tick();
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        failed = 1;
    }
    return failed;
}
