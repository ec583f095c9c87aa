#pragma once
#include "src/battle/kinds/TowerKind.h"

/// The characters that can fight, by the number of their type.

std::unique_ptr<TowerKind> createOnionTower(TowerHost& host);    ///< 1
std::unique_ptr<TowerKind> createMushroomTower(TowerHost& host); ///< 2
std::unique_ptr<TowerKind> createBroccoliTower(TowerHost& host); ///< 3
std::unique_ptr<TowerKind> createPeanutTower(TowerHost& host);   ///< 4
