#pragma once
#include "src/screens/Screens.h"

/// "InfinityRank": the best players of the endless mode this week, and the way into a run.
Screen makeInfinityRankUI();

/// The card of what each band of the ranking wins every week.
Screen makeWorldRandReward();
