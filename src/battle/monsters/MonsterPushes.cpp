#include "src/battle/Aim.h"
#include "src/battle/monsters/Monster.h"

/// What skills of towers do to a monster's place, and what they show of it.

void Monster::pushAwayFrom(MapPoint place, double distance) {
    const MapPoint away = getPosition() - place;
    const auto leadsAway = [&] {
        switch (way.mMoveDirection) {
        case Direction::Up: return away.y > 0;
        case Direction::Down: return away.y <= 0;
        case Direction::Left: return away.x <= 0;
        case Direction::Right: return away.x > 0;
        case Direction::None: break;
        }
        return false;
    };
    leadsAway() ? moveForward(distance) : moveBack(distance);
}

void Monster::pushAlong(float angle, double distance) {
    const auto leadsThere = [&] {
        switch (way.mMoveDirection) {
        case Direction::Up: return std::abs(angle) < 90;
        case Direction::Down: return std::abs(angle) >= 90;
        case Direction::Left: return angle < 0;
        case Direction::Right: return angle >= 0;
        case Direction::None: break;
        }
        return false;
    };
    leadsThere() ? moveForward(distance) : moveBack(distance);
}

void Monster::pullTowards(MapPoint place, double distance) {
    if (!alive()) return;
    const MapPoint there = place - getPosition();
    const bool inColumn = std::abs(there.x) < CELL / 2, inRow = std::abs(there.y) < CELL / 2;
    const Direction heading = way.mMoveDirection;
    if (inColumn ? heading == Direction::Up || heading == Direction::Down
                 : inRow && (heading == Direction::Left || heading == Direction::Right)) {
        const MapPoint ahead = step(heading);
        const double gap = ahead.x * there.x + ahead.y * there.y;
        gap < 0 ? moveBack(std::min(distance, -gap)) : moveForward(way.ahead(std::min(distance, gap)));
    } else if (there.length() > 0) { // only its body feels it
        const MapPoint jerk = there * float(distance / there.length());
        mDisplay->moveBy(jerk.inMapLayer());
    }
    exeBreakFunc();
}

void Monster::showEffect(const std::string& effect) { mDisplay->attachCCSEffect(effect); }

Ref<Armature> Monster::stillFigure() const {
    const auto body = make<Armature>(csv.ModelID);
    body->setScale(float(csv.Scale));
    body->play("MoveL");
    body->stop();
    return body;
}
