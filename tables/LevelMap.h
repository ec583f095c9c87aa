#pragma once
#include "base/Record.h"

/// Map files: where the roads of a level run and what stands beside them. A map has 8 columns and 12 rows of
/// cells; the number of a cell is its column, from the left, plus 10 times its row, from below.

constexpr int MAP_COLUMNS = 8, MAP_ROWS = 12;

/// A character in ice, who fights for the player once the ice is broken.
struct MapTower {
    std::string ID = field("ID");
    int Level = field("Level"); ///< build level 1 to 3
    std::string Head = field("Head"), MainHand = field("MainHand"), OffHand = field("OffHand");
};

struct MapCell {
    std::string Block = field("Block", ""); ///< obstacle with its lower left corner here, or a cart
    bool hasCart() const { return Block.starts_with("flag"); }
    std::string Road = field("Road", ""); ///< end of the name of its tile; those of rails begin with 0
    std::string Grid = field("Grid", ""); ///< road square; "rg9" is drawn at random
    std::optional<MapTower> Tower = field("Tower", std::nullopt); ///< only where no road square is
};

struct LevelMap {
    /// Throws, naming the file, when the text is no map.
    LevelMap(std::string_view json, const std::string& file);

    std::vector<std::vector<int>> paths;   ///< the cells that monsters walk, in order
    std::map<int, std::vector<int>> rails; ///< the cells that carts ride, by number
    std::vector<int> levers;               ///< the first one moves the cart of rail 1
    std::map<int, MapCell> cells;          ///< all of them, by number
};

/// The name of the map file of a level.
std::string mapFile(int level);
