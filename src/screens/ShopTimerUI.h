#pragma once
#include "src/screens/Screens.h"

/// Sells what the server offers today, each thing once.
Screen makeShopTimerUI();
