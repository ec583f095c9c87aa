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

/// For the button on the stamina: says at this node of the header when the next point comes, if one does.
Callback tellingStamina(const char* place, const char* words = "");

/// How the player's level looks: large with his name and experience, or small.
enum class HeadStyle { MainMenu, WorldMap };

/// Fills the part of a screen that tells who plays, with his portrait and level, and keeps it up to date.
void showPlayer(Layout& screen, HeadStyle style);
