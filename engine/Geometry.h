#pragma once
#include "base/Std.h"

/// All lengths are design points. The origin is the lower left corner, y grows upwards.
struct Point {
    float x = 0, y = 0;
    Point operator+(Point b) const { return {x + b.x, y + b.y}; }
    Point operator-(Point b) const { return {x - b.x, y - b.y}; }
    Point operator*(float k) const { return {x * k, y * k}; }
    bool operator==(const Point&) const = default;
    float length() const { return std::hypot(x, y); }
};
inline float distance(Point a, Point b) { return (a - b).length(); }

struct Size {
    float width = 0, height = 0;
    Size operator*(float k) const { return {width * k, height * k}; }
    bool operator==(const Size&) const = default;
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    float right() const { return x + width; }
    float top() const { return y + height; }
    Point centre() const { return {x + width / 2, y + height / 2}; }
    /// The edges belong to the rectangle.
    bool contains(Point p) const { return p.x >= x && p.x <= right() && p.y >= y && p.y <= top(); }
    /// The edges do not belong to the rectangle.
    bool containsInside(Point p) const { return p.x > x && p.x < right() && p.y > y && p.y < top(); }
    bool operator==(const Rect&) const = default;
};

/// Whether the segments ab and cd have a point in common.
bool segmentsMeet(Point a, Point b, Point c, Point d);

struct Color {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const Color&) const = default;
};
inline constexpr Color WHITE{}, BLACK{0, 0, 0};

/// Turns, scales, shears and moves points: x' = a x + c y + x0, y' = b x + d y + y0.
struct Transform {
    float a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;

    Point operator()(Point p) const { return {a * p.x + c * p.y + x, b * p.x + d * p.y + y}; }
    /// First `inner`, then this one.
    Transform operator*(const Transform& inner) const {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,     a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.x + c * inner.y + x, b * inner.x + d * inner.y + y};
    }
    /// How many times larger areas become; below 0 when they are mirrored.
    float area() const { return a * d - b * c; }
    /// The way back; everything goes to one point when there is none.
    Transform inverse() const;
    /// The smallest upright rectangle around the transformed one.
    Rect operator()(const Rect& r) const;
};
