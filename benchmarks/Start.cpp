#include "base/Store.h"
#include "base/TemporaryFolder.h"
#include "base/Text.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <csignal>
#include <cstring>
#include <filesystem>

namespace {
/// From the start of the process to the login buttons: they come with the answer to the version check.
void startToLogin(benchmark::State& state) {
    const TemporaryFolder home;
    std::filesystem::create_directories(home / "krovant");
    Store(home / "krovant/settings.json").set("firstLogin", 1);
    const std::string command = text("echo $$; exec env XDG_DATA_HOME=", home.string(),
                                     " SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy build/krovant 2>&1");
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        FILE* game = popen(command.c_str(), "r");
        int process = 0;
        if (fscanf(game, "%d", &process) != 1) throw std::runtime_error("the game does not start");
        bool answered = false;
        for (char line[1000]; !answered && fgets(line, sizeof line, game);)
            answered = strstr(line, "I:local/check_version");
        if (!answered) state.SkipWithError("no login");
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        kill(process, SIGKILL);
        pclose(game);
    }
}
}

BENCHMARK(startToLogin)->Name("Start/login")->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);
