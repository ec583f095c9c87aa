#pragma once
#include "base/Std.h"

/// What a treasure thief carries off.
enum class Loot { None, Box, Coin, Gem };

/// How a boss behaves towards the obstacles beside its road.
enum class BossKind { None, Bear, Centipede, Pharaoh, SnowDespot };

/// What sets a kind of monsters apart, beyond the numbers of its row. This is the only place that names
/// single monsters: whoever treats some of them differently asks here.
struct Species {
    std::string risesAs{};                 ///< the monster that it becomes when it dies
    std::string physicalHit{}, magicHit{}; ///< effects that show that hits of this kind do nothing
    bool burrowed = false;                 ///< it comes under the ground
    BossKind boss = BossKind::None;
    std::string obstacle{}; ///< what it leaves the road for
    Loot loot = Loot::None;
};
const Species& speciesOf(std::string_view monster);

/// The thieves, one of which may come as a bonus.
std::vector<std::string> treasureThieves();
