#pragma once
#include "engine/Late.h"
#include "src/account/TowerRecord.h"

/// Offers the player's oils for a piece that a hero wears, and calls back whenever one has been used.
void showOils(const TowerRecord& hero, int slot, Late<> used);
