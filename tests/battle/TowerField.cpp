#include "tests/battle/TowerField.h"

#include "base/Json.h"

void TowerField::write(const std::string& file, const std::vector<Animation>& animations) {
    Json list = Json::array();
    for (const auto& [name, event, loops] : animations) {
        Json events = Json::array();
        if (!event.empty()) events.push_back({{"name", event}, {"seconds", 0.15}});
        list.push_back({{"name", name}, {"seconds", 0.3}, {"loop", loops}, {"events", events}});
    }
    const auto path = engine().files.createFolder("figures") / file;
    std::filesystem::create_directories(path.parent_path());
    writeFile(path,
              Json{{"box", {-45, 0, 90, 110}}, {"bones", {{{"name", "body"}}}}, {"animations", list}}.dump());
}
