#include "src/tables/Table.h"

#include <gmock/gmock.h>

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
}

TEST(Table, ReadsDeclaredColumnsInAnyOrder) {
    Table<std::string, Row> table("Tried");
    table.read("In words\n"
               "#Need2_n,#Drop2_s,Drop1_s,#Drop1Count,$Drop2Count_n,#Hp_n,#ID_ks,#Need_n,Work_c\n"
               "2,second,first\\nline,11,12,0.25,T01,1,x\n"
               "4,,\"a \"\"b\"\", c\",,,,T02\n"
               "6,,,,,,T01,5\n",
               "tried.csv");
    ASSERT_EQ(table.size(), 2u);
    EXPECT_EQ(table.at("T01").Need, (std::array{5, 6})) << "the later row replaces the earlier one";
    EXPECT_EQ(table.begin()->ID, "T01");
    const Row& row = table.at("T02");
    EXPECT_EQ(row.Drop[0], "a \"b\", c");
    EXPECT_EQ(row.Queue, 7);
    EXPECT_EQ(row.Note, "none");
    EXPECT_EQ(table.find("T03"), nullptr);
}
