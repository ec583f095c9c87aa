#pragma once
#include "src/screens/Screens.h"

/// The treasure hunt: one draw or ten, for coupons or money. The first one is free.
Screen makeTreasureUI();
