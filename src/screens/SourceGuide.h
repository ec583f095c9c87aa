#pragma once
#include "engine/Late.h"
#include "engine/Layout.h"

/// A card that tells which levels drop an item, and leads there. `leaving` is called before that.
Ref<Node> makeSourceGuide(const std::string& item, Late<> leaving = {});
