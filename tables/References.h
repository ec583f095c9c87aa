#pragma once
#include "base/Std.h"

struct Tables;

/// What cells of these tables name although no row has that name, one line each: a battle or a screen would
/// halt as it looks there. Items are not among them, for players may meet some that their game does not know.
std::vector<std::string> missingRows(const Tables& tables);
