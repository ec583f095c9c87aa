#pragma once
#include "src/screens/Screens.h"

/// "InfinityRank": the best players of the endless mode this week, and the way into a run.
Screen makeInfinityRankScreen();
