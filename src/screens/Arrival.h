#pragma once

/// Greets the player with the team and leads to the map of the levels. It stands where the main menu will be.
void showArrival();
