#pragma once
#include "src/screens/Screens.h"

/// The home of the legion: its place on the ladder, whom it can challenge, and the ways to its other screens.
Screen makePvpMainUI();
