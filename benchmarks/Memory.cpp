/*
 * Measures the peak memory of a separate program that plays the tour. It is started as a child
 * process, and while it runs the system is asked again and again for its highest use so far.
 */
#include "base/TemporaryFolder.h"
#include "base/Text.h"

#include <benchmark/benchmark.h>

#include <fcntl.h>
#include <fstream>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
/// The most memory that a process has had so far, with all that software drawing keeps in it; 0 once it has
/// ended.
double peakOf(pid_t process) {
    std::ifstream status(text("/proc/", process, "/status"));
    // Goes word by word to the label, then takes the number behind it, in kilobytes: 204800 gives
    // 200 MB.
    for (std::string word; status >> word;)
        if (double kilobytes; word == "VmHWM:" && status >> kilobytes) return kilobytes / 1024;
    return 0;
}

/// A new player's way through the whole game.
void tour(benchmark::State& state) {
    const TemporaryFolder folder;
    double peak = 0;
    for (auto _ : state) {
        std::string program = "build/tour", pictures = folder;
        char* const words[] = {program.data(), pictures.data(), nullptr};
        posix_spawn_file_actions_t quietly;
        posix_spawn_file_actions_init(&quietly);
        posix_spawn_file_actions_addopen(&quietly, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
        // Follows the opening of /dev/null, so that errors go there too.
        posix_spawn_file_actions_adddup2(&quietly, STDOUT_FILENO, STDERR_FILENO);
        pid_t process = 0;
        if (posix_spawn(&process, program.c_str(), &quietly, nullptr, words, environ))
            return state.SkipWithError("build/tour does not start");
        int result = 0;
        // Zero means still running. The peak has to be read before the end, as it is gone
        // afterwards.
        while (!waitpid(process, &result, WNOHANG)) {
            peak = std::max(peak, peakOf(process));
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        if (result) state.SkipWithError("the tour has failed");
    }
    state.counters["MB"] = peak;
}
}

// Real time, because the work is done in the other process.
BENCHMARK(tour)->Name("Memory/tour")->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);
