#pragma once
#include "engine/Node.h"

/// A scene in which heroes breathe and strike, a caterpillar walks its path, and buttons, a list and texts
/// wait for a finger.
Ref<Node> makeShowcase();
