#pragma once
#include "src/battle/Points.h"

class GameMap;

enum class Direction { None, Up, Down, Left, Right };

Direction getOppositeDirection(Direction direction);
/// Towards a cell that lies straight ahead; None for the same place.
Direction getDirection(MapPoint from, MapPoint to);
/// One point that way.
MapPoint step(Direction direction);

/// Someone's place on a path of the map, and the way from there. It begins on a point of the path, from which
/// the first step leads on.
struct PathWalk {
    PathWalk(GameMap& map, int path, int point);

    int mPath;
    int mCurPoint; ///< the one walked towards, from 1 on
    MapPoint mPos;
    Direction mMoveDirection, mBackDirection;
    double mPathDistance = 0; ///< walked so far, less what was walked back

    /// Puts him on a point of the path.
    void stand(int point);
    /// How far the path still leads on, up to this.
    double ahead(double most) const;

    /// Walks on and calls arrived() at each point that is reached. Past the end of the path, which a loop
    /// does not have, it stands on the last point and answers false.
    template <class Arrived> bool moveForward(double distance, Arrived arrived) {
        mPathDistance += distance;
        while (distance > 0) {
            const std::optional<MapPoint> next = point(mCurPoint);
            if (!next) break;
            if (!approach(*next, mMoveDirection, distance)) return true;
            if (!turn()) {
                mPathDistance -= distance;
                return false;
            }
            arrived();
        }
        mPathDistance -= distance;
        return true;
    }
    /// Walks back, to the first point at most.
    template <class Arrived> void moveBack(double distance, Arrived arrived) {
        mPathDistance -= distance;
        while (distance > 0 && mCurPoint > 1) {
            if (!approach(*point(mCurPoint - 1), mBackDirection, distance)) return;
            turnBack();
            arrived();
        }
        mPathDistance += distance;
    }

private:
    std::optional<MapPoint> point(int number) const;
    /// Uses up the distance on the way to a point; true when it is reached and some is left.
    bool approach(MapPoint point, Direction direction, double& distance);
    bool turn();
    void turnBack();

    GameMap& mMap;
};
