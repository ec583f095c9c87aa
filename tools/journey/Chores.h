#pragma once
#include "tools/journey/Session.h"

/// What a player does between the levels of the way.

/// Takes all that waits: login and task rewards, chests, achievements, mails and stamina.
void claimRewards(Session& session);
/// Draws from the treasure hunt while coupons last, and buys what the team needs.
void goShopping(Session& session);
/// Raises the legion, and fights as often as the day allows.
void leadLegion(Session& session);
/// Plays the events of the day that the team is strong enough for.
void playEvents(Session& session);
/// Plays a level beside the way for what it pays, or sweeps it. False when no stamina is left for that.
bool playOldLevel(Session& session);

/// Whether there is stamina for so many tries.
bool canPlay(int level, int tries = 1);
