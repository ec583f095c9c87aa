#pragma once

/// Greets the player with the team and leads to the next level. It stands where the main menu will be.
void showArrival();
