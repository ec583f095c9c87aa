#pragma once
#include "tools/journey/Session.h"

/// What a player does between battles.

/// Takes all that waits: login and task rewards, chests, achievements, mails and stamina.
void claimRewards(Session& session);
/// Draws from the treasure hunt while coupons last, and spends diamonds on pieces.
void goShopping(Session& session);
/// Recruits, promotes, chooses the team, puts on, forges and oils its equipment, and raises it with gold.
void growTeam(Session& session);
/// Plays an old level once more for what it pays, or sweeps it. False when no stamina is left for that.
bool playOldLevel(Session& session);

/// Whether there is stamina for a try.
bool canPlay(int level);
