#pragma once
#include "engine/Node.h"

/// Portraits: the built-in ones, by number, and pictures from the addresses of players, which are fetched and
/// kept on the device for a day.
struct HeadData {
    /// A round portrait in its ring: the picture of the address or, without one, the built-in one. Until the
    /// picture has come it is a plain one.
    static Ref<Node> showIcon(const std::string& address, int icon);
    /// The player's own.
    static Ref<Node> showIcon();
};
