#pragma once
#include "base/Std.h"

#include <filesystem>

/// Checks the CSV tables and the waves in the folder `source` ("res") and writes each table as a module into
/// `output`, with the list "Data" of all modules. Where a table has a variant for a platform
/// ("Tools_pp.csv"), each platform gets a list of its own. Throws at the first error, naming file and line;
/// what is only odd is logged.
void compileTables(const std::filesystem::path& source, const std::filesystem::path& output);

/// Puts the tables in use as they stand in the source folder, for commands that work on them.
void loadSources(const std::filesystem::path& source);
