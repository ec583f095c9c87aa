#pragma once
#include "src/screens/Screens.h"

/// What the player owns and no hero wears. Equipment can be sold here.
Screen makeDepotBagUI();
