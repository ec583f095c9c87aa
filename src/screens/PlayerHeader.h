#pragma once
#include "engine/Layout.h"

/// The top of the main menu and of the world map, with what the player has to spend.
struct PlayerHeader : Layout {
    ProgressTimer& LifeBar = member("LifeBar");
    Label &NumberLifeBar = member("NumberLifeBar"), &NumGold = member("NumGold"),
          &NumDynamic = member("NumDynamic");

    /// Fills it, and keeps it up to date while it is on stage.
    void keep();
};
