#pragma once
#include "tables/EquipTables.h"
#include "tables/LevelTables.h"
#include "tables/MetaTables.h"
#include "tables/MonsterTables.h"
#include "tables/SkillTables.h"
#include "tables/TextTables.h"
#include "tables/TowerTables.h"
#include "tables/WaveTables.h"

class Files;

/// All configuration tables. A generation of them is loaded as a whole, never changes and is never freed:
/// rows can be kept by pointer for ever.
struct Tables : TableSet,
                MetaTables,
                LevelTables,
                TowerTables,
                SkillTables,
                EquipTables,
                MonsterTables,
                WaveTables,
                TextTables {
    Tables();
    ~Tables();

    /// The levels that drop an item, ascending; twice where one names it twice. Items that none drops are
    /// missing.
    std::unordered_map<std::string_view, std::vector<int>> DropTollgateMap;
};

/// The generation in use.
const Tables& tables();

/// Reads a new generation through the search paths. A table that is broken is logged; the one in use stays
/// then, or at the start the next sound copy along the search paths is taken.
std::unique_ptr<Tables> readTables(const Files& files);
/// Reads a new generation and puts it in use.
void loadTables(const Files& files);

/// Each table is compiled into a module of its own, a file below "tables/" in a search path. This table lists
/// them by the tables that they fill.
struct ModuleRow {
    std::string Table = col("Table");
    std::string Module = col("Module");
};
std::string modulePath(std::string_view module);
/// The text of a module: its name, the sum of its rows, by which readers know that they are whole, and these.
std::string moduleText(std::string_view module, std::string_view rows);

/// The source of a table below "res/"; it is read where no module is found.
std::string sourcePath(std::string_view table);
