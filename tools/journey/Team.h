#pragma once
#include "tools/journey/Session.h"

/// The heroes and what they wear.

/// Recruits, promotes, chooses the team, puts on, forges and oils its equipment, and raises it with gold. Who
/// keeps losing a level gives others a turn.
void growTeam(Session& session, int defeats = 0);

/// What the team's next promotions and recipes still need.
std::set<std::string> wishes();

/// How far the heroes have come, a line for each.
std::string describeTeam();
