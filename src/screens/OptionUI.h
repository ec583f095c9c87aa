#pragma once
#include "src/screens/Screens.h"

/// Settings, help, notices and who has made the game. Its argument tells whether the player has just logged
/// in: then it begins with the notices, and leads on to the rewards for logging in.
Screen makeOptionUI();
