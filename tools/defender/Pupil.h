#pragma once
#include "src/common/GuildClipLayer.h"

/// What a lesson on this scene asks the player to do now, if there is one: press the button of its box, or do
/// what its finger shows.
std::optional<Gesture> nextAnswer(const Node& scene);
