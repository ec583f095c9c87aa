#pragma once
#include "tools/tour/Player.h"

/// Shows what such a player looks at and a new one does not have yet. He has just logged in.
void visitAsVeteran(Player& player);
