#pragma once
#include "engine/Node.h"

/// Plays a ripple wherever a finger is lifted, and leaves the touches to what lies below.
struct UITouchLayer {
    /// The caller adds it on top of a scene, above its message boxes.
    static constexpr int Z = 3001;
    static Ref<Node> create();
};
