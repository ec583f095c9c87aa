#pragma once
#include "engine/Sprite.h"

/// Celebrates over the running scene that the player has reached a new level. A touch ends it.
struct LevelUp {
    std::string name;
    Ref<Sprite> portrait;
    int from, to;
};
void celebrateLevelUp(const LevelUp& player);
