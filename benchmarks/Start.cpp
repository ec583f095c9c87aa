#include "base/Store.h"
#include "base/TemporaryFolder.h"
#include "base/Text.h"

#include <benchmark/benchmark.h>

#include <csignal>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
/// From the start of the game's process until its log says this; "cpu" is the milliseconds that all its
/// threads have worked.
void start(benchmark::State& state, const std::string& moment) {
    const TemporaryFolder home;
    std::filesystem::create_directories(home / "krovant");
    Store(home / "krovant/settings.json").set("firstLogin", 1); // the agreement is accepted
    double work = 0;
    for (auto _ : state) {
        int output[2];
        if (pipe(output)) return state.SkipWithError("no pipe");
        const pid_t game = fork();
        if (game == 0) {
            dup2(output[1], STDERR_FILENO); // where its log goes
            setenv("SDL_VIDEODRIVER", "offscreen", true);
            setenv("SDL_AUDIODRIVER", "dummy", true);
            setenv("XDG_DATA_HOME", home.c_str(), true);
            execl("build/krovant", "krovant", nullptr);
            _exit(1);
        }
        close(output[1]);
        std::string log;
        char part[1000];
        for (ssize_t length; log.find(moment) == log.npos;) {
            if ((length = read(output[0], part, sizeof part)) <= 0) break;
            log.append(part, size_t(length));
        }
        state.PauseTiming();
        close(output[0]);
        kill(game, SIGKILL);
        rusage used{};
        wait4(game, nullptr, 0, &used);
        for (const timeval& time : {used.ru_utime, used.ru_stime})
            work += double(time.tv_sec) * 1000 + double(time.tv_usec) / 1000;
        if (log.find(moment) == log.npos) return state.SkipWithError("build/krovant does not come so far");
        state.ResumeTiming();
    }
    state.counters["cpu"] = benchmark::Counter(work, benchmark::Counter::kAvgIterations);
}
}

BENCHMARK_CAPTURE(start, , "first picture")->Name("Start")->UseRealTime()->Unit(benchmark::kMillisecond);
/// The login's buttons come with the answer to the version check.
BENCHMARK_CAPTURE(start, , "I:local/check_version")
    ->Name("Start/login")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
