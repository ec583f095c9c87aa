#pragma once
#include "engine/Layout.h"

/// Two flags at the edge of the world map, one for the normal and one for the hard levels. The one of the
/// levels that are shown is pulled out.
struct ModeSelector : Layout {
    Node &NormalNode = member("NormalNode"), &HardNode = member("HardNode");
    Button &NormalButton = member("NormalButton"), &HardButton = member("HardButton");
    Node &LockPurple = member("LockPurple"), &ArrowPurple = member("ArrowPurple");
    Node& lockEffect = member("lockEffect");
    Node& WayBack = member("WayBack"); ///< tells a newcomer to the hard levels where the others are

    static Ref<ModeSelector> create(std::function<void(bool hard)> onChoice);
    void showMode(bool hard);
    void setLocked(bool locked);
    /// Draws the eye to the hard levels from their introduction on until the first one is won.
    void glow();
};
