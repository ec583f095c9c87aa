#include "base/Expression.h"
#include "tables/TableReader.h"
#include "tables/TextTables.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
struct Row {
    std::string ID = col("ID");
    double Hp = col("Hp");
    int Queue = col("Queue", 7);
    std::string Note = col("Note", "none");
    Cols<std::string, 2> Drop{"Drop"};
    Cols<int, 2> Count{"Drop", "Count"};
    std::array<int, 2> Need{col("Need"), col("Need2")};
};
struct PairRow {
    int Type = col("Type"), Level = col("Level");
};
}

TEST(Table, ReadsDeclaredColumnsInAnyOrder) {
    Table<std::string, Row> table("Tried");
    table.read("In words\n"
               "#Need2_n,#Drop2_s,Drop1_s,#Drop1Count,$Drop2Count_n,#Hp_n,#ID_ks,#Need_n,Work_c\n"
               "2,second,first\\nline,11,12,-1.25,T01,1,x\n"
               "4,,\"a \"\"b\"\", c\",no number,0x10,123456789.5,T02\n"
               "6,,,,,,T01,5\n",
               "tried.csv");
    ASSERT_EQ(table.size(), 2u);
    EXPECT_EQ(table.at("T01").Need, (std::array{5, 6})) << "the later row replaces the earlier one";
    EXPECT_EQ(table.begin()->ID, "T01");
    const Row& row = table.at("T02");
    EXPECT_EQ(row.Drop[0], "a \"b\", c");
    EXPECT_THAT(row.Count, ElementsAre(0, 16));
    EXPECT_EQ(row.Hp, 123456789.5);
    EXPECT_EQ(row.Need[0], 0) << "the cells at the end may be left out";
    EXPECT_EQ(row.Queue, 7);
    EXPECT_EQ(row.Note, "none");
    EXPECT_EQ(table.find("T03"), nullptr);
    EXPECT_THROW(table.at("T03"), std::out_of_range);
}

TEST(Table, NumbersComeBackExactly) {
    struct Number {
        double value = col("value");
    };
    ListTable<Number> table("Numbers");
    for (const double value :
         {0., 7., 0.1, 24.73, 1.05, 99999999., 1234567.89, 0.0000001, -0.5, 1e15, 3.1415926535898}) {
        table.read(text("\n-\nvalue\n", value, "\n"), "numbers.csv");
        EXPECT_EQ(table[0].value, value);
    }
}

TEST(Table, KeysMayBePairsAndLists) {
    const std::string csv = "-\nType_kn,Level_kn\n1,5\n1,7\n2,5\n";
    PairTable<PairRow> pairs("Pairs");
    pairs.read(csv, "pairs.csv");
    EXPECT_EQ(pairs.at({1, 7}).Level, 7);
    EXPECT_EQ(pairs.find({7, 1}), nullptr);

    PairTable<PairRow> named("Named", {"Level", "Type"});
    named.read("-\nType_n,Level_n\n1,5\n1,7\n", "named.csv");
    EXPECT_EQ(named.at({7, 1}).Type, 1);

    GroupTable<PairRow> groups("Groups");
    groups.read("-\nType_kn,Level\n8,5\n8,5\n3,1\n", "groups.csv");
    EXPECT_THAT(groups.keys(), ElementsAre(8, 3));
    EXPECT_EQ(groups.find(8).size(), 2u);
    EXPECT_EQ(groups.find(3)[0].Level, 1);
    EXPECT_TRUE(groups.find(1).empty());
}

TEST(Table, FaultsNameFileLineAndColumn) {
    const std::pair<const char*, const char*> cases[]{
        {"-\nType_kn,Levle_kn\n1,5\n", "pairs.csv:3: no column Level"},
        {"-\nType_kn,Level_ks\n1,5\n", "pairs.csv:2: the codes of the keys are \"ns\" instead of \"nn\""},
        {"-\nType_kn,Level_kn\n1,5\n1,5.5\n", "pairs.csv:4: column Level holds 5.5, no whole number"},
        {"-\nType_kn,Level_kn\n1,5,\n", "pairs.csv:3: more cells than columns"},
    };
    const auto readPairs = [](const char* csv) { PairTable<PairRow>("Pairs").read(csv, "pairs.csv"); };
    for (const auto& [csv, message] : cases)
        EXPECT_THAT(std::bind(readPairs, csv), testing::ThrowsMessage<std::runtime_error>(message));

    Table<std::string, Row> table("Tried");
    EXPECT_THAT([&] { table.read("-\nID_ks,Hp_s\na,1\n", "tried.csv"); },
                testing::ThrowsMessage<std::runtime_error>("tried.csv:3: column Hp holds no numbers"));
}

TEST(Table, CellsMayHoldExpressions) {
    struct Formula {
        Expression Rate = col("Rate"), Steps = col("Steps");
    };
    ListTable<Formula> table("Formulas");
    table.read("-\nRate_f1,Steps_t\n2*z+1,\"1,2\"\n", "formulas.csv");
    EXPECT_EQ(table[0].Rate({3}), 7);
    EXPECT_EQ(table[0].Steps.list().size(), 2u);
    EXPECT_THAT([&] { table.read("-\nRate_f1,Steps_t\n2*,\n", "formulas.csv"); },
                testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("formulas.csv:3: ")));
}

TEST(TextTable, FindsTextsByKeyAndLanguage) {
    TextTable texts("Texts");
    texts.read("Key,Chinese,English,Note,German\n"
               "#ID_ks,$CN_s,EN_s,Note_c,DE_s\n"
               ",,\n"
               "HintA,甲,\"a \"\"quoted\"\", one\n\nof two lines\",x,ein\\neins\n"
               "HintB,旧\n"
               "HintB,乙\n",
               "texts.csv");
    const TextTable copy = texts;
    texts.read("", "none.csv");
    EXPECT_EQ(texts.find("HintA", "CN"), std::nullopt);

    EXPECT_EQ(copy.size(), 3u);
    EXPECT_EQ(copy.find("HintA", "CN"), "甲");
    EXPECT_EQ(copy.find("HintA", "EN"), "a \"quoted\", one\nof two lines");
    EXPECT_EQ(copy.find("HintA", "DE"), "ein\\neins") << "as it stands";
    EXPECT_EQ(copy.find("HintB", "CN"), "乙");
    EXPECT_EQ(copy.find("", "CN"), "") << "an empty text is a text";
    EXPECT_EQ(copy.find("HintC", "CN"), std::nullopt);
    EXPECT_EQ(copy.find("HintA", "Note"), std::nullopt);
}
