#pragma once

/// Celebrates over the running scene that the player has reached a new level, unless that has been done. A
/// touch ends it.
void celebrateLevel();
