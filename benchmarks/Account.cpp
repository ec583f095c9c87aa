/*
 * Measures the way of a login reply from its bytes to the account. The reply is built once, before
 * the timing, and the connection gets a sender that hands it over at once, so no network takes
 * part.
 */
#include "base/Digest.h"
#include "base/ProgramFolder.h"
#include "base/TemporaryFolder.h"
#include "benchmarks/RichPlayer.h"
#include "engine/Engine.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"

#include <benchmark/benchmark.h>

namespace {
/// From the bytes of the reply to the account.
void apply(benchmark::State& state) {
    const TemporaryFolder folder;
    Engine program({folder});
    program.files.addSearchPath(programFolder() / "data");
    loadTables(program.files);
    // The log is silenced while measuring and put back at the end.
    const auto log = redirectLog([](std::string_view) {});
    const std::string data = everything().dump(),
                      reply = Json{{"result", 0}, {"data", data}, {"sign", md5(data)}}.dump();
    {
        Endpoints connection([&](const std::string&, const std::string&, const auto& done) { done(reply); });
        connection.Session = "s";
        for (auto _ : state)
            connection.getUserInfo({}, [](const Reply& whole) {
                // A new account each round keeps one round from building on what the last one
                // applied.
                newAccount();
                account().apply(whole.data);
            });
    }
    state.SetBytesProcessed(int64_t(state.iterations() * reply.size()));
    redirectLog(log);
}
BENCHMARK(apply)->Name("Account/apply")->Unit(benchmark::kMillisecond);
}
