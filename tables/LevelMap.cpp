/*
 * Turns the JSON text of a map file into a LevelMap. MapFile holds the groups of corner points and
 * the table of cells as read; its points become cell numbers and its groups unbroken lines of
 * cells. The constructor then picks paths, rails and levers by the names of the groups. Whatever
 * fails on the way ends as one exception that names the file.
 */
#include "tables/LevelMap.h"

#include "base/Json.h"
#include "tables/LevelTables.h"

namespace {
/// Two units are one point on the screen. The origin is the upper left corner of the second column.
struct MapPoint {
    double X = field("X"), Y = field("Y");

    // X 400, Y 1700 is column 4 (2.5 rounded up, plus 1) and row 2 (12 less 10), so cell 24. A
    // point on an edge belongs to the cell to the left or below.
    int cell() const {
        const double column = std::ceil(X / 160) + 1, row = MAP_ROWS - std::floor(Y / 160);
        if (column < 1 || column > MAP_COLUMNS || row < 1 || row > MAP_ROWS)
            throw std::runtime_error(text("the point ", X, ", ", Y, " lies outside"));
        return int(column + 10 * row);
    }
};

struct MapFile {
    std::map<std::string, std::vector<MapPoint>> Groups =
        field("Groups", std::map<std::string, std::vector<MapPoint>>());
    std::vector<MapCell> GTable = field("GTable");

    /// All cells from corner to corner.
    std::vector<int> line(const std::string& group) const {
        std::vector<int> cells;
        for (const MapPoint& point : Groups.at(group)) {
            const int next = point.cell();
            if (cells.empty()) cells.push_back(next);
            const int way = next - cells.back();
            // A leg may change the column or the row, not both: from 24 to 45, steps of 1 would
            // pass through numbers such as 29, which is no cell.
            if (way % 10 != 0 && next / 10 != cells.back() / 10)
                throw std::runtime_error(text(group, " runs askew from ", cells.back(), " to ", next));
            const int step = (way % 10 ? 1 : 10) * (way < 0 ? -1 : 1);
            while (cells.back() != next) cells.push_back(cells.back() + step);
        }
        if (cells.size() < 2) throw std::runtime_error(group + " leads nowhere");
        return cells;
    }
};
}

LevelMap::LevelMap(std::string_view json, const std::string& file) try {
    const std::optional<Json> parsed = parseJson(json);
    if (!parsed) throw std::runtime_error("broken JSON");
    const auto map = read<MapFile>(*parsed);

    for (int i = 1; map.Groups.contains(text("PATH", i)); ++i) paths.push_back(map.line(text("PATH", i)));
    for (const auto& [group, points] : map.Groups)
        if (group.starts_with("PATH_GU")) rails[std::stoi(group.substr(7))] = map.line(group);
    if (const auto points = map.Groups.find("TP"); points != map.Groups.end())
        for (const MapPoint& point : points->second) levers.push_back(point.cell() + 10);

    // The iterator below moves on without a check of its own, so the count must be exact.
    if (map.GTable.size() != MAP_COLUMNS * MAP_ROWS)
        throw std::runtime_error(text(map.GTable.size(), " cells"));
    auto cell = map.GTable.begin(); // the uppermost row comes first
    for (int row = MAP_ROWS; row > 0; --row)
        for (int column = 1; column <= MAP_COLUMNS; ++column) cells.emplace(column + 10 * row, *cell++);
    if (paths.empty()) throw std::runtime_error("no path for monsters");
} catch (const std::exception& error) { throw std::runtime_error(text(file, ": ", error.what())); }

std::string mapFile(int level) {
    const bool endless = isEndlessLevel(level);
    return text("tollgate/", endless ? "inf" : "", padded(endless ? level - 10000 : level, 3), "road.json");
}
