#pragma once
#include "src/screens/Screens.h"

/// Where the heroes of the battle team are raised: with gold, with pieces, or all at once. Its argument is
/// the place in the team of the one to begin with, from 1 on.
Screen makeCharacterMainUI();
