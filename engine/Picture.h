#pragma once
#include "base/Std.h"

/// Pixels in memory: rows from the top, 4 bytes each (red, green, blue, alpha), colours multiplied by alpha.
struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

/// Decodes a PNG or JPEG file; nothing when the bytes are neither, broken, or larger than 4096 pixels a side.
std::optional<Picture> decodePicture(std::string_view bytes);

/// Width and height without decoding; nothing when the bytes are neither. Those of a PNG file stand in its
/// first 24 bytes.
std::optional<std::pair<int, int>> pictureSize(std::string_view bytes);

/// The picture as a PNG file.
std::string encodePng(const Picture& picture);
