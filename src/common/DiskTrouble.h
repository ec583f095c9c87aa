#pragma once
#include "base/Std.h"

/// One of the two, in the language of the game. For what the player reads when something on the disk is
/// wrong: that may be the tables, which hold all other texts.
std::string inWords(const char* english, const char* chinese);

/// Why nothing can be saved in a folder, for the player, who may try again; empty when all is well.
std::string diskTrouble(const std::filesystem::path& folder);
