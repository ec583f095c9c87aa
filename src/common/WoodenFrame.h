#pragma once
#include "engine/Renderer.h"

/// Boards of dark wood with a golden edge, around the game in a window of another shape.
void drawWoodenFrame(Renderer& renderer, const Rect& window);
