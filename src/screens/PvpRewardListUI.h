#pragma once
#include "src/screens/Screens.h"

/// What each rank of the ladder earns in the evening.
Screen makePvpRewardListUI();
