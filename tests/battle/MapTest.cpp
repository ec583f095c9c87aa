#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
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

TEST_F(MapTest, ACellKnowsWhoStandsOnIt) {
    GameMap& map = *build(1).map;
    // Only addresses; a cell never looks at who stands on it.
    char things[2];
    auto* const tower = reinterpret_cast<Tower*>(&things[0]);
    auto* const block = reinterpret_cast<Block*>(&things[1]);
    struct Case {
        int cell;
        GridType bare, withTower, withBlock;
    };
    for (const auto& [cell, bare, withTower, withBlock] :
         {Case{74, GridType::Build, GridType::Tower, GridType::Block},
          Case{64, GridType::Road, GridType::TowerOnRoad, GridType::BlockOnRoad}}) {
        Grid& grid = *map.getGrid(cell);
        EXPECT_EQ(grid.type, bare);
        grid.setTower(tower);
        EXPECT_EQ(grid.type, withTower);
        grid.setBlock(block);
        EXPECT_EQ(grid.type, withBlock);
        EXPECT_FALSE(grid.getTower()) << "the newcomer takes its place";
        grid.setTower(tower);
        EXPECT_FALSE(grid.getBlock());
        grid.setBlock(nullptr);
        EXPECT_EQ(grid.type, bare);
        EXPECT_FALSE(grid.getTower());
    }
}

TEST_F(MapTest, TheLastWallOfIceLetsMonstersGo) {
    Battle& one = build(1);
    one.startGame();
    Monster& monster = one.monsters->spawnMonster("M00001", 2, 1, {1, 1}, false);
    Monster& dead = one.monsters->spawnMonster("M00001", 2, 1, {1, 1}, false);
    Grid& grid = *one.map->getGrid(63);
    for (int wall = 0; wall < 2; ++wall) {
        grid.addIceWall();
        grid.blockMonster(monster);
    }
    grid.blockMonster(dead);
    dead.remove();
    EXPECT_EQ(grid.removeIceWall(), 1);
    EXPECT_FALSE(monster.canMove());
    EXPECT_EQ(grid.removeIceWall(), 0);
    EXPECT_TRUE(monster.canMove());
    EXPECT_EQ(grid.removeIceWall(), 0);
}

TEST_F(MapTest, ArrowsRunAlongOnePathAfterTheOther) {
    const auto art = engine().files.createFolder("maps/Wujian/Level_T_Arrow");
    writeFile(art / "Level_T_Arrow_Act.ExportJson",
              R"({"box": [0, 0, 1, 1], "bones": [{"name": "arrow"}], "animations": [
                  {"name": "Show", "seconds": 0.1, "events": [{"name": "onEffect", "seconds": 0.01667}]}]})");
    GameMap& map = *build(1).map;

    // Places of the next arrows, and their turns.
    const auto watch = [&](size_t count) {
        std::vector<Ref<Node>> seen;
        std::vector<std::string> places;
        for (int i = 0; i < 60 && places.size() < count; ++i, steps(1))
            for (const Ref<Node>& layer : battle->under->children())
                for (const Ref<Node>& arrow : layer->children()) {
                    if (!dynamic_cast<Armature*>(arrow.get()) || std::ranges::count(seen, arrow)) continue;
                    seen.push_back(arrow);
                    const Point place = arrow->position();
                    places.push_back(text(place.x, ' ', place.y, ' ', arrow->rotation()));
                }
        return places;
    };
    map.showArrow();
    EXPECT_THAT(watch(8), ElementsAre("60 40 180", "120 60 90", "100 120 0", "40 100 270", "220 440 180",
                                      "260 440 180", "300 440 180", "60 40 180"));
    map.showPathArrow(2);
    EXPECT_THAT(watch(7), ElementsAre("220 440 180", "260 440 180", "300 440 180", "220 440 180",
                                      "260 440 180", "300 440 180", "220 440 180"));
    const auto figures = [&] { return all<Armature>(*battle->under).size(); };
    const size_t withArrows = figures();
    map.hideArrow();
    EXPECT_EQ(withArrows - figures(), 3u) << "none runs twice at a time";
    EXPECT_THAT(watch(1), ElementsAre());
}

TEST_F(MapTest, TapsThatNobodyTakesAreAnswered) {
    Battle& one = build(1);
    const auto marks = [&] {
        std::vector<Point> places;
        for (const Ref<Node>& child : one.ui->children())
            if (child->shown() && child->z() >= 0) places.push_back(child->position()); // a drawer lies below
        return places;
    };
    one.startGame();
    one.gamePause();
    const auto clicks = countSounds("music/Common_S_Clik.mp3");
    tap({40, 40});
    EXPECT_THAT(marks(), ElementsAre()) << "menus keep touches from the field while it stands still";
    EXPECT_EQ(clicks(), 1);
    one.gameResume();
    tap({40, 40});
    one.guildPause(); // a lesson may wait for a touch
    tap({420, 40});
    EXPECT_THAT(marks(), ElementsAre(Point{420, 40})) << "one mark for all";
    seconds(1);
    EXPECT_THAT(marks(), ElementsAre());
}
