#pragma once
#include "engine/Layout.h"

/// How a bar for the player's level looks on the main menu and on the world map.
enum class HeadStyle { MainMenu = 1, WorldMap };

/// Adds the bar to the parent.
ProgressTimer& showProgress(Node& parent, HeadStyle style);

/// What a header tells of the player.
struct HeadInfo {
    int level, exp; ///< experience since the level began
    float expPercent;
    std::string name;
};

/// Fills a header with the player's portrait, level and bar, on the main menu also name and experience, and
/// keeps them up to date.
void createHeadInfo(Layout& header, HeadStyle style, const Ref<Node>& portrait,
                    std::function<HeadInfo()> info);
