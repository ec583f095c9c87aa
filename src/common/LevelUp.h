#pragma once
#include "engine/Node.h"

/// Celebrates over the running scene that the player has reached a new level. A touch ends it.
struct LevelUp {
    std::string name;
    Ref<Node> portrait; ///< a round one
    int from, to;
};
void celebrateLevelUp(const LevelUp& player);
