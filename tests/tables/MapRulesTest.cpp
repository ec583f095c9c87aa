#include "compiler/MapRules.h"

#include "base/Files.h"

#include <gmock/gmock.h>

namespace {
LevelMap load(int level) {
    const std::string file = "res/" + mapFile(level);
    return LevelMap(readFile(file).value(), file);
}
}

TEST(MapRules, EveryMapIsSound) {
    std::vector<int> levels{20001, 20002, 21001, 21002, 22001, 22002, 10001};
    for (int i = 1; i <= 90; ++i) levels.push_back(i);
    for (int i = 2001; i <= 2090; ++i) levels.push_back(i);
    for (const int level : levels)
        for (const std::string& fault : mapFaults(level, load(level)))
            ADD_FAILURE() << level << ": " << fault;
}

TEST(MapRules, FaultsAreFound) {
    const struct {
        int level;
        std::string part, instead; ///< what to change in the sound file
        std::string fault;
    } cases[]{
        {1, "1_09", "1_12", "tile \"1_12\" on"},
        {1, "Level1_1x1", "Level2_1x1", "has no picture in this world"},
        {3, "Level1_2x2ob5", "Level1_2x2ob1", "M00113 finds no Level1_2x2ob5 beside path 1"},
        {4, "rg1", "rg2", "rg2 before its lesson"},
        {5, "Spring", "Rock", "the cells of the lesson are not as it needs them"},
        {9, "flag", "Level1_1x1ob1", "no cart on the first cell of rail 1"},
        {12, "PATH2", "PATH3", "waves on path 2, which is missing"},
        {15, "6B1S", "7B1S", "T0601 cannot wear 7B1S2T1"},
        {15, R"("Road": "1_15")", R"("Road": "1_15", "Block": "Chest_1ob1")", "which is no free ground"},
        {21, "PATH2", "PATH3", "1 paths"},
        {20001, "Level20000_2x2ob", "Chest_4ob", "in an event stage"},
    };
    for (const auto& [level, part, instead, fault] : cases) {
        const std::string file = "res/" + mapFile(level);
        std::string json = readFile(file).value();
        ASSERT_NE(json.find(part), json.npos) << level << ": " << part;
        json.replace(json.find(part), part.size(), instead);
        const std::vector<std::string> faults = mapFaults(level, LevelMap(json, file));
        EXPECT_THAT(faults, testing::Contains(testing::HasSubstr(fault))) << level << ": " << part;
    }
}
