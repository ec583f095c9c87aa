#pragma once
#include "tables/LevelMap.h"

/// What is wrong with the map of a level: between its roads, what stands beside them, the waves that come and
/// the lesson that the level gives. Needs the tables.
std::vector<std::string> mapFaults(int level, const LevelMap& map);
