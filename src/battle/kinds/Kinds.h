#pragma once
#include "src/battle/kinds/TowerKind.h"

/// The characters that can fight, by the number of their type.

std::unique_ptr<TowerKind> createOnionTower(TowerHost& host);     ///< 1
std::unique_ptr<TowerKind> createMushroomTower(TowerHost& host);  ///< 2
std::unique_ptr<TowerKind> createBroccoliTower(TowerHost& host);  ///< 3
std::unique_ptr<TowerKind> createPeanutTower(TowerHost& host);    ///< 4
std::unique_ptr<TowerKind> createPumpkinTower(TowerHost& host);   ///< 5
std::unique_ptr<TowerKind> createPotatoTower(TowerHost& host);    ///< 6
std::unique_ptr<TowerKind> createBlueBerryTower(TowerHost& host); ///< 7
std::unique_ptr<TowerKind> createTomatoTower(TowerHost& host);    ///< 8
std::unique_ptr<TowerKind> createPearTower(TowerHost& host);      ///< 9
std::unique_ptr<TowerKind> createCherryTower(TowerHost& host);    ///< 10
std::unique_ptr<TowerKind> createAppleTower(TowerHost& host);     ///< 11
std::unique_ptr<TowerKind> createEggplantTower(TowerHost& host);  ///< 12
std::unique_ptr<TowerKind> createGreenTower(TowerHost& host);     ///< 13
std::unique_ptr<TowerKind> createChestnutTower(TowerHost& host);  ///< 14
std::unique_ptr<TowerKind> createPeachTower(TowerHost& host);     ///< 15
