#pragma once
#include "base/Std.h"

/// Time is counted in whole units of 1/60,000 s, so that intervals are exact.
using Units = int64_t;
inline constexpr Units SECOND = 60'000;
/// Logic advances by this much at a time, 60 times a second.
inline constexpr Units STEP = 1'000;

inline Units toUnits(double seconds) { return std::llround(seconds * double(SECOND)); }
inline double toSeconds(Units units) { return double(units) / double(SECOND); }
