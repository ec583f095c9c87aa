#pragma once
#include "base/Std.h"

#include <filesystem>

/// Brings the game's data in.
struct Module {
    /// Once, before the first scene: drops the update of an earlier version of the app, says where files are
    /// searched and reads the data. The root folder holds "res" and "build/data".
    static void start(const std::filesystem::path& root);

    /// Reads settings and tables and forgets art that nothing uses; again after an update, so that it counts
    /// at once.
    static void readData();
};
