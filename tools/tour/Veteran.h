#pragma once
#include "tools/tour/Player.h"

/// Makes the newest account of the servers in this folder one of somebody who has played for a year. They
/// must not run.
void makeVeteran(const std::filesystem::path& servers);

/// Shows what such a player looks at and a new one does not have yet. He has just logged in.
void visitAsVeteran(Player& player);
