#pragma once
#include "src/screens/Screens.h"

/// Where gold trains the armies of the legion.
Screen makePvpLegionManagerUI();
