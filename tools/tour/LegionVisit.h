#pragma once
#include "tools/tour/Player.h"

/// The legion, as a player sees it who has just logged in and may enter it for the first time. Its lessons
/// lead through it.
void visitLegion(Player& player);
