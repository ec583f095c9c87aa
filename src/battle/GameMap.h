#pragma once
#include "src/battle/Grid.h"
#include "tables/LevelMap.h"

class Battle;

/// The field of a battle: its cells, the paths of the monsters, the rails, and the tiles that show them.
/// Paths and rails are numbered from 1, and so are the places on them. A path that ends where it began is a
/// loop: places past its end go on from its beginning.
class GameMap {
public:
    explicit GameMap(Battle& battle);

    /// The cell at a point or of a number; null where there is none.
    Grid* getGrid(MapPoint point);
    Grid* getGrid(int id);
    /// All cells, column by column from the left, each from below.
    std::vector<Grid>& grids() { return mGrids; }

    int getPathCount() const { return int(mFile.paths.size()); }
    /// The cell at a place; null past the end.
    Grid* getPathGrid(int path, int place);
    bool isPathGrid(int path, int place) const;
    bool isPathLoop(int path) const;
    Grid& getEndGrid(int path);
    /// Cells from the place to the end.
    int getPathTermDistance(int path, int place) const;
    /// The cell so many places before the last one; null before the first.
    Grid* getPathGridReverse(int path, int count);
    /// The numbers of the next n cells, fewer at the end.
    std::vector<int> getNextNGrid(int path, int place, int n) const;
    const std::vector<int>& path(int number) const { return mFile.paths.at(size_t(number) - 1); }

    const std::map<int, std::vector<int>>& rails() const { return mFile.rails; }

    /// Puts up the obstacles and all else that stands on the map at the beginning. The battle does it once,
    /// before the waves begin.
    void initBlock();
    /// Puts a square on a cell; "rg9" is drawn at random. The first levels and endless runs have none.
    void createRoadGrid(const std::string& id, Grid& cell);

    /// Arrows that run along every path in turn, until they are hidden.
    void showArrow();
    /// Arrows at the beginning of one path; none where it is the only one.
    void showPathArrow(int path);
    void hideArrow();

    /// Carries the tiles, and effects on the ground; in map points.
    const Ref<Node> layer = make<Node>();

private:
    /// Where an arrow appears, and its way: 0 degrees is to the left.
    struct Arrow {
        MapPoint place;
        float rotation;
    };
    void layTiles();
    std::vector<Arrow> arrowsAlong(const std::vector<int>& path);
    void runArrows(std::vector<std::vector<Arrow>> lines, bool circle);
    void playArrow(size_t line, size_t number);

    Battle& mBattle;
    const LevelMap mFile;
    std::vector<Grid> mGrids;
    std::vector<std::vector<Arrow>> mArrows; ///< those that run now, one line after another
    bool mCircle = false;                    ///< the first follows the last at once
    const Ref<Node> mArrowLayer = make<Node>();
};
