#include "src/battle/GameMap.h"

#include "engine/Sprite.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/BlockMng.h"

namespace {
LevelMap readMap(int level) {
    return engine().files.withSound([level]() -> LevelMap {
        const std::string file = mapFile(level), path = engine().files.find(file);
        if (path.empty()) throw std::runtime_error(text("there is no map ", file));
        try {
            return {readFile(path).value_or(""), file};
        } catch (const std::exception& error) { throw BrokenFile(path, error.what()); }
    });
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
    layTiles();
    battle.under->add(mArrowLayer);
}

void GameMap::layTiles() {
    const std::string& world = mBattle.level.MapID;
    engine().frames.load(text("level", world, "/road.plist"));
    const auto lay = [this](const std::string& picture, Point place, float rotation = 0) {
        const auto sprite = make<Sprite>(picture);
        if (const Ref<Texture>& texture = sprite->frame()->texture) texture->setSmooth(false);
        sprite->setPosition(place);
        sprite->setRotation(rotation);
        layer->add(sprite);
    };
    for (const Grid& grid : mGrids) {
        const std::string& road = mFile.cells.at(grid.getID()).Road;
        if (road.empty()) continue;
        const std::string tile = road.substr(1);
        // Some tiles of straight roads are turned round, so that their pebbles make no pattern.
        const bool turned = grid.getID() % 3 == 0 && (tile == "_03" || tile == "_12");
        lay(road[0] == '0'         ? text("EXMapRoad", tile, ".png")
            : mBattle.isInfinite() ? text("MapRoad", world, tile, ".png")
                                   : text("MapRoad", road, ".png"),
            grid.getPosition().inMapLayer(), turned ? 180 : 0);
    }
    // Where a road bends around the ground, the corner of the ground is round.
    struct Bend {
        int sides; ///< open ones, as the names of the tiles count them
        float x, y, rotation;
    };
    for (const Grid& grid : mGrids) {
        const std::string& road = mFile.cells.at(grid.getID()).Road;
        if (road.empty() || road[0] == '0') continue;
        const int open = std::stoi(road.substr(road.size() - 2));
        for (const auto& [sides, x, y, rotation] :
             {Bend{5, -1, 1, 0}, {6, 1, 1, 90}, {10, 1, -1, 180}, {9, -1, -1, 270}}) {
            const Grid* beyond = getGrid(grid.getPosition() + MapPoint{x, y} * CELL);
            if ((open & sides) != sides || (beyond && !mFile.cells.at(beyond->getID()).Road.empty()))
                continue;
            lay(text("MapRoad", world, "_in.png"), grid.getPosition().inMapLayer() + Point{x, y} * 40,
                rotation);
        }
    }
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

void GameMap::initBlock() {
    for (Grid& grid : mGrids) {
        const MapCell& cell = mFile.cells.at(grid.getID());
        if (cell.hasCart()) {
            const auto rail = std::ranges::find_if(
                mFile.rails, [&](const auto& one) { return std::ranges::count(one.second, grid.getID()); });
            if (rail != mFile.rails.end()) mBattle.blocks->createCart(rail->first, grid);
        } else if (!cell.Block.empty()) {
            mBattle.blocks->createOneBlock(cell.Block, grid);
        }
        const auto lever = std::ranges::find(mFile.levers, grid.getID());
        if (lever != mFile.levers.end())
            mBattle.blocks->createOneBlock("Level1_Handle_1ob1", grid, int(lever - mFile.levers.begin()) + 1);
    }
    for (Grid& grid : mGrids) {
        const MapCell& cell = mFile.cells.at(grid.getID());
        if (!cell.Grid.empty())
            createRoadGrid(cell.Grid, grid);
        else if (cell.Tower)
            mBattle.blocks->createOneSealTower(*cell.Tower, grid);
    }
    if (mBattle.hasFortresses())
        for (int path = 1; path <= getPathCount(); ++path) mBattle.waves->createFortress(path);
}

void GameMap::createRoadGrid(const std::string& id, Grid& cell) {
    constexpr int FIRST_LEVEL = 4;
    if (mBattle.isInfinite() || mBattle.level.ID < FIRST_LEVEL) return;
    PlayerAccount& player = account();
    const std::string drawn =
        id == "rg9" ? RoadGrid::draw(mBattle.random, player.tollgate.getLastUnlock(), player.lastSquare) : id;
    cell.setRoadGrid(make<RoadGrid>(mBattle, tables().RoadGridConfig.at(drawn), cell));
}

// --- Arrows ---

std::vector<GameMap::Arrow> GameMap::arrowsAlong(const std::vector<int>& path) {
    std::vector<Arrow> arrows;
    for (size_t i = 0; i + 1 < path.size(); ++i) {
        const int way = path[i + 1] - path[i];
        const MapPoint centre = getGrid(path[i])->getPosition();
        const MapPoint ahead = MapPoint{float(way % 10), float(way / 10)} * (CELL / 4);
        const float rotation = way == 1 ? 180.f : way == 10 ? 90.f : way == -10 ? 270.f : 0.f;
        const bool straight = i > 0 && path[i] - path[i - 1] == way;
        if (straight) arrows.push_back({centre - ahead, rotation});
        arrows.push_back({centre + ahead, rotation});
    }
    return arrows;
}

void GameMap::showArrow() {
    std::vector<std::vector<Arrow>> lines;
    for (const auto& path : mFile.paths) lines.push_back(arrowsAlong(path));
    if (mBattle.isCastle() || mBattle.isInfinite()) std::ranges::reverse(lines);
    runArrows(std::move(lines), false);
}

void GameMap::showPathArrow(int path) {
    if (getPathCount() == 1) return;
    std::vector<Arrow> first = arrowsAlong(this->path(path));
    if (first.size() > 5) first.resize(5);
    runArrows({first}, true);
}

void GameMap::hideArrow() {
    mArrowLayer->removeChildren();
    mArrows.clear();
}

void GameMap::runArrows(std::vector<std::vector<Arrow>> lines, bool circle) {
    hideArrow();
    mArrows = std::move(lines);
    mCircle = circle;
    engine().armatures.load("Wujian/Level_T_Arrow/Level_T_Arrow_Act.ExportJson");
    playArrow(0, 0);
}

void GameMap::playArrow(size_t line, size_t number) {
    const std::vector<Arrow>& arrows = mArrows[line];
    if (number >= arrows.size()) return;
    const auto arrow = make<Armature>("Level_T_Arrow_Act");
    arrow->setPosition(arrows[number].place.inMapLayer());
    arrow->setRotation(arrows[number].rotation);
    arrow->onFrame([=, this](Bone&, const std::string& event, int, int) {
        if (event == "onEffect") playArrow(line, mCircle ? (number + 1) % mArrows[line].size() : number + 1);
    });
    arrow->onMovement([=, this](Armature& played, Movement movement, const std::string&) {
        if (movement == Movement::Start) return;
        played.remove();
        if (!mCircle && number + 1 == mArrows[line].size()) playArrow((line + 1) % mArrows.size(), 0);
    });
    // On a short circle it may still run from the last time.
    mArrowLayer->removeChild(int(number));
    mArrowLayer->add(arrow, 0, int(number));
    arrow->play(0);
}
