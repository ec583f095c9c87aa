#include "server/Server.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/ProgramFolder.h"
#include "server/HttpService.h"
#include "tables/Tables.h"
#include "tests/server/HttpPlayer.h"

#include <benchmark/benchmark.h>

namespace {
using std::chrono::steady_clock;

constexpr int ACCOUNTS = 200, REQUESTS_PER_SECOND = 2000;
constexpr int BATTLES = 50; ///< of each account

/// A day passes each second, so that nobody runs out of stamina and tries.
struct FastClock : Clock {
    double now() const override { return start + (Clock::now() - start) * 86400; }
    const double start = Clock::now();
};

/// Enters levels and wins them. Requests are sent when they are due, at even intervals.
struct Fighter {
    Fighter(int port, int place) : player(port, text("fighter ", place), true), number(place) {
        player.login();
    }

    void fight(steady_clock::time_point start) {
        for (int level = 1; level <= BATTLES; ++level) {
            const std::string entry = ask(start, "enter_tollgate", {{"tollgate_id", level}});
            const size_t germ = entry.find("germ");
            if (germ == entry.npos) continue;
            report["data"]["tollgate_id"] = level;
            report["data"]["germ"] = strtoll(&entry[entry.find_first_of("0123456789", germ)], nullptr, 10);
            ask(start, "game_end", {{"ts", 1}, {"game_data", report}});
        }
    }

    std::string ask(steady_clock::time_point start, const char* endpoint, const HttpPlayer::Fields& fields) {
        const auto due =
            start
            + std::chrono::microseconds(1'000'000) * (number + ACCOUNTS * asked++) / REQUESTS_PER_SECOND;
        const std::string body = player.body(fields);
        std::this_thread::sleep_until(due);
        const std::string reply = player.post(endpoint, body).value_or("");
        if (reply.starts_with(R"({"result":0,)"))
            times.push_back(std::chrono::duration<double, std::milli>(steady_clock::now() - due).count());
        return reply;
    }

    HttpPlayer player;
    const int number;
    int asked = 0;
    Json report = battleReport(0, {{"germ", 0}}, 0);
    std::vector<double> times; ///< of the replies that came, in milliseconds
};

void battles(benchmark::State& state) {
    const auto folder = std::filesystem::temp_directory_path() / "krovant-benchmark";
    std::filesystem::remove_all(folder);
    Files files(folder);
    files.addSearchPath(programFolder() / "data");
    loadTables(files);
    const auto console = redirectLog([](std::string_view) {});
    const Settings settings = loadSettings(folder, {{"tokenSeconds", INT_MAX}});
    const FastClock clock;
    HttpService http(settings);
    Server server(folder, settings, clock);
    std::thread serving([&] { http.run(server); });
    std::vector<std::unique_ptr<Fighter>> fighters;
    for (int i = 0; i < ACCOUNTS; ++i) fighters.push_back(std::make_unique<Fighter>(http.port(), i));

    for (auto _ : state) {
        const auto start = steady_clock::now() + std::chrono::milliseconds(100);
        std::vector<std::thread> threads;
        for (const auto& fighter : fighters) threads.emplace_back([&] { fighter->fight(start); });
        for (std::thread& thread : threads) thread.join();
    }
    http.stop();
    serving.join();
    redirectLog(console);

    std::vector<double> times;
    for (const auto& fighter : fighters)
        times.insert(times.end(), fighter->times.begin(), fighter->times.end());
    std::ranges::sort(times);
    state.counters["lost"] = ACCOUNTS * BATTLES * 2 - double(times.size());
    for (const auto& [name, part] : {std::pair("p50_ms", 0.5), {"p99_ms", 0.99}, {"max_ms", 1.0}})
        state.counters[name] = times.empty() ? 0 : times[size_t(double(times.size() - 1) * part)];
}
BENCHMARK(battles)->Name("Server/battles")->Iterations(1)->Unit(benchmark::kMillisecond);
}
