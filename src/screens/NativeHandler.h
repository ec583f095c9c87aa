#pragma once

/// What happens when the app as a whole leaves the screen, comes back or runs short of memory.
struct NativeHandler {
    /// From now on screens hear by MSG_BACKGROUND that the player leaves, and he is reminded to come back.
    static void listen();
};
