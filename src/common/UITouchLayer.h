#pragma once
#include "engine/Node.h"

/// Plays a ripple wherever a finger is lifted, and leaves the touches to what lies below.
struct UITouchLayer {
    /// The caller adds it on top of a scene.
    static constexpr int Z = 1001;
    static Ref<Node> create();
};
