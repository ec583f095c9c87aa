#include "base/Csv.h"

#include "base/Log.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using Records = std::vector<std::vector<std::string>>;

namespace {
Records records(std::string text) {
    Records all;
    CsvReader reader(std::move(text), "tried.csv");
    while (reader.next()) all.emplace_back(reader.cells().begin(), reader.cells().end());
    return all;
}
}

TEST(Csv, SplitsRecordsAndCells) {
    const std::vector<std::pair<std::string, Records>> cases{
        {"", {}},
        {"\n\n", {}},
        {"a", {{"a"}}},
        {"a,b\n\n\nc,\n", {{"a", "b"}, {"c", ""}}},
        {"a\r\n\r\n", {{"a\r"}, {"\r"}}},
        // quotes
        {"\"a,b\",\"\",\"\"\"\",x\n", {{"a,b", "", "\"", "x"}}},
        {"\"he said \"\"no\"\"\" dropped,next\n", {{"he said \"no\"", "next"}}},
        {" \"a\",b\"c\"d\n", {{" \"a\"", "b\"c\"d"}}},
        // records over several lines; blank ones vanish
        {"\"one\ntwo\",x\ny\n", {{"one\ntwo", "x"}, {"y"}}},
        {"\"one\n\n\ntwo\",\"three\n\nfour\"\nlast\n", {{"one\ntwo", "three\nfour"}, {"last"}}},
        {"odd \"\nquote\" here,1\n2", {{"odd \"\nquote\" here", "1"}, {"2"}}},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(records(text), expected) << text;
}

TEST(Csv, SaysWhatIsLostOrBroken) {
    std::string log;
    const auto before = redirectLog([&](std::string_view line) { log += line; });
    EXPECT_EQ(records("a\n\"b\nc\nd\n"), (Records{{"a"}}));
    redirectLog(before);
    EXPECT_THAT(log, testing::HasSubstr("tried.csv"));

    // Lines are counted as a person sees them, whatever stood before.
    EXPECT_THAT([] { records("a\n\n\"b\"\"\n\n\n\",c\n1\nx\"y,\"z\n"); },
                testing::ThrowsMessage<std::runtime_error>("tried.csv:8: unmatched \""));
}

TEST(Csv, HeaderDeclaresColumns) {
    const struct {
        const char* header;
        char side;
        const char *name, *code;
        bool key, stored;
    } cases[]{
        {"#Hp_n", '#', "Hp", "n", false, true},
        {"$Icon_s\r", '$', "Icon", "s", false, true},
        {"ID_ks", 0, "ID", "s", true, true},
        {"#Level_kn\r\n", '#', "Level", "n", true, true},
        {"Bare", 0, "Bare", "n", false, true},
        {"", 0, "", "n", false, true},
        {"Max_Level_n", 0, "Max", "Level_n", false, false},
        {"Note_c", 0, "Note", "c", false, false},
        {"Rate_f1", 0, "Rate", "f1", false, true},
    };
    for (const auto& [header, side, name, code, key, stored] : cases) {
        const CsvColumn column(header);
        EXPECT_EQ(std::tuple(column.side, column.name, column.code, column.key, column.stored),
                  std::tuple(side, name, code, key, stored))
            << header;
    }
}

TEST(Csv, SplitsClientAndServer) {
    const std::string table = "-\n$Icon_s,#ID_ks,Chance\na.png,\"x,y\",5\nb.png\n";
    EXPECT_EQ(csvSide(table, true), "$Icon_s,#ID_ks\n$Icon_s,#ID_ks\na.png,\"x,y\"\nb.png,\n");
    EXPECT_EQ(csvSide(table, false), "#ID_ks,Chance\n#ID_ks,Chance\n\"x,y\",5\n,\n");
    EXPECT_EQ(csvSide("-\n$Icon_s\na.png\n", false), "");
}
