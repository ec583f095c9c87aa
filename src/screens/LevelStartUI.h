#pragma once

/// The door to a normal or hard level: what it asks for and gives, its map, the best players, the team and
/// the way into battle.
struct LevelStartUI {
    /// Makes the level the current one and opens the dialog over the running scene.
    static void show(int levelId);
};
