#include "src/battle/monsters/ObstacleRun.h"

#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/Monster.h"

void ObstacleRun::scheduleUpdate(double seconds) {
    if (mBoss.buffs.checkBreakInteraction()) return;
    const bool destroyed = mObstacle && !mObstacle->canBeAttacked;
    switch (mState) {
    case State::Look:
        if (mRest > 0)
            mRest -= seconds;
        else if (isHungry())
            look();
        break;
    case State::Spot:
        if (isDisturbed()) run();
        break;
    case State::Run:
        if (mBoss.way.mCurPoint > mPlace || (destroyed && mStyle.watchful)) {
            mBoss.stopMoving();
            destroyed ? walkOn() : leaveRoad();
        }
        break;
    case State::RunTo:
        if (destroyed)
            runBack();
        else if (distance(mBoss.getPosition(), mGoal) >= 5)
            approach(mGoal, seconds);
        else {
            mState = State::Eat;
            eat();
        }
        break;
    case State::Eat:
        if (!isDisturbed()) break;
        mObstacle->letGo();
        runBack();
        break;
    case State::RunBack:
        if (distance(mBoss.getPosition(), mGoal) >= 1) {
            approach(mGoal, seconds);
            break;
        }
        mState = State::Return;
        [[fallthrough]];
    case State::Return:
        if (mBoss.canMove(1)) walkOn();
        break;
    }
}

void ObstacleRun::doBreak() {
    switch (mState) {
    case State::Look:
    case State::RunBack:
    case State::Return: break;
    case State::Run: mBoss.stopMoving(); [[fallthrough]];
    case State::Spot: walkOn(); break;
    case State::RunTo:
    case State::Eat:
        mObstacle->letGo();
        runBack();
        break;
    }
}

double ObstacleRun::move(double distance) {
    if (isAtIt()) ObstacleRun::doBreak();
    if (mState != State::RunBack) return distance;
    const MapPoint place = mBoss.getPosition(), way = mGoal - place;
    const double left = way.length();
    if (distance < left) {
        mBoss.setAllPosition(place + way * float(distance / left));
        return 0;
    }
    mBoss.setAllPosition(mGoal);
    mState = State::Return;
    return distance - left;
}

void ObstacleRun::look() {
    const PathWalk& way = mBoss.way;
    if (way.mCurPoint == 1 || mBoss.mSkill) return;
    GameMap& map = *mBoss.battle.map;
    int place = way.mCurPoint;
    for (const int cell : map.getNextNGrid(way.mPath, place - 1, 2)) {
        for (const int side : {-1, 1}) {
            const auto blockAt = [&](int number) {
                const Grid* const grid = map.getGrid(number);
                return grid ? dynamic_cast<InteractionBlock*>(grid->getBlock()) : nullptr;
            };
            InteractionBlock* const found = blockAt(cell + side);
            if (!found || found->csv.ID != mBoss.species.obstacle || !found->alive()) continue;
            // The road runs up or down along both of its rows.
            for (const int next : {cell - 10, cell + 10})
                if (const Grid* const road = map.getGrid(next);
                    road && road->type == GridType::Road && blockAt(next + side) == found)
                    return spot(*found, place);
        }
        ++place;
    }
}

void ObstacleRun::spot(InteractionBlock& found, int place) {
    mState = State::Spot;
    mObstacle = &found;
    mPlace = place;
    mFacing = towards(found.getPosition());
    constexpr int LEVELS = 3;
    mBoss.setHaste(LEVELS);
    mBoss.stopMoving();
    play(mStyle.spot, mFacing, [this] { run(); });
}

void ObstacleRun::run() {
    mState = State::Run;
    mBoss.continueMoving(walk(mStyle.run));
}

void ObstacleRun::leaveRoad() {
    mState = State::RunTo;
    mObstacle->claim();
    mReturn = mBoss.getPosition();
    const MapPoint middle = mObstacle->getPosition();
    mGoal = middle + MapPoint{mReturn.x < middle.x ? -60 : mStyle.stand, -25};
    mBoss.mDisplay->playAnimation(walk(mStyle.run), mFacing);
}

void ObstacleRun::runBack() {
    mState = State::RunBack;
    mBoss.setHaste(0);
    // To the road, not to the place; but a road that turns there is met at its corner.
    const bool turns = step(mBoss.way.mMoveDirection).x != 0;
    mGoal = {mReturn.x, turns ? mReturn.y : mBoss.getPosition().y};
    mBoss.mDisplay->playAnimation(walk(mStyle.back), towards(mGoal));
}

void ObstacleRun::walkOn() {
    mState = State::Look;
    mRest = mStyle.rest;
    mObstacle = nullptr;
    mBoss.setHaste(0);
    mBoss.continueMoving(mBoss.mMoveAnim);
}

std::string ObstacleRun::walk(const std::string& animation) const {
    return animation.empty() ? mBoss.mMoveAnim : animation;
}
