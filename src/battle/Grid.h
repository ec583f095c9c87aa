#pragma once
#include "src/battle/Grip.h"
#include "src/battle/RoadGrid.h"

class Block;
class Tower;

/// What a cell is now. The type alone decides what may be built there and what a tap does.
enum class GridType {
    Road = 1, ///< nothing stands on it, and no tower may be built there
    Build,    ///< free for a tower
    Tower,
    Block, ///< an obstacle where a tower could stand
    BlockOnRoad,
    TowerOnRoad,
};

/// A cell of the map. Its number is its column, from the left, plus 10 times its row, from below.
///
/// It knows who stands on it, but owns only its square: whoever goes frees the cell first. A newcomer takes
/// the place of whoever stood there before, who is not told.
class Grid {
public:
    Grid(int x, int y, GridType ground) : gridX(x), gridY(y), type(ground) {}

    const int gridX, gridY; ///< column 1 to 8, row 1 to 12
    GridType type;
    int pricePercent = 100; ///< of what towers cost elsewhere, and of what their sale pays
    /// Puts a square on its ground.
    void setRoadGrid(const Ref<RoadGrid>& square);
    const RoadGrid* getRoadGrid() const { return mRoadGrid.get(); }

    int getID() const { return gridX + 10 * gridY; }
    /// Its centre.
    MapPoint getPosition() const { return {(float(gridX) - 0.5f) * CELL, (float(gridY) - 0.5f) * CELL}; }
    MapPoint corner() const { return {float(gridX - 1) * CELL, float(gridY - 1) * CELL}; }

    /// Null frees the cell.
    void setTower(Tower* tower);
    void setBlock(Block* block);
    Tower* getTower() const { return mTower; }
    Block* getBlock() const { return mBlock; }
    /// Back to bare ground.
    void removeUpperObjects();

    /// Walls of ice stop monsters here; all of them walk on when the last wall has gone.
    void addIceWall() { ++mIceNumber; }
    void blockMonster(Target& monster) { mIce.seize(monster); }
    /// The answer is how many walls are left.
    int removeIceWall();

private:
    Tower* mTower = nullptr;
    Block* mBlock = nullptr;
    Ref<RoadGrid> mRoadGrid;
    int mIceNumber = 0;
    Grip mIce;
};
