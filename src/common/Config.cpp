#include "src/common/Config.h"

#include "base/Files.h"
#include "base/Json.h"

Config& config() {
    static Config current = read<Config>(Json::object());
    return current;
}

void loadConfig(const Files& files) {
    Json set = Json::object();
    Config next = read<Config>(set);
    for (size_t i = files.searchPaths().size(); i-- > 0;) {
        const auto path = files.searchPaths()[i] / "config.json";
        const auto file = readFile(path);
        if (!file) continue;
        try {
            Json more = set;
            more.update(Json::parse(*file));
            next = read<Config>(more);
            set = more;
        } catch (const std::exception& error) { logLine("broken settings", path.string(), error.what()); }
    }
    // What the running game has set stays, unless a file says otherwise.
    next.AllowShare = config().AllowShare;
    if (!set.contains("mDebugMode")) next.mDebugMode = config().mDebugMode;
    config() = next;
}
