#pragma once
#include "src/battle/Battle.h"
#include "src/common/GuildClipLayer.h"

/// What somebody who plays by simple rules does next, if anything: casts what can be cast, calls a wave early
/// when it is calm, strikes bosses first, then fortresses and whatever pays, raises what can be raised, and
/// builds beside as much road as possible.
std::optional<Gesture> nextGesture(const Battle& battle);

/// Five heroes who have grown alike until the team has this share of the power that the level recommends: the
/// first that a player gets, or those whom many have on such a level. Returns the factor on its damage: weak
/// teams do less, and as heroes grow in steps, so do those who are beyond what was asked for.
double chooseTeam(const TollgateRow& level, double share = 1, bool first = true);

/// Half a second of a battle and the next gesture, if there is one. Each step passes through the function.
void playOn(const Battle& battle, const std::function<void()>& step);
