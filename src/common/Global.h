#pragma once
#include "engine/Engine.h"

/// Sizes, places and limits that the whole game shares. Lengths are design points, whatever the display.
struct Global {
    static constexpr Size winSize{640, 960};  ///< the design area, which lies in the middle of the window
    static constexpr Size resSize{720, 1496}; ///< pictures that fill any window
    /// The middle of the window.
    static Point centerPoint() { return {engine().window().width / 2, engine().window().height / 2}; }

    /// Steps that the gifts of a battle go up to.
    static constexpr int maxTowerTypeLevel = 10, maxEquipUserStar = 10;

    /// How much lower than its place on the road a monster is drawn.
    static constexpr float MONSTER_SHIFT_Y = 20;

    /// Layers of the battle map, from below.
    enum {
        UNDER_ZORDER_TOOL = 1,
        UNDER_ZORDER_BLOCK = 100,
        UNDER_ZORDER_TOWER = 200,
        UNDER_ZORDER_MONSTER_SHADOW = 301,
        UNDER_ZORDER_MONSTER_BACKEFT,
        UNDER_ZORDER_MONSTER_ARMATURE,
        UNDER_ZORDER_MONSTER_FRONTEFT,
        UNDER_ZORDER_MONSTER_HPBAR,
        UNDER_ZORDER_MONSTER = 310,
        UNDER_ZORDER_TERMINAL, ///< the goal
        UNDER_ZORDER_MONSTER_MONEY = 320,
    };
};
