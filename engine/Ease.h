#pragma once
#include "base/Std.h"

/// How a value comes to its next key. Armature files know these by their numbers.
enum class Ease : uint8_t { None, InOut, In, Out, Back, AtOnce };

/// How far it has come after this share of the time.
inline float eased(Ease ease, float share) {
    const float left = 1 - share;
    switch (ease) {
    case Ease::None: break;
    case Ease::InOut: return share * share * (3 - 2 * share);
    case Ease::In: return share * share;
    case Ease::Out: return 1 - left * left;
    case Ease::Back: return 1 - left * left * (1 - 2.7f * share); // overshoots by a tenth
    case Ease::AtOnce: return 0;                                  // when the time has come
    }
    return share;
}
