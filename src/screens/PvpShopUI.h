#pragma once
#include "src/screens/Screens.h"

/// Where merit of the legion buys things. New ones come every evening, or at once for a card.
Screen makePvpShopUI();
