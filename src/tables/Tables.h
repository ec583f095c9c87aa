#pragma once
#include "src/tables/EquipTables.h"
#include "src/tables/LevelTables.h"
#include "src/tables/MetaTables.h"
#include "src/tables/MonsterTables.h"
#include "src/tables/SkillTables.h"
#include "src/tables/TowerTables.h"
#include "src/tables/WaveTables.h"

class Files;

/// All configuration tables. A generation is read as a whole, never changes and is never freed.
struct Tables : MetaTables, LevelTables, TowerTables, SkillTables, EquipTables, MonsterTables, WaveTables {};

/// The generation in use.
const Tables& tables();

/// Reads a new generation through the search paths and puts it in use.
void loadTables(Files& files);

/// The name of a table's CSV file, without folder and ending.
std::string csvName(std::string_view table);
