#pragma once
#include "src/battle/Battle.h"
#include "src/common/GuildClipLayer.h"

/// What somebody who plays by simple rules does next, if anything: casts what can be cast, calls a wave early
/// when it is calm, strikes bosses first, then fortresses and whatever pays, raises what can be raised, and
/// builds beside as much road as possible.
std::optional<Gesture> nextGesture(const Battle& battle);

/// Half a second of a battle and the next gesture, if there is one. Each step passes through the function.
void playOn(const Battle& battle, const std::function<void()>& step);
