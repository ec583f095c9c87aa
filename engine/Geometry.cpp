/*
 * Works out whether segments meet, from the side on which each end lies of the other segment, and
 * how transforms are undone and applied to rectangles.
 */
#include "engine/Geometry.h"

namespace {
/// Above 0 when c lies to the left of the way from a to b.
float side(Point a, Point b, Point c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

/// For a point in line with a and b.
bool between(Point a, Point b, Point p) {
    // Being in line is taken for granted, so lying within the box around a and b is enough.
    return std::min(a.x, b.x) <= p.x && p.x <= std::max(a.x, b.x) && std::min(a.y, b.y) <= p.y
           && p.y <= std::max(a.y, b.y);
}
}

bool segmentsMeet(Point a, Point b, Point c, Point d) {
    const float ca = side(c, d, a), cb = side(c, d, b), ac = side(a, b, c), ad = side(a, b, d);
    // A true crossing: each segment has its ends on opposite sides of the other. What follows
    // finds segments that touch or overlap, where a side is 0.
    if (((ca > 0 && cb < 0) || (ca < 0 && cb > 0)) && ((ac > 0 && ad < 0) || (ac < 0 && ad > 0))) return true;
    return (ca == 0 && between(c, d, a)) || (cb == 0 && between(c, d, b)) || (ac == 0 && between(a, b, c))
           || (ad == 0 && between(a, b, d));
}

Transform Transform::inverse() const {
    const float size = area();
    if (size == 0) return {0, 0, 0, 0, 0, 0};
    const Transform turn{d / size, -b / size, -c / size, a / size, 0, 0};
    // The move is undone in the turned system: doubling and then moving by 10 gives back halving
    // and moving by -5.
    const Point back = turn(Point{-x, -y});
    return {turn.a, turn.b, turn.c, turn.d, back.x, back.y};
}

Rect Transform::operator()(const Rect& r) const {
    // A turn can bring any corner to any edge, so all four are compared.
    const Point corners[] = {(*this)(Point{r.x, r.y}), (*this)(Point{r.right(), r.y}),
                             (*this)(Point{r.x, r.top()}), (*this)(Point{r.right(), r.top()})};
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return {left, low, right - left, high - low};
}
