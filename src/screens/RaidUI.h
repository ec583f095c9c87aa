#pragma once

/// Wins a level that has all its stars without a fight: once, or as often as it can be played today.
struct RaidUI {
    /// Opens over the current level's dialog, or says why there is nothing to sweep.
    static void show();
};
