#pragma once
#include "src/screens/Screens.h"

/// Where the player chooses the heroes of the battle team.
Screen makeChangeCharacterUI();
