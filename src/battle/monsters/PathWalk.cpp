#include "src/battle/monsters/PathWalk.h"

#include "src/battle/GameMap.h"

Direction getOppositeDirection(Direction direction) {
    switch (direction) {
    case Direction::Up: return Direction::Down;
    case Direction::Down: return Direction::Up;
    case Direction::Left: return Direction::Right;
    case Direction::Right: return Direction::Left;
    case Direction::None: break;
    }
    return Direction::None;
}

Direction getDirection(MapPoint from, MapPoint to) {
    if (to.x < from.x) return Direction::Left;
    if (to.x > from.x) return Direction::Right;
    if (to.y < from.y) return Direction::Down;
    return to.y > from.y ? Direction::Up : Direction::None;
}

MapPoint step(Direction direction) {
    switch (direction) {
    case Direction::Up: return {0, 1};
    case Direction::Down: return {0, -1};
    case Direction::Left: return {-1, 0};
    case Direction::Right: return {1, 0};
    case Direction::None: break;
    }
    throw std::logic_error("no direction to walk in");
}

PathWalk::PathWalk(GameMap& map, int path, int start) : mPath(path), mMap(map) { stand(start); }

void PathWalk::stand(int number) {
    mCurPoint = number;
    mPos = *point(number);
    const std::optional<MapPoint> next = point(number + 1), last = point(number - 1);
    // The path may turn here, and it ends somewhere.
    mBackDirection = last ? getDirection(mPos, *last) : getOppositeDirection(getDirection(mPos, *next));
    mMoveDirection = next ? getDirection(mPos, *next) : getOppositeDirection(mBackDirection);
}

double PathWalk::ahead(double most) const {
    double way = 0;
    MapPoint from = mPos;
    for (int number = mCurPoint; way < most; ++number) {
        const std::optional<MapPoint> next = point(number);
        if (!next) return way;
        way += distance(from, *next);
        from = *next;
    }
    return most;
}

std::optional<MapPoint> PathWalk::point(int number) const {
    const Grid* grid = mMap.getPathGrid(mPath, number);
    return grid ? std::optional(grid->getPosition()) : std::nullopt;
}

bool PathWalk::approach(MapPoint goal, Direction direction, double& distance) {
    const MapPoint one = step(direction), way = goal - mPos;
    const double gap = one.x * way.x + one.y * way.y;
    if (gap < distance) {
        mPos = goal;
        distance -= gap;
        return true;
    }
    mPos = mPos + one * float(distance);
    distance = 0;
    return false;
}

bool PathWalk::turn() {
    const std::optional<MapPoint> next = point(++mCurPoint);
    if (!next) return false;
    mMoveDirection = getDirection(mPos, *next);
    mBackDirection = getOppositeDirection(mMoveDirection);
    return true;
}

void PathWalk::turnBack() {
    if (--mCurPoint == 1) return;
    mBackDirection = getDirection(mPos, *point(mCurPoint - 1));
    mMoveDirection = getOppositeDirection(mBackDirection);
}
