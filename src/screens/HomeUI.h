#pragma once
#include "src/screens/Screens.h"

struct HomeUI {
    /// Whether a lesson waits there that the player should come back for.
    static bool hasLesson();
    /// Goes back there for the lesson about the team, if it is due.
    static void leadToTeam();
};
