#include "tests/battle/MonsterField.h"

#include "base/Json.h"

namespace {
/// Found before all that the game has.
void put(const std::filesystem::path& name, const std::string& content) {
    writeFile(engine().files.createFolder(name.parent_path()) / name.filename(), content);
}
}

Battle& MonsterField::lay(int level, const std::vector<std::vector<int>>& paths,
                          const std::map<int, std::string>& blocks) {
    Json groups = Json::object();
    for (const auto& path : paths) {
        Json& points = groups[text("PATH", groups.size() + 1)] = Json::array();
        for (int cell : path)
            points.push_back({{"X", cell % 10 * 160 - 240}, {"Y", (12 - cell / 10) * 160 + 80}});
    }
    std::vector<Json> cells(96, Json::object()); // the uppermost row comes first
    for (const auto& [cell, id] : blocks) cells[size_t((12 - cell / 10) * 8 + cell % 10 - 1)]["Block"] = id;
    put(mapFile(level), Json{{"Groups", groups}, {"GTable", cells}}.dump());
    return build(level);
}

void MonsterField::draw(const std::string& file, const std::map<std::string, double>& animations,
                        const std::string& event) {
    Json list = Json::array();
    for (const auto& [name, length] : animations) {
        const double seconds = std::abs(length);
        list.push_back({{"name", name},
                        {"seconds", seconds},
                        {"loop", length < 0},
                        {"events", {{{"name", event}, {"seconds", seconds / 2}, {"bone", "body"}}}}});
    }
    put(file,
        Json{{"box", {-50, 0, 100, 120}}, {"bones", {{{"name", "body"}}}}, {"animations", list}}.dump());
}
