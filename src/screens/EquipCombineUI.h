#pragma once
#include "src/screens/Screens.h"

/// The forge, where a worn piece becomes a better one, and its inputs are made. Its argument tells whose:
///
///     openScreen("EquipCombineUI", {{"hero", hero.ID}, {"slot", 1}});
Screen makeEquipCombineUI();

/// Who leaves the forge for a level that drops what is missing comes back to it from the map:
/// engine().own<LeftForge>().
struct LeftForge {
    Json argument; ///< the screen's; null for everybody else
};
