#include "src/tables/TextTables.h"

#include <gtest/gtest.h>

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
