#include "src/battle/GameMap.h"
#include "tests/LoadedTables.h"
#include "tests/battle/BattleField.h"

using testing::ElementsAre;

namespace {
/// Four cells of a row in a circle back to the first, and a way of three cells to the right.
constexpr const char* PATHS = R"({"Groups": {
    "PATH1": [{"X": -80, "Y": 1840}, {"X": 80, "Y": 1840}, {"X": 80, "Y": 1680}, {"X": -80, "Y": 1680},
              {"X": -80, "Y": 1840}],
    "PATH2": [{"X": 240, "Y": 1040}, {"X": 560, "Y": 1040}]}, "GTable": [)";

int id(const Grid* grid) { return grid ? grid->getID() : 0; }
}

class MapTest : public BattleField {
protected:
    void SetUp() override {
        const auto maps = engine().files.createFolder("maps");
        engine().files.addSearchPath(maps);
        std::string map = PATHS;
        for (int i = 1; i < 96; ++i) map += "{}, ";
        std::filesystem::create_directory(maps / "tollgate");
        writeFile(maps / "tollgate/001road.json", map + "{}]}");
        BattleField::SetUp();
    }
};

TEST_F(MapTest, EveryPointOfTheFieldBelongsToACell) {
    GameMap& map = *build(1).map;
    struct Case {
        MapPoint point;
        int cell;
    };
    for (const auto& [point, cell] :
         {Case{{1, 1}, 11}, Case{{80, 80}, 11}, Case{{81, 80}, 12}, Case{{80, 81}, 21}, Case{{640, 960}, 128},
          Case{{-20, 300}, 0}, Case{{660, 300}, 0}, Case{{100, 970}, 0}, Case{{100, -1}, 0}})
        EXPECT_EQ(id(map.getGrid(point)), cell) << point.x << ", " << point.y;
    for (Grid& grid : map.grids()) EXPECT_EQ(map.getGrid(grid.getPosition()), &grid);
}

TEST_F(MapTest, PathsEndOrGoInCircles) {
    GameMap& map = *build(1).map;
    ASSERT_EQ(map.getPathCount(), 2);
    EXPECT_TRUE(map.isPathLoop(1));
    EXPECT_FALSE(map.isPathLoop(2));

    const auto walk = [&](int path, int from, int to) {
        std::vector<int> cells;
        for (int place = from; place <= to; ++place) cells.push_back(id(map.getPathGrid(path, place)));
        return cells;
    };
    EXPECT_THAT(walk(1, 0, 10), ElementsAre(0, 11, 12, 22, 21, 11, 12, 22, 21, 11, 12));
    EXPECT_THAT(walk(2, 0, 4), ElementsAre(0, 63, 64, 65, 0));
    EXPECT_TRUE(map.isPathGrid(1, 100));
    EXPECT_TRUE(map.isPathGrid(2, 3));
    EXPECT_FALSE(map.isPathGrid(2, 4));
    EXPECT_FALSE(map.isPathGrid(3, 1));

    EXPECT_THAT(map.getNextNGrid(2, 1, 3), ElementsAre(64, 65));
    EXPECT_THAT(map.getNextNGrid(1, 4, 3), ElementsAre(11)) << "this one does not go round";
    EXPECT_EQ(map.getPathTermDistance(2, 1), 2);
    EXPECT_EQ(id(map.getPathGridReverse(2, 2)), 63);
    EXPECT_FALSE(map.getPathGridReverse(2, 3));
    EXPECT_EQ(map.getEndGrid(2).getID(), 65);
}
