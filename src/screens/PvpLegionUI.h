#pragma once
#include "src/screens/Screens.h"

/// Where the player chooses the five lords of the legion.
Screen makePvpLegionUI();
