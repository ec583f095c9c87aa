#pragma once
#include "src/screens/Screens.h"

/// What a hero could wear instead of a piece. Its argument tells him and the slot:
///
///     openScreen("EquipmentUI", {{"hero", hero.ID}, {"slot", 1}});
Screen makeEquipmentUI();
