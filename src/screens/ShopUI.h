#pragma once
#include "src/screens/Screens.h"

/// Sells offers, tools, diamonds and gold. Its argument is the tab to open, from 1 on in this order.
Screen makeShopUI();
