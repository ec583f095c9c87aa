#pragma once
#include "src/account/TowerRecord.h"

/// Offers the player's oils for a piece that a hero wears, and calls back whenever one has been used.
void showOils(const TowerRecord& hero, int slot, std::function<void()> used);
