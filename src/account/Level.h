#pragma once
#include "base/Record.h"
#include "tables/MetaTables.h"

/// The level of a hero or an army as a server tells it. One that the tables do not know counts as the nearest
/// that they do.
struct Level {
    Level(int told) : number(std::clamp(told, 1, highestLevel())) {}
    operator int() const { return number; }

private:
    int number;
};
template <> struct detail::Reader<Level> {
    static Level from(const Json& json) { return read<int>(json); }
};
