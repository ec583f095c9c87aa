#pragma once
#include "engine/Node.h"

/// Says something above a node for as long as it takes to read. There is one toast at a time, and the next
/// touch anywhere takes it away. An empty text shows nothing.
void showToast(const Node& anchor, const std::string& text);

/// Puts a bubble with a text on a node. One that has a size keeps the text within it.
void guildTipsInfo(Node& node, const std::string& text);
