#include "src/battle/GameMap.h"

#include "src/battle/Battle.h"

namespace {
LevelMap readMap(int level) {
    const std::string file = mapFile(level);
    const auto json = engine().files.read(file);
    if (!json) throw std::runtime_error(text("there is no map ", file));
    return {*json, file};
}

bool isLoop(const std::vector<int>& cells) { return cells.size() > 1 && cells.front() == cells.back(); }

/// The number of the cell at a place, or 0.
int cellAt(const std::vector<int>& cells, int place) {
    if (place < 1) return 0;
    size_t index = size_t(place) - 1;
    if (isLoop(cells)) index %= cells.size() - 1;
    return index < cells.size() ? cells[index] : 0;
}
}

GameMap::GameMap(Battle& battle) : mBattle(battle), mFile(readMap(battle.level.ID)) {
    for (int x = 1; x <= MAP_COLUMNS; ++x)
        for (int y = 1; y <= MAP_ROWS; ++y)
            mGrids.emplace_back(x, y, y == 1 || y == MAP_ROWS ? GridType::Road : GridType::Build);
    const auto makeRoad = [&](const std::vector<int>& cells) {
        for (int id : cells) getGrid(id)->type = GridType::Road;
    };
    for (const auto& path : mFile.paths) makeRoad(path);
    for (const auto& [number, rail] : mFile.rails) makeRoad(rail);
}

Grid* GameMap::getGrid(int id) {
    const int x = id % 10, y = id / 10;
    if (x < 1 || x > MAP_COLUMNS || y < 1 || y > MAP_ROWS) return nullptr;
    return &mGrids[size_t((x - 1) * MAP_ROWS + y - 1)];
}

Grid* GameMap::getGrid(MapPoint point) {
    const float x = std::ceil(point.x / CELL), y = std::ceil(point.y / CELL);
    if (x < 1 || x > MAP_COLUMNS || y < 1 || y > MAP_ROWS) return nullptr;
    return getGrid(int(x) + 10 * int(y));
}

Grid* GameMap::getPathGrid(int path, int place) { return getGrid(cellAt(this->path(path), place)); }

bool GameMap::isPathGrid(int path, int place) const {
    return path >= 1 && path <= getPathCount() && cellAt(mFile.paths[size_t(path) - 1], place);
}

bool GameMap::isPathLoop(int path) const { return isLoop(this->path(path)); }

Grid& GameMap::getEndGrid(int path) { return *getGrid(this->path(path).back()); }

int GameMap::getPathTermDistance(int path, int place) const { return int(this->path(path).size()) - place; }

Grid* GameMap::getPathGridReverse(int path, int count) {
    const std::vector<int>& cells = this->path(path);
    return count < int(cells.size()) ? getGrid(cells[cells.size() - 1 - size_t(count)]) : nullptr;
}

std::vector<int> GameMap::getNextNGrid(int path, int place, int n) const {
    const std::vector<int>& cells = this->path(path);
    const auto from = cells.begin() + std::min(place, int(cells.size()));
    return {from, from + std::min(n, int(cells.end() - from))};
}

Grid* GameMap::getPathTrackGrid(int rail, int place) { return getGrid(cellAt(mFile.rails.at(rail), place)); }

bool GameMap::isPathTrackGrid(int rail, int place) const {
    const auto found = mFile.rails.find(rail);
    return found != mFile.rails.end() && cellAt(found->second, place);
}
