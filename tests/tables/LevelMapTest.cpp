#include "tables/LevelMap.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
/// A map with these groups of points and 96 cells, the first and the last of them filled.
LevelMap map(const std::string& groups, size_t cells = 96) {
    std::string table = R"({"Road": "1_03"})";
    for (size_t i = 2; i < cells; ++i) table += ", {}";
    table += R"(, {"Tower": {"ID": "T0101", "Level": "3", "Head": "a", "MainHand": "b", "OffHand": "c"}})";
    return LevelMap(text(R"({"Groups": {)", groups, R"(}, "GTable": [)", table, "]}"), "some.json");
}
std::string group(const std::string& name, const std::vector<std::pair<int, int>>& points) {
    std::string list;
    for (const auto& [x, y] : points)
        list += text(list.empty() ? "" : ", ", R"({"X": )", x, R"(, "Y": )", y, "}");
    return text('"', name, R"(": [)", list, "]");
}
}

TEST(LevelMap, RoadsRunFromCornerToCorner) {
    const std::string end = group("PATH2", {{-80, 1840}, {80, 1840}}) + ", ";
    const LevelMap read =
        map(end + group("PATH1", {{-80, 1840}, {-80, 80}, {1040, 80}}) + ", "
            + group("PATH4", {{-80, 80}, {80, 80}}) + ", " + group("PATH_GU1", {{240, 560}, {80, 560}}) + ", "
            + group("PATH_GU3", {{240, 80}, {240, 400}}) + ", " + group("TP", {{400, 1200}}));
    ASSERT_EQ(read.paths.size(), 2u) << "the third one is missing";
    EXPECT_THAT(read.paths[0], ElementsAre(11, 21, 31, 41, 51, 61, 71, 81, 91, 101, 111, 121, 122, 123, 124,
                                           125, 126, 127, 128));
    EXPECT_THAT(read.rails,
                ElementsAre(std::pair(1, std::vector{93, 92}), std::pair(3, std::vector{123, 113, 103})));
    EXPECT_THAT(read.levers, ElementsAre(64)) << "the cell above the point";
    EXPECT_EQ(read.cells.at(121).Road, "1_03");
    EXPECT_EQ(read.cells.at(18).Tower->Level, 3);
    EXPECT_FALSE(read.cells.at(121).Tower);
}

TEST(LevelMap, BrokenMapsAreNamed) {
    const auto failure = [](const std::string& groups, size_t cells = 96) -> std::string {
        try {
            map(groups, cells);
        } catch (const std::exception& error) { return error.what(); }
        return "";
    };
    EXPECT_EQ(failure(group("PATH1", {{-80, 80}, {80, 240}})), "some.json: PATH1 runs askew from 121 to 112");
    EXPECT_THAT(failure(group("PATH1", {{-80, 80}, {-240, 80}})), HasSubstr("lies outside"));
    EXPECT_THAT(failure(group("PATH1", {})), HasSubstr("PATH1 leads nowhere"));
    EXPECT_THAT(failure(group("PATH1", {{-80, 80}})), HasSubstr("PATH1 leads nowhere"));
    EXPECT_THAT(failure(group("PATH2", {{-80, 80}, {80, 80}})), HasSubstr("no path"));
    EXPECT_THAT(failure("", 95), HasSubstr("some.json: 95 cells"));
    EXPECT_THAT(failure(R"("PATH1": [{"X": 1}])"), HasSubstr("no field \"Y\""));
    EXPECT_THAT(failure("]"), HasSubstr("broken"));
}

TEST(LevelMap, FilesAreNamedForTheirLevel) {
    EXPECT_EQ(mapFile(7), "tollgate/007road.json");
    EXPECT_EQ(mapFile(2001), "tollgate/2001road.json");
    EXPECT_EQ(mapFile(10001), "tollgate/inf001road.json");
    EXPECT_EQ(mapFile(20001), "tollgate/20001road.json");
}
