#include "server/Settings.h"

#include "base/Files.h"

Settings loadSettings(const std::filesystem::path& folder, Json defaults) {
    const std::filesystem::path path = folder / "settings.json";
    if (const auto file = readFile(path)) {
        const auto json = parseJson(*file);
        if (!json || !json->is_object()) throw std::runtime_error(text("no JSON object: ", path.string()));
        defaults.update(*json);
    }
    return read<Settings>(defaults);
}
