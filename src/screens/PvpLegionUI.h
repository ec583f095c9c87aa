#pragma once
#include "src/screens/Screens.h"

/// Where the player chooses the five lords of the legion.
Screen makeLegionScreen();
/// Where gold trains their armies.
Screen makeTrainingScreen();
