#pragma once
#include "base/Files.h"
#include "base/ProgramFolder.h"
#include "tables/Tables.h"

#include <gtest/gtest.h>

/// Included in one file of a room, it loads the tables before the tests of that room run: the compiled ones,
/// where the build has made them.
struct LoadedTables : testing::Environment {
    void SetUp() override {
        Files files(testing::TempDir() + "tables");
        files.addSearchPath(programFolder() / "data");
        files.addSearchPath("res");
        loadTables(files);
    }
};
static const auto* const loadedTables [[maybe_unused]] = testing::AddGlobalTestEnvironment(new LoadedTables);
