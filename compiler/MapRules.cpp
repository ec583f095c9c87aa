/*
 * Checks the map of one level and gathers every broken rule as a line of text instead of stopping
 * at the first. A cell number is ten times the row plus the column, with rows counted upwards, so
 * 74 is column 4 of row 7. Roads are noted first; then rails, fortresses and the contents of cells
 * claim their ground and fill the sets of obstacles and road squares. The checks of paths, waves
 * and the lesson read what those steps have left, so they must come after them.
 */
#include "compiler/MapRules.h"

#include "tables/Species.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"

#include <ranges>
#include <set>

namespace {
/// What a boss leaves the road for, now or once it has risen again; empty for most.
const std::string& obstacleOf(std::string_view monster) {
    // Follows the forms a monster rises as down to the last one, and only the obstacle of that
    // last form counts. The chain has to end, as nothing else stops the recursion.
    const Species& species = speciesOf(monster);
    return species.risesAs.empty() ? species.obstacle : obstacleOf(species.risesAs);
}

class MapCheck {
public:
    MapCheck(int level, const LevelMap& map) : mLevel(level), mMap(map) {
        mKind = mRow.Classification;
        // Must come before all checks, since isFree() and the fortress check look cells up here.
        for (const auto& path : map.paths) mRoad.insert(path.begin(), path.end());
        checkRails();
        checkFortresses();
        for (const auto& [cell, content] : map.cells) checkCell(cell, content);
        checkPaths();
        checkTiles();
        checkWaves();
        checkLesson();
    }

    // In the order of the checks; empty if the map keeps all rules.
    std::vector<std::string> faults;

private:
    // The parts are joined only for a fault, but callers evaluate them each time, so they must be
    // valid even when the rule holds.
    template <class... Parts> void expect(bool sound, const Parts&... parts) {
        if (!sound) faults.push_back(text(parts...));
    }

    bool hasFortresses() const {
        return mKind == TollgateType::Castle || mKind == TollgateType::CastleAndOniongrid;
    }

    /// Whether a tower can be built there from the start.
    bool isFree(int cell) const {
        // Rows 0 and 1 are never free: 19 fails and 20 may pass. Ground that something has claimed
        // is not free either, even if it can be cleared later.
        return mMap.cells.contains(cell) && cell / 10 > 1 && cell / 10 < MAP_ROWS && !mRoad.contains(cell)
               && !mTaken.contains(cell);
    }
    void take(int cell, const std::string& what) {
        expect(isFree(cell), what, " on ", cell, ", which is no free ground");
        // Claimed even after a fault, so that whatever comes next on this cell is reported as
        // well.
        mTaken.insert(cell);
    }

    void checkRails() {
        expect(mMap.levers.size() == mMap.rails.size(), "not one lever for each rail");
        int number = 0;
        for (const auto& [name, rail] : mMap.rails) {
            // Rails have to be numbered from 1 without gaps: with rails 1 and 3 the second turn
            // expects 2 and reports that it is missing.
            expect(name == ++number, "no rail ", number);
            expect(rail.front() != rail.back(), "rail ", name, " has no two ends");
            expect(mMap.cells.at(rail.front()).hasCart(), "no cart on the first cell of rail ", name);
            for (const int cell : rail) take(cell, "rail");
        }
        for (const int lever : mMap.levers) take(lever, "lever");
    }

    void checkFortresses() {
        if (!hasFortresses()) return;
        // That of the first path covers four cells; the path begins in the lower right one.
        const int first = mMap.paths[0][0];
        // With a path that begins on 45 these are 44, 54 and 55. The fourth cell, 45 itself, is
        // road and needs no check. isFree() would not do here, because it also refuses the two
        // lowest rows.
        for (const int cell : {first - 1, first + 9, first + 10}) {
            expect(mMap.cells.contains(cell) && !mRoad.contains(cell) && !mTaken.contains(cell),
                   "the first fortress does not fit at ", first);
            mTaken.insert(cell);
        }
        if (mKind == TollgateType::CastleAndOniongrid) return; // there the walk leads past all fortresses
        // No path may touch the first cell of another. The addresses are compared so that a path
        // is not held against itself; two paths that share their first cell are still a fault.
        for (const auto& path : mMap.paths)
            for (const auto& other : mMap.paths)
                expect(&path == &other || std::ranges::find(other, path[0]) == other.end(),
                       "a path leads through the fortress on ", path[0]);
    }

    void checkCell(int cell, const MapCell& content) {
        if (content.hasCart()) {
            // checkRails() wants a cart at the start of each rail; this is the other direction, a
            // rail for each cart. The cart claims nothing, as its rail already has the cell.
            const auto starts = [&](const auto& rail) { return rail.second.front() == cell; };
            expect(std::ranges::any_of(mMap.rails, starts), "a cart off the start of a rail on ", cell);
        } else if (!content.Block.empty()) {
            checkObstacle(cell, content.Block);
        }
        if (!content.Grid.empty()) {
            // The square does not claim its cell, so a tower can still be built on it. The lesson
            // of level 4 relies on that: it wants 44 free and with a square.
            expect(isFree(cell), content.Grid, " on ", cell, ", which is no free ground");
            expect(!content.Tower, "a tower in ice under the road square on ", cell);
            checkSquare(content.Grid);
        }
        if (content.Tower) checkTower(cell, *content.Tower);
    }

    void checkObstacle(int corner, const std::string& id) {
        const ObstacleRow* const obstacle = tables().BlockCsv.find(id);
        if (!obstacle) return expect(false, "no obstacle ", id);
        // A cell measures 80 units. An obstacle of 160 by 160 on corner 72 claims 72, 73, 82 and
        // 83.
        for (int x = 0; x < obstacle->Width / 80; ++x)
            for (int y = 0; y < obstacle->Height / 80; ++y) take(corner + x + 10 * y, id);
        // Noted even if its ground was not free, so that waves and lessons still find it and do
        // not add faults of their own.
        mObstacles.emplace(corner, id);
        if (obstacle->IsInteractionOrNot == BlockKind::Plain) {
            ++mPlain;
            expect(id.starts_with(text("Level", mRow.MapID, "_")), id, " has no picture in this world");
        } else {
            expect(!isEventLevel(mLevel), id, " in an event stage");
        }
    }

    void checkSquare(const std::string& id) {
        expect(!isEndlessLevel(mLevel), "a road square in the endless run");
        // Needs no row in the table and does not count as a kind of square for checkLesson().
        if (id == "rg9") return;
        const RoadGridRow* const square = tables().RoadGridConfig.find(id);
        if (!square) return expect(false, "no road square ", id);
        mSquares.insert(square->Type);
        // The third level holds one that does not act yet.
        expect(mLevel == 3 || getTollgateIndex(mLevel) >= OPENS_SQUARE.at(square->Type), id,
               " before its lesson");
    }

    void checkTower(int cell, const MapTower& tower) {
        take(cell, tower.ID);
        expect(!isEventLevel(mLevel), "a tower in ice in an event stage");
        expect(tower.Level >= 1 && tower.Level <= 3, tower.ID, " has build level ", tower.Level);
        const TowerRow* const row = tables().TowerCsv.find(tower.ID);
        if (!row) return expect(false, "no tower ", tower.ID);
        // The number is the slot that the piece must belong to. An id without a row counts as a
        // piece that the tower cannot wear.
        for (const auto& [slot, id] :
             {std::pair(1, tower.MainHand), std::pair(2, tower.OffHand), std::pair(3, tower.Head)}) {
            const EquipRow* const piece = tables().EquipCsv.find(id);
            expect(piece && piece->Class == row->Type && piece->Slot == slot, tower.ID, " cannot wear ", id);
        }
    }

    void checkPaths() {
        const auto& paths = mMap.paths;
        // Compared for equality below, so a timed level without a loop is as wrong as a loop in
        // another level.
        const bool isLoop = paths[0].front() == paths[0].back();
        expect(isLoop == (mKind == TollgateType::Time), "only the path of a timed level leads back");
        const size_t count = paths.size();
        const int index = getTollgateIndex(mLevel);
        // The endless run is asked for first, whatever its kind. A normal level has one path up to
        // index 7, and two or three from 8 on. A castle level has one path up to index 19, two
        // from 20, three from 30 and four from 40.
        if (isEndlessLevel(mLevel))
            expect(count == 3, "not 3 paths");
        else if (mKind == TollgateType::Time)
            expect(count == 1, "more than one path");
        else if (mKind == TollgateType::Normal)
            expect(index < 8 ? count == 1 : count == 2 || count == 3, count, " paths");
        else if (mKind == TollgateType::Castle)
            expect(count == (index < 20 ? 1 : index < 30 ? 2 : index < 40 ? 3 : 4), count, " paths");
        else
            checkWalk();

        for (const auto& path : paths)
            expect(path.size() >= 12 || mKind == TollgateType::CastleAndOniongrid, "a path of ", path.size(),
                   " cells");
        // A good cell is free and has road on at least one of the eight cells around it, corners
        // included.
        const auto isGood = [&](const auto& cell) {
            for (const int way : {-11, -10, -9, -1, 1, 9, 10, 11})
                if (isFree(cell.first) && mRoad.contains(cell.first + way)) return true;
            return false;
        };
        expect(std::ranges::count_if(mMap.cells, isGood) >= 10, "fewer than 10 free cells beside the road");
        // Counted by checkObstacle(), so all cells must have been checked before.
        expect(mPlain > 0 || mLevel > 10000, "no plain obstacle, though a bonus asks to clear them");
    }

    /// Where the goal walks the first path, the others are its last parts: fortresses on the way.
    void checkWalk() {
        const auto& walk = mMap.paths[0];
        expect(walk.size() >= 20, "a walk of ", walk.size(), " cells");
        // Places of the fortresses, counted in cells along the walk; the first stands at its
        // start.
        std::vector<size_t> stops{0};
        for (size_t i = 1; i < mMap.paths.size(); ++i) {
            const auto& path = mMap.paths[i];
            // Compares from the goal backwards. The size is asked first, because std::equal would
            // otherwise read past the start of a shorter walk.
            expect(path.size() < walk.size() && std::equal(path.rbegin(), path.rend(), walk.rbegin()),
                   "path ", i + 1, " leaves the walk");
            // In a walk of 20 cells, a path of 12 joins at 8. With the end at 19 the stops are 0,
            // 8 and 19, which are far enough apart.
            stops.push_back(walk.size() - path.size());
        }
        stops.push_back(walk.size() - 1);
        // This also demands that paths stand from long to short. The 6 is added rather than the
        // stops subtracted, since unsigned numbers would wrap if the order were wrong.
        for (size_t i = 1; i < stops.size(); ++i)
            expect(stops[i] >= stops[i - 1] + 6, "fewer than 6 cells from one fortress to the next");
    }

    /// A tile is open on the sides to which the road goes on: 1 left, 2 right, 4 up, 8 down.
    void checkTiles() {
        std::map<int, std::string> tiles;
        const auto lay = [&](const std::string& world, const auto& roads) {
            std::map<int, int> open;
            for (const auto& road : roads)
                for (size_t i = 1; i < road.size(); ++i) {
                    const int way = road[i] - road[i - 1];
                    // Opens the side by which the road leaves one cell, and below it the opposite
                    // side of the next. The road 44, 45, 55 gives 44 a 2, 45 both 1 and 4, so 5,
                    // and 55 an 8. A looped road joins the sides of its start and end in the same
                    // cell.
                    open[road[i - 1]] |= way == -1 ? 1 : way == 1 ? 2 : way == 10 ? 4 : 8;
                    open[road[i]] |= way == -1 ? 2 : way == 1 ? 1 : way == 10 ? 8 : 4;
                }
            for (const auto& [cell, sides] : open) tiles[cell] = text(world, "_", padded(sides, 2));
        };
        lay(mRow.MapID, mMap.paths);
        // Rails have the prefix 0 in every world.
        lay("0", std::views::values(mMap.rails));
        // A cell without road or rail gets an empty text from the lookup, so it must not name a
        // tile.
        for (const auto& [cell, content] : mMap.cells)
            expect(content.Road == tiles[cell], "tile \"", content.Road, "\" on ", cell, " instead of \"",
                   tiles[cell], "\"");
    }

    void checkWaves() {
        std::set<int> used;
        for (const WaveRow& row : tables().WaveCsv.find(mLevel)) {
            used.insert(row.Path);
            // In a normal level the obstacle has to stand beside the path of this wave only, in
            // the other kinds beside each path of the map.
            for (const MonsterRun& run : tables().MonsterGroupCsv.at(row.Name).runs)
                if (const std::string& obstacle = obstacleOf(run.id); !obstacle.empty())
                    for (int path = 1; path <= int(mMap.paths.size()); ++path)
                        expect((mKind == TollgateType::Normal && path != row.Path) || passes(path, obstacle),
                               run.id, " finds no ", obstacle, " beside path ", path);
        }
        const bool all = mKind == TollgateType::Normal || mKind == TollgateType::Castle;
        // The erase stands first so that it also runs where a path may go without waves. What is
        // left in the set afterwards are paths that the map does not have.
        for (int path = 1; path <= int(mMap.paths.size()); ++path)
            expect(used.erase(path) || !all || isEndlessLevel(mLevel), "no wave on path ", path);
        for (const int path : used) expect(false, "waves on path ", path, ", which is missing");
    }

    /// Whether the path runs up or down beside both rows of such an obstacle, but not at its start.
    bool passes(int path, const std::string& obstacle) const {
        const auto& road = mMap.paths[size_t(path) - 1];
        // Looks at the columns next to an obstacle two cells wide. For corner 74 these are 73 and
        // 76, so a step between 73 and 83 counts, in either direction. Starting at 1 leaves out
        // the step from the first cell.
        for (const auto& [corner, id] : mObstacles)
            for (size_t i = 1; id == obstacle && i + 1 < road.size(); ++i)
                for (const int side : {corner - 1, corner + 2})
                    if (std::min(road[i], road[i + 1]) == side && std::max(road[i], road[i + 1]) == side + 10)
                        return true;
        return false;
    }

    void checkLesson() {
        // A level that introduces a kind of square has to hold one of it.
        for (const auto& [type, level] : OPENS_SQUARE)
            expect(mLevel != level || mSquares.contains(type), "no road square of kind ", int(type));
        expect(fitsLesson(), "the cells of the lesson are not as it needs them");
    }

    /// Lessons point at certain cells.
    bool fitsLesson() const {
        // The cell must be the lower left one of the obstacle; its other cells are not found.
        const auto holds = [&](int cell, std::string_view id) {
            const auto obstacle = mObstacles.find(cell);
            return obstacle != mObstacles.end() && obstacle->second.starts_with(id);
        };
        // Columns 0 to 3 of rows 7 to 9, so 70 to 73, 80 to 83 and 90 to 93.
        const auto isNearCart = [](int cell) { return cell % 10 <= 3 && cell / 10 >= 7 && cell / 10 <= 9; };
        const auto& path = mMap.paths[0];
        switch (mLevel) {
        case 1: return isFree(74) && isFree(75) && holds(76, "Level1_1x1");
        // Wants both sorts: a plain obstacle, and at least one more that is not plain.
        case 3: return mPlain > 0 && mObstacles.size() > size_t(mPlain);
        case 4: return isFree(44) && mMap.cells.at(44).Grid == "rg1";
        case OPENS_SPRING:
            return holds(74, "Level1_Spring_1ob") && mRoad.contains(73) && path.front() != 73
                   && path.back() != 73;
        case 9:
            return mMap.levers == std::vector{103} && mMap.rails.contains(1)
                   && std::ranges::all_of(mMap.rails.at(1), isNearCart);
        case OPENS_ROCK: return holds(72, "Level1_Rock_1Aob") && mRoad.contains(92);
        case OPENS_BOMB: return holds(112, "Level1_Bomb_1ob") && (mRoad.contains(102) || isFree(102));
        case 18: return isFree(56);
        default: return true;
        }
    }

    const int mLevel;
    // Only a reference, so the map has to live as long as the check.
    const LevelMap& mMap;
    // Uses mLevel, which therefore has to be declared before it. A level without a row throws
    // here, before any check.
    const TollgateRow& mRow = tables().TollgateScv.at(mLevel);
    TollgateType mKind;
    // Cells of all paths, and cells claimed by what stands beside them.
    std::set<int> mRoad, mTaken;
    std::map<int, std::string> mObstacles; ///< by their lower left cell
    std::set<RoadGridType> mSquares;
    int mPlain = 0; ///< obstacles that a bonus asks to clear
};
}

std::vector<std::string> mapFaults(int level, const LevelMap& map) { return MapCheck(level, map).faults; }
