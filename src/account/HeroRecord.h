#pragma once
#include "base/Json.h"
#include "src/account/Level.h"

/// A tower as the server tells it.
struct HeroRecord {
    std::string id = field("id"), no = field("no");
    std::optional<Level> lvl = field("lvl", std::nullopt);
    Json equipment = field("equipment", Json());
};
