#pragma once
#include "src/screens/Screens.h"

/// Who leaves the forge for a level that drops what is missing comes back to it from the map:
/// engine().own<LeftForge>().
struct LeftForge {
    Json argument; ///< the screen's; null for everybody else
};
