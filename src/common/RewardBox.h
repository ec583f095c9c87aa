#pragma once
#include "tables/Prizes.h"

/// A box that shows what the player has got, nine things at a time; what has no picture is left out. Its
/// button turns the pages, and closes the box after the last.
void showPrizes(const Prizes& prizes);
