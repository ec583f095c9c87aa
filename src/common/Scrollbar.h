#pragma once
#include "engine/ScrollView.h"

/// A bar that shows at the right edge of a vertical view how far it has been scrolled; nothing where all is
/// in view. The caller adds it to something that holds the view. It takes the view's scroll event.
Ref<Node> createScrollbar(ScrollView& view);
