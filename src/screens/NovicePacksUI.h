#pragma once
#include "src/screens/Screens.h"

/// Offers the packs for new players, one after the other.
Screen makeNovicePacksUI();
