#include "compiler/TableCompiler.h"

#include "base/Files.h"
#include "base/Log.h"
#include "base/TemporaryFolder.h"
#include "tables/Tables.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
namespace fs = std::filesystem;

namespace {
/// A source folder and the modules compiled from it. Tables that it lacks are empty.
struct TableCompiler : testing::Test {
    void SetUp() override {
        fs::create_directories(root / "res/config");
        fs::create_directories(root / "res/tollgate");
        redirectLog([this](std::string_view line) { log.append(line).append("\n"); });
    }
    void TearDown() override { redirectLog({}); }

    void source(const std::string& name, std::string_view csv) { writeFile(root / "res" / name, csv); }
    /// The module below its first line, which names it and holds its sum.
    std::string module(const std::string& name) {
        const std::string whole = readFile(root / "data" / modulePath(name)).value_or("");
        return whole.substr(whole.find('\n') + 1);
    }
    void compile() { compileTables(root / "res", root / "data"); }

    const TemporaryFolder root;
    std::string log;
};
}

TEST_F(TableCompiler, WritesWhatReadersSee) {
    source("config/PvPDan.csv", "Tier,From,To,Idea,\n"
                                "$Template_ks,#DanTag1_s,DanTag2_s,Note_c,\n"
                                "1,\"a \"\"quote\"\"\",\"x,y\",dropped\n"
                                "2,\"back\\slash \\\"\" stays\",\"two\n\nlines\"\n"
                                "1,again\n");
    source("config/CorpsExp.csv", "-\nCorpsLevel_kn,LevelExp\n1,0x10\n2,many\n3,1e3\n");
    source("config/Name.csv",
           "-\nFirstName_s,MidName_s,LastName_s,EnglishFirst_s,EnglishLast_s\n,,,,\na,b,c,D,E\n");
    compile();
    EXPECT_EQ(module("CsvPvPDanCsv"), "Template_ks,DanTag1_s,DanTag2_s\n"
                                      "1,\"a \"\"quote\"\"\",\"x,y\"\n"
                                      "2,\"back\\slash \\\"\" stays\",\"two\nlines\"\n"
                                      "1,again,\n");
    EXPECT_EQ(module("CsvCorpsExp"), "CorpsLevel_kn,LevelExp_n\n1,16\n2,0\n3,1000\n");
    EXPECT_THAT(log, HasSubstr("PvPDan.csv:7: replaces an earlier row"));
    EXPECT_THAT(log, HasSubstr("CorpsExp.csv:4: many in column LevelExp counts as 0"));
    EXPECT_THAT(log, HasSubstr("Tower.csv: missing"));
    EXPECT_EQ(module("CsvTowerCsv"), "\n");
}

TEST_F(TableCompiler, JoinsTheWavesOfAllLevels) {
    const std::string header = "-\nWave,Path,HPRate,Level,Name_s\n";
    source("tollgate/2001WaveMonster0.csv", header + "1,1,1.50,1,G1\n");
    source("tollgate/007WaveMonster0.csv",
           "-\r\nWave,Path,HPRate,Level,Name_s\r\n1,1,0.5,1,G1\r\n2,1,1,2,G2\r\n");
    source("tollgate/20001WaveMonster0.csv", header + "1,1,2,1,G3\n");
    compile();
    EXPECT_EQ(module("CsvWave"), "Tollgate_kn,Wave_n,Path_n,HPRate_n,Level_n,Name_s\n"
                                 "7,1,1,0.5,1,G1\n7,2,1,1,2,G2\n2001,1,1,1.5,1,G1\n20001,1,1,2,1,G3\n");
    EXPECT_THAT(module("Data"), HasSubstr("\nWaveCsv,CsvWave\n"));
}

TEST_F(TableCompiler, ListsVariantsByPlatform) {
    source("config/PvPDan.csv", "-\nTemplate_ks,DanTag1_s,DanTag2_s\n1,1,100\n");
    compile();
    EXPECT_EQ(module("Datapp"), "");
    source("config/PvPDan_pp.csv", "-\nTemplate_ks,DanTag1_s,DanTag2_s\n1,5,500\n");
    compile();
    EXPECT_THAT(module("Data"), HasSubstr("\nPvPDanCsv,CsvPvPDanCsv\n"));
    EXPECT_THAT(module("Datafacebook"), HasSubstr("\nPvPDanCsv,CsvPvPDanCsv\n"));
    EXPECT_THAT(module("Datapp"), HasSubstr("\nPvPDanCsv,CsvPvPDanCsvpp\n"));
    EXPECT_THAT(module("CsvPvPDanCsvpp"), HasSubstr("\n1,5,500\n"));
}

TEST_F(TableCompiler, StopsAtWhatDoesNotFit) {
    source("config/PvPDan.csv", "-\nTemplate_ks,DanTag1_s,DanTag2_n\n1,1,100\n");
    EXPECT_THAT([&] { compile(); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("PvPDan.csv:3: column DanTag2")));
    source("config/PvPDan.csv", "-\nTemplate_ks,DanTag1_s,DanTag2_s,Truth_b\n1,1,100,1\n");
    EXPECT_THAT([&] { compile(); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("PvPDan.csv:3: column Truth")));
}

/// An update lies before the packaged files on the search path.
TEST_F(TableCompiler, BrokenUpdatesLeaveWhatWorks) {
    compileTables("res", root / "data");
    Files files(root / "writable");
    files.addSearchPath(root / "update");
    files.addSearchPath(root / "data");
    const fs::path update = root / "update" / modulePath("CsvPvPDanCsv");
    fs::create_directories(update.parent_path());
    const auto load = [&](const std::string& csv) {
        writeFile(update, csv);
        loadTables(files);
        return tables().PvPDanCsv.at("1").DanTag1;
    };
    const std::string packaged = load(""), header = "-\nTemplate_ks,DanTag1_s,DanTag2_s\n";
    EXPECT_THAT(log, HasSubstr("CsvPvPDanCsv.csv: no rows"));
    EXPECT_NE(packaged, "first");

    EXPECT_EQ(load(header + "1,first,\n"), "first");
    const PvPDanRow& kept = tables().PvPDanCsv.at("1");
    std::string damaged = moduleText("CsvPvPDanCsv", "Template_ks,DanTag1_s,DanTag2_s\n1,second,\n");
    EXPECT_EQ(load(damaged), "second");
    damaged[damaged.find("second")] = 'S';
    for (const std::string& broken : {std::string("-\nTemplate_ks\n1\n"), header, damaged})
        EXPECT_EQ(load(broken), "second") << "newer than the packaged one: " << broken;
    EXPECT_EQ(kept.DanTag1, "first") << "rows are never freed";
}
