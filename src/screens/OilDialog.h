#pragma once
#include "src/account/TowerRecord.h"

/// Offers the player's oils for a piece that a hero wears.
void showOils(const TowerRecord& hero, int slot);
