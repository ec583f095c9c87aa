#pragma once
#include "engine/Node.h"

/// The layer of a battle that carries its menus, panels and marks. With its touches switched on, as they are
/// to be whenever the battle does not run, it keeps those that none of these takes off the map.
struct UserInterfaceLayer {
    /// Its touches are off at first. `isGuildLvl` tells whether a lesson holds the battle; then all pass.
    static Ref<Node> create(std::function<bool()> isGuildLvl);
};
