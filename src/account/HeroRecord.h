#pragma once
#include "base/Json.h"

/// A tower as the server tells it.
struct HeroRecord {
    std::string id = field("id"), no = field("no");
    std::optional<int> lvl = field("lvl", std::nullopt);
    Json equipment = field("equipment", Json());
};
