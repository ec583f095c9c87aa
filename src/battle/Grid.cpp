#include "src/battle/Grid.h"

void Grid::removeUpperObjects() {
    if (type == GridType::Tower || type == GridType::Block) type = GridType::Build;
    if (type == GridType::TowerOnRoad || type == GridType::BlockOnRoad) type = GridType::Road;
    mTower = nullptr;
    mBlock = nullptr;
}

void Grid::setRoadGrid(const Ref<RoadGrid>& square) {
    mRoadGrid = square;
    // Whole percents: prices are rounded up, and parts like 0.55 are a little more than they say.
    if (square->csv.Type == RoadGridType::Price) pricePercent = int(std::lround(square->csv.Effect * 100));
}

void Grid::setTower(Tower* tower) {
    if (mRoadGrid) mRoadGrid->setTower(tower);
    removeUpperObjects();
    mTower = tower;
    if (tower) type = type == GridType::Road ? GridType::TowerOnRoad : GridType::Tower;
}

void Grid::setBlock(Block* block) {
    if (mRoadGrid) mRoadGrid->show(!block);
    removeUpperObjects();
    mBlock = block;
    if (block) type = type == GridType::Road ? GridType::BlockOnRoad : GridType::Block;
}

int Grid::removeIceWall() {
    mIceNumber = std::max(0, mIceNumber - 1);
    if (mIceNumber == 0) mIce.letGo();
    return mIceNumber;
}
