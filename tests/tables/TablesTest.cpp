#include "src/tables/Tables.h"

#include "base/Files.h"

#include <gtest/gtest.h>

namespace {
/// Every test of this room finds the tables loaded.
struct LoadedTables : testing::Environment {
    void SetUp() override {
        Files files(testing::TempDir() + "/tables");
        files.addSearchPath("res");
        loadTables(files);
    }
};
[[maybe_unused]] const auto* const loaded = testing::AddGlobalTestEnvironment(new LoadedTables);
}

TEST(Tables, HoldTypedRowsByKey) {
    EXPECT_EQ(tables().RoleExp.size(), 60u);
    EXPECT_EQ(tables().RoleExp.at(60).TotalExp, 233651);
    EXPECT_EQ(tables().RoleExp.find(61), nullptr);
    EXPECT_THROW(tables().RoleExp.at(61), std::out_of_range);
}
