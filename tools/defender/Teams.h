#pragma once
#include "tables/LevelTables.h"

/// The file teams.txt beside this holds the teams that some players had at each third level. `journey` writes
/// those of the player whom it follows to build/teams.

/// A team of the player, before this level, as a line of that file.
std::string writeTeam(int level);
/// Whether the file holds the teams before this level.
constexpr bool isKept(int level) { return level % 3 == 0 || level == 1; }

/// Gives the account the team of one of these players when it had this share of the power with which he came
/// to the level, or which a level recommends that he never played. A lesser share is never more than the
/// level recommends, so that this is enough for everybody. Returns the factor on the team's damage.
double chooseTeam(const TollgateRow& level, double share = 1, int player = 0);
