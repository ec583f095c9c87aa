#pragma once
#include "art/Pictures.h"

/// Draws pictures and writes them to NAME.pngs, one PNG file behind the other. NAME.plist tells where each
/// begins there, its length, its width and height, where it lies from the lower left of the untrimmed
/// picture, and the size of that; all but the first two in pixels.
void writeAtlas(const std::filesystem::path& name, const std::vector<Drawing>& drawings, float density);
