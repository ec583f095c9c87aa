#pragma once
#include "engine/Node.h"

/// The dark layer under details and the like, which a touch beside them closes.
struct TipsLayer {
    /// Shows the content, which has its centre as anchor, over the running scene. The layer goes when a touch
    /// ends outside the content or on its edge, its scale left aside, or when the caller removes it.
    static Ref<Node> create(const Ref<Node>& content);
};
