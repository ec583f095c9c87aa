#pragma once
#include "src/battle/pvp/PVPData.h"

/// The battle of two computer players of the game server, numbered from 1, the strongest, to COMPUTERS.
inline constexpr int COMPUTERS = 5000;
PVPData computerBattle(int own, int enemy, uint64_t seed = 1);
