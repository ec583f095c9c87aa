#include "base/TemporaryFolder.h"
#include "tables/References.h"
#include "tests/LoadedTables.h"

#include <gmock/gmock.h>

TEST(Tables, AreNeverEmpty) {
    for (const AnyTable* table : tables().all()) EXPECT_GT(table->size(), 0u) << table->name();
}

/// Whatever battles and screens look up is there, and is missed when an update takes it away.
TEST(Tables, NameOnlyRowsThatExist) {
    EXPECT_THAT(missingRows(tables()), testing::IsEmpty());
    for (const ToolRow& tool : tables().ToolCsv)
        for (const std::string& key : {tool.NameKey, tool.ExplanationKey})
            EXPECT_TRUE(key.empty() || tables().LangOtherCsv.find(key, "EN")) << tool.toolID;

    const TemporaryFolder update;
    const auto data = programFolder() / "data";
    Files files(update);
    files.addSearchPath(update);
    files.addSearchPath(data);
    files.createFolder("tables");
    for (const auto& [table, row] : {std::pair{"CsvMonsterSkillCsv", "MSVS03,"}, {"CsvEquipExp", "3,"}}) {
        std::string rows = "-\n";
        for (const std::string& line : splitAll(*readFile(data / modulePath(table)), '\n'))
            if (!line.starts_with("Csv") && !line.starts_with(row)) rows += line + '\n';
        writeFile(update / modulePath(table), rows);
    }
    EXPECT_THAT(missingRows(*readTables(files)),
                testing::IsSupersetOf(
                    {"MonsterCsv names MSVS03, which MonsterSkillCsv lacks", "EquipExp lacks number 3"}));
}
