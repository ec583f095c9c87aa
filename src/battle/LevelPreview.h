#pragma once
#include "engine/Node.h"

/// The map of a level as it stands before the fight, as large as the window; no touch reaches it.
Ref<Node> getSceneCapture(int level);
