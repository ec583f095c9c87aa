#pragma once
#include "engine/Geometry.h"

/// Angles are degrees as nodes turn: 0 is up, 90 right, -90 left; above -180, up to 180.

/// How far something at `from` turns to look towards `to`. Two equal points give 90.
float countAngleForUp(Point from, Point to);

/// Whether an angle lies in the sector of this width around a centre, edges included.
bool judgeAngleIsInAngle(float angle, float centre, float width);

/// Whether a segment crosses an edge of the rectangle. One that lies inside crosses none.
bool pSegmentIntersectRect(Point start, Point end, const Rect& rect);
