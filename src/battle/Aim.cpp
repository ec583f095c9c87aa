#include "src/battle/Aim.h"

float countAngleForUp(Point from, Point to) {
    const Point way = to - from;
    return way == Point{} ? 90 : std::atan2(way.x, way.y) * float(180 / M_PI);
}

bool judgeAngleIsInAngle(float angle, float centre, float width) {
    // How far it is from the centre, the shorter way around.
    return std::abs(std::remainder(angle - centre, 360.f)) <= width / 2;
}

bool pSegmentIntersectRect(Point start, Point end, const Rect& rect) {
    const Point corners[] = {
        {rect.x, rect.y}, {rect.x, rect.top()}, {rect.right(), rect.top()}, {rect.right(), rect.y}};
    for (int i = 0; i < 4; ++i)
        if (segmentsMeet(start, end, corners[i], corners[(i + 1) % 4])) return true;
    return false;
}
