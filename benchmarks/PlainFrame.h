#pragma once
#include "engine/Frames.h"

/// A grey picture of 16 by 16 points with a texture of its own.
inline Ref<Frame> makePlainFrame() {
    auto frame = make<Frame>();
    frame->texture = make<Texture>(Picture{32, 32, std::vector<uint8_t>(32 * 32 * 4, 200)});
    frame->size = {16, 16};
    frame->trimmed = {0, 0, 16, 16};
    return frame;
}
