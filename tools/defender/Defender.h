#pragma once
#include "src/battle/Battle.h"
#include "src/frame/GuildClipLayer.h"

/// What somebody who plays by simple rules does next, if anything: casts what can be cast, calls a wave early
/// when it is calm, strikes bosses first, then fortresses and whatever pays, raises what can be raised, and
/// builds beside as much road as possible.
std::optional<Gesture> nextGesture(const Battle& battle);
