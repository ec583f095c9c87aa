#pragma once
#include "base/Std.h"

/// Value k (1, 2, ...) of the written-down sequence of a seed: 0 to 9999. Game and server share it.
int sharedRandom(uint64_t seed, uint64_t k);

/// Walks the shared sequence of its last seed.
class SharedRandom {
public:
    /// Value n of the seed for n of 1 or more; for 0 the value after the last one given.
    int operator()(uint64_t seed, uint64_t n);

private:
    uint64_t mLast = 0;
};

/// A generator of its own: equal seeds give equal values on every machine.
class Random {
public:
    explicit Random(uint64_t seed = 1) : mSeed(seed) {}
    uint64_t bits();
    /// In [0, 1).
    double real() { return double(bits() >> 11) * 0x1p-53; }
    /// Both ends included; they may be negative, and come in either order.
    int64_t range(int64_t low, int64_t high);

private:
    uint64_t mSeed;
};
