#pragma once
#include "tables/LevelTables.h"

#include <map>

/// What the player gets when he comes to a level, which is when he has cleared the one before. Event stages
/// and the first hard level also name that one in their column Unlock; `check` compares the two.

inline constexpr int OPENS_OIL = 2; ///< experience for equipment
inline constexpr int OPENS_BAG = 4;
inline constexpr int OPENS_TREASURE = 4;
inline constexpr int OPENS_FORGE = 5;
inline constexpr int OPENS_ENDLESS = 6;
inline constexpr int OPENS_HARD_MODE = 11;
inline constexpr int OPENS_LEGION = 16;
inline constexpr int OPENS_EVENTS = 21;

/// The tools of battles come with the lessons of these levels.
inline constexpr int GIVES_SLOW_TOOL = 6, GIVES_ICE_TOOL = 14;

/// Traps may fall from obstacles.
inline constexpr int OPENS_SPRING = 5, OPENS_ROCK = 10, OPENS_BOMB = 13;

/// The level whose lesson explains a kind of road square; maps show it from then on.
inline const std::map<RoadGridType, int> OPENS_SQUARE{
    {RoadGridType::PAttack, 4}, {RoadGridType::MAttack, 8}, {RoadGridType::Speed, 12},
    {RoadGridType::Power, 16},  {RoadGridType::Attack, 32}, {RoadGridType::Crit, 38},
    {RoadGridType::Price, 44},  {RoadGridType::Gold, 50},
};
