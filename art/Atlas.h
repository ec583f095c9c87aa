#pragma once
#include "art/Pictures.h"

/// Where a picture stands: in points, from the upper left of its page.
struct Spot {
    int page = 0;
    float x = 0, y = 0;
};

/// Arranges pictures on pages of at most 1024 points a side. It asks only for their sizes.
std::vector<Spot> arrange(const std::vector<Drawing>& drawings);

/// Draws the pictures of one page and writes NAME.plist and NAME.png.
void writePage(const std::filesystem::path& name, const std::vector<Drawing>& drawings,
               const std::vector<Spot>& spots, int page, float density);
