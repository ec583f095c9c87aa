/*
 * Makes repeatable numbers by moving a seed on in fixed strides and scrambling the result.
 * sharedRandom() jumps straight to value k, while SharedRandom and Random each keep their place in
 * one integer.
 */
#include "base/Random.h"

namespace {
constexpr uint64_t STRIDE = 0x9E3779B97F4A7C15;

uint64_t mix(uint64_t z) {
    z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
    z = (z ^ z >> 27) * 0x94D049BB133111EB;
    return z ^ z >> 31;
}
}

int sharedRandom(uint64_t seed, uint64_t k) { return int(mix(seed + k * STRIDE) % 10000); }

int SharedRandom::operator()(uint64_t seed, uint64_t n) {
    mLast = n ? n : mLast + 1;
    return sharedRandom(seed, mLast);
}

uint64_t Random::bits() { return mix(mSeed += STRIDE); }

int64_t Random::range(int64_t low, int64_t high) {
    if (low > high) std::swap(low, high);
    // Unsigned, so it cannot overflow: -2 to 3 gives 6. The full range wraps to 0, and then any 64
    // bits fit.
    const uint64_t count = uint64_t(high) - uint64_t(low) + 1;
    return count ? int64_t(uint64_t(low) + bits() % count) : int64_t(bits());
}
