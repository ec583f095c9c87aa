#pragma once
#include "engine/Engine.h"

/// A place on the battle map, in points from the lower left corner of its first cell. The map lies in the
/// middle of the window, so the same place has other window coordinates; nodes of the map layers stand in map
/// points.
struct MapPoint {
    float x = 0, y = 0;

    MapPoint operator+(MapPoint b) const { return {x + b.x, y + b.y}; }
    MapPoint operator-(MapPoint b) const { return {x - b.x, y - b.y}; }
    MapPoint operator*(float k) const { return {x * k, y * k}; }
    bool operator==(const MapPoint&) const = default;
    float length() const { return std::hypot(x, y); }

    /// For nodes that hang in a map layer.
    Point inMapLayer() const { return {x, y}; }
    Point inWindow() const { return Point{x, y} + mapOrigin(); }
    static MapPoint fromWindow(Point window) {
        const Point p = window - mapOrigin();
        return {p.x, p.y};
    }
    /// Lower left corner of the map in the window.
    static Point mapOrigin() {
        const Size window = engine().window();
        return {(window.width - 640) / 2, (window.height - 960) / 2};
    }
};
inline float distance(MapPoint a, MapPoint b) { return (a - b).length(); }

/// Points that one cell measures.
inline constexpr float CELL = 80;
