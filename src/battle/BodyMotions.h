#pragma once
#include "engine/Node.h"

/// What skills do to the bodies of monsters and of legion units. Only the picture moves; their places stay.

/// From side to side, until the answer is called.
std::function<void()> shakeBody(Node& body);

/// Someone else's shape: that of an effect, or of a small animal. It shakes.
Ref<Node> createMorph(const std::string& effect);

/// A way up and down again, with a rest between them.
struct Toss {
    float height;
    double seconds; ///< of each of the two ways
    double hold = 0;
};
/// Tosses a body up, and calls back when it is down. It turns about in the air, and falls upside down if
/// `flip`; one that is held stays upright.
void tossBody(Node& body, const Toss& toss, bool flip, std::function<void()> onEnd);
/// Lets something go up and down with it.
void tossAlong(Node& part, const Toss& toss);
