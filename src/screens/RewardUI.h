#pragma once
#include "src/screens/Screens.h"

/// What the player can claim: daily tasks, chests for activity, achievements and logins. Its argument is the
/// tab to begin with, from 1 on.
Screen makeRewardUI();
