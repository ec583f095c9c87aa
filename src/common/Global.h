#pragma once
#include "engine/Engine.h"

/// Sizes and places that the whole game shares. Lengths are design points, whatever the display.
struct Global {
    static constexpr Size winSize{640, 960};  ///< the design area, which lies in the middle of the window
    static constexpr Size resSize{720, 1496}; ///< pictures that fill any window
    /// The middle of the window.
    static Point centerPoint() { return {engine().window().width / 2, engine().window().height / 2}; }

    /// How much lower than its place on the road a monster is drawn.
    static constexpr float MONSTER_SHIFT_Y = 20;

    /// Layers of the battle map, from below.
    enum {
        UNDER_ZORDER_BLOCK = 100,
        UNDER_ZORDER_TOWER = 200,
        UNDER_ZORDER_MONSTER_SHADOW = 301, ///< the first of MonsterLayers; the others follow
        UNDER_ZORDER_MONSTER = 310,
        UNDER_ZORDER_TERMINAL, ///< the goal
        UNDER_ZORDER_MONSTER_MONEY = 320,
    };
};
