#pragma once
#include "tools/journey/Session.h"

/// What a player does between battles.

/// Takes all that waits: login and task rewards, chests, achievements, mails and stamina.
void claimRewards(Session& session);
/// Draws from the treasure hunt while coupons last, and buys what the team needs.
void goShopping(Session& session);
/// Recruits, promotes, chooses the team, puts on, forges and oils its equipment, and raises it with gold.
void growTeam(Session& session);
/// Plays a level beside the way for what it pays, or sweeps it. False when no stamina is left for that.
bool playOldLevel(Session& session);

/// Whether there is stamina for a try.
bool canPlay(int level);

/// How far the heroes have come, a line for each.
std::string describeTeam();
