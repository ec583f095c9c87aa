#pragma once

/// Greets the player with the team. It stands where the main menu and the first battle will be.
void showArrival();
