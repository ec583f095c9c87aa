#include "base/Files.h"
#include "base/Log.h"
#include "base/ProgramFolder.h"
#include "server/HttpService.h"
#include "server/Server.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

#include <csignal>

namespace {
constexpr const char* USAGE = R"(usage: krovant-server --data DIR [--port N]
Keeps all accounts in DIR. Only games on this computer reach it, unless DIR/settings.json lets others in and names
the address at which they find this computer:
    {"listen": "0.0.0.0", "address": "192.168.1.5"}
server/Settings.h lists all settings.
)";

/// The compiled tables lie beside the program, their sources in the checkout.
void loadTables(const std::filesystem::path& folder) {
    const auto home = programFolder();
    Files files(folder);
    files.addSearchPath(home / "data");
    files.addSearchPath(home.parent_path() / "res");
    loadTables(files);
    for (const AnyTable* table : tables().all())
        if (!table->size())
            throw std::runtime_error(text("the table ", table->name(), " is missing. All belong into ",
                                          (home / "data/tables").string()));
}
}

int main(int count, char** arguments) {
    std::string folder, port;
    const std::map<std::string_view, std::string*> options{{"--data", &folder}, {"--port", &port}};
    for (int i = 1; i < count; i += 2) {
        const auto option = options.find(arguments[i]);
        if (option == options.end() || i + 1 == count) return fputs(USAGE, stderr), 2;
        *option->second = arguments[i + 1];
    }
    if (folder.empty()) return fputs(USAGE, stderr), 2;

    // Only the wait below takes these signals.
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    try {
        loadTables(folder);
        Settings settings = loadSettings(
            folder, {{"address", "127.0.0.1"}, {"language", systemLanguage()}, {"testPlatform", false}});
        if (!port.empty()) settings.port = read<int>(Json(port));
        HttpService http(settings);
        settings.port = http.port();
        Server server(folder, settings);
        std::thread serving([&] { http.run(server); });
        logLine("listening", text(settings.listen, ":", settings.port));
        int signal = 0;
        sigwait(&ends, &signal);
        http.stop();
        serving.join();
    } catch (const std::exception& error) {
        logLine(error.what());
        return 1;
    }
}
