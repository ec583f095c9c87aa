#pragma once
#include "engine/Node.h"

/// Hangs the pack of energy on the edge of the world map, as long as the player can buy it.
void offerEnergyPack(Node& map);
