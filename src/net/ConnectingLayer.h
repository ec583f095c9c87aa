#pragma once
#include "engine/Node.h"

/// Lies over a scene while it waits for a reply, and takes all touches. Nothing of it is seen in the first
/// second.
Ref<Node> makeConnectingLayer();
