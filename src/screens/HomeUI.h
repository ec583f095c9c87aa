#pragma once
#include "src/screens/Screens.h"

/// The first screen of the main menu: a ring of islands, one for each way to play. The one in the middle can
/// be entered, and a swipe or a touch brings the next one there, if it is open yet.
Screen makeHomeUI();

struct HomeUI {
    /// Whether a lesson waits there that the player should come back for.
    static bool hasLesson();
    /// Goes back there for the lesson about the team, if it is due.
    static void leadToTeam();
};
