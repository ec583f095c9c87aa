#pragma once

/// Shows a new level of the player that has not been celebrated yet.
void celebrateLevel();
