#include "src/battle/BodyMotions.h"
#include "src/battle/pvp/PVPControl.h"

/// How a unit of a legion finds its foe, gets there and strikes, and how skills push it about.

namespace {
enum { WALK = 11, MAKE_ROOM }; ///< tags of its motions
constexpr float FIELD_WIDTH = 640;
constexpr double LONGEST_STOP = 5;
constexpr Color BLUE{77, 77, 255, 128};

using enum StatusKind;
constexpr StatusSet STOPS = NEW_BODY | StatusSet{Dizzy, Fear, FearBack, Move, Rope, Freeze};

/// Nobody is thrown out of sight.
float onField(float x) { return std::clamp(x, CELL, FIELD_WIDTH - CELL); }
/// Nor does he leave it step by step.
float inSight(float x) { return std::clamp(x, CELL / 4, FIELD_WIDTH - CELL / 4); }

/// Leads so far from wherever others push the walker meanwhile, but not off the field.
class Walk : public Tween {
public:
    Walk(double seconds, MapPoint way) : Tween(toUnits(seconds)), mWay(way) {}
    void show(Node& walker, float share) override {
        const MapPoint step = mWay * (share - std::exchange(mShown, share));
        walker.setPosition(inSight(walker.position().x + step.x), walker.position().y + step.y);
    }

private:
    const MapPoint mWay;
    float mShown = 0;
};
}

void PVPPlayer::beginFight() {
    // Each faces its like; those of a second column help the first.
    const PVPPlayerMng& foes = mOwn.foes();
    PVPPlayer* const equal = foes.getBody(army, id > 5 ? id - 5 : id);
    mTarget = equal ? equal : foes.getBody(army, 1);
    startUpdate();
}

void PVPPlayer::endFight() {
    stopActions();
    display.armature().play("FocusOn", true);
}

void PVPPlayer::fight(double seconds) {
    if (!arena.isPlaying()) return;
    node->setZ(depth());
    buff.buffUpdate(seconds);
    if (!alive()) return;
    if (mPowerBar) mPowerBar->setScale(node->scaleX() < 0 ? -1 : 1, 1); // it fills from the left
    const Units time = toUnits(seconds);
    mNudged -= time;
    if (mStops && (mStopLeft -= time) <= 0) mStops = 0;
    if (!canMove() && buffExist(Fear)) fear();
    if (skillFlag != SkillFlag::Idle || !canMove()) return;
    mCount += time;
    if (findOtherToFight()) attack();
}

// --- Way to the foe ---

bool PVPPlayer::findOtherToFight() {
    const bool isNew = !getTarget();
    if (isNew) mTarget = findTarget();
    if (!mTarget) return false;
    mTargetPt = mTarget->getPosition();
    if (distance(getPosition(), mTargetPt) <= skill(AttackKind::Basic).getRange()) return true;
    if (isNew)
        walkTo(wayTo(*mTarget.get()));
    else if (!isMoving())
        walkTo(mTargetPt);
    return false;
}

PVPPlayer* PVPPlayer::findTarget() {
    static constexpr int OTHERS[5][4] = {
        {2, 3, 4, 5}, {1, 3, 4, 5}, {2, 4, 1, 5}, {3, 5, 2, 1}, {4, 3, 2, 1}};
    if (PVPPlayer* const found = findIn(mTargetArmy)) return found;
    mNudged = 0;
    for (const int other : OTHERS[mTargetArmy - 1])
        if (PVPPlayer* const found = findIn(other)) {
            mTargetArmy = other;
            return found;
        }
    return nullptr;
}

PVPPlayer* PVPPlayer::findIn(int foeArmy) const {
    const PVPPlayerMng& foes = mOwn.foes();
    if (PVPPlayer* const lord = isLord() ? foes.getBody(foeArmy, 0) : nullptr) return lord;
    const auto& units = foes.getArmyData(foeArmy);
    const auto nearest = std::ranges::min_element(
        units, {}, [this](const Ref<PVPPlayer>& foe) { return distance(getPosition(), foe->getPosition()); });
    return nearest == units.end() ? nullptr : nearest->get();
}

MapPoint PVPPlayer::wayTo(const PVPPlayer& target) const {
    const MapPoint there = target.getPosition();
    const float beside = there.y + (army > target.army ? CELL : -CELL);
    switch (std::abs(army - target.army)) {
    case 0: return there;
    case 1: return {(getPosition().x + there.x) / 2, beside};
    case 2: return {onField(1.2f * there.x), beside};
    case 3: return {onField(1.2f * there.x + CELL), beside};
    default: return {onField(1.2f * there.x + CELL), there.y};
    }
}

// --- Attack ---

void PVPPlayer::attack() {
    if (isMoving()) {
        node->stopAction(WALK);
        playHoldAnimation();
    }
    if (!isLord()) makeRoom();
    if (mCount < toUnits(getCD())) return;
    mCount = 0;
    turnTo(mTargetPt);
    if (!isLord()) return display.playNormalSkillAnimation();
    TowerSkill& trigger = skill(AttackKind::Trigger);
    if (mNowPower >= MAX_POWER && !buff.getSilent()) return cast();
    if (trigger.canPlayTriggerSkill()) return display.playTriggerSkillAnimation();
    ++trigger.mTriggerCount;
    display.playNormalSkillAnimation();
}

void PVPPlayer::makeRoom() {
    if (mNudged > 0) return;
    for (const Ref<PVPPlayer>& other : mOwn.getArmyData(army)) {
        if (other == this || distance(other->getPosition(), getPosition()) > CELL / 4) continue;
        other->mNudged = SECOND;
        const double seconds = csv().MoveSpeed / 4;
        mNudged = toUnits(seconds);
        const MapPoint aside = mTargetArmy == army ? MapPoint{0, CELL / 4} : MapPoint{CELL / 4, 0};
        node->run(make<Walk>(seconds, aside), MAKE_ROOM);
        return;
    }
}

void PVPPlayer::cast() {
    mNowPower = 0;
    showPower();
    showPattern(false);
    mHome = getPosition();
    beginCast();
    if (kind->beginSkill()) return;
    stopSkill();
    increasePower(MAX_POWER);
}

// --- Moves ---

double PVPPlayer::depth() const { return engine().window().height - getPosition().y - (isLord() ? 0 : 10); }

bool PVPPlayer::isMoving() const { return node->isRunning(WALK); }

void PVPPlayer::walkTo(MapPoint place) {
    const MapPoint way = place - getPosition();
    if (way.x) face(way.x < 0);
    display.play("MoveL");
    move(way, way.length() * csv().MoveSpeed / CELL);
}

void PVPPlayer::move(MapPoint way, double seconds) {
    node->stopAction(WALK);
    node->run(make<Walk>(seconds, way), WALK);
}

void PVPPlayer::face(bool left) {
    rotationFlag = left ? 4 : 9;
    correctArmature();
}

void PVPPlayer::stopActions() {
    kind->stopNormalSkill();
    node->stopAction(WALK);
    node->stopAction(MAKE_ROOM);
    if (const auto clear = std::exchange(mAfterSkill, {})) clear();
    stopSkill();
    skillFlag = SkillFlag::Idle;
    playHoldAnimation();
}

void PVPPlayer::stopMoving() {
    stopActions();
    ++mStops;
    mStopLeft = toUnits(LONGEST_STOP);
}

void PVPPlayer::pushBack(double distance) {
    const float back = float(mOwn.side == PvpSide::Player ? -distance : distance);
    setPosition({onField(getPosition().x + back), getPosition().y});
}

void PVPPlayer::pushAwayFrom(MapPoint from, double distance) {
    const MapPoint away = getPosition() - from;
    if (away == MapPoint{}) return pushBack(distance);
    const MapPoint place = getPosition() + away * float(distance / away.length());
    setPosition({inSight(place.x), place.y});
}

void PVPPlayer::pullTowards(MapPoint to, double distance) {
    const MapPoint way = to - getPosition();
    const double left = way.length();
    setPosition(left <= distance ? to : getPosition() + way * float(distance / left));
}

void PVPPlayer::moveup(double hold, float height, bool flip) {
    if (mBouncing) return;
    stopActions();
    mBouncing = true;
    const Toss toss{height / getScaleFactor(), height / 500, hold};
    tossAlong(*display.front, toss);
    if (mMorph) tossAlong(*mMorph, toss);
    tossBody(display.armature(), toss, flip, [this] { mBouncing = false; });
}

void PVPPlayer::fear() {
    if (isMoving()) return;
    face(mFearsLeft);
    display.play("MoveL");
    move({mFearsLeft ? -CELL / 3 : CELL / 3, 0}, 0.3);
    mFearsLeft = !mFearsLeft;
}

// --- Statuses ---

void PVPPlayer::statusBegins(const Status& status) {
    if (STOPS.has(status.kind)) stopMoving();
    if (NEW_BODY.has(status.kind)) return morph(status.effect);
    Armature& body = display.armature();
    switch (status.kind) {
    case SlowByPercent: return display.setColor(BLUE);
    case Squash: return body.setScale(body.scaleX(), 0.5f);
    case Dizzy: mStopShake = shakeBody(body); return;
    case Fear: mFearsLeft = mOwn.side == PvpSide::Player; return;
    case FearBack: return walkTo({onField(rotationFlag > 6 ? 0 : FIELD_WIDTH), getPosition().y});
    case Freeze:
        body.pauseAnimation();
        if (const auto ice = createCCSEffect(status.effect)) {
            ice->stop();
            ice->setScale(3);
            ice->setPosition(0, -CELL / 4);
            display.front->removeChild(FREEZE_EFFECT);
            display.front->add(ice, 0, FREEZE_EFFECT);
        }
        return;
    default: return;
    }
}

void PVPPlayer::statusLasts(const Status& status, Units time) {
    if (status.kind != Burn || (mBurn -= time) > 0) return;
    mBurn = SECOND;
    if (status.value < 0) beAttackByHurt(nullptr, AttackKind::Active, -status.value, "");
}

void PVPPlayer::statusEnds(const Status& status) {
    if (STOPS.has(status.kind)) continueMoving();
    if (buffExist(status.kind)) return; // another one goes on
    Armature& body = display.armature();
    switch (status.kind) {
    case SlowByPercent: return display.resetColor();
    case Squash: return body.setScale(body.scaleX(), 1);
    case Dizzy:
        mStopShake();
        body.setPosition(TowerDisplay::FEET.x, body.position().y);
        return;
    case Fear:
    case FearBack: return stopActions();
    case Freeze: display.front->removeChild(FREEZE_EFFECT); return playHoldAnimation();
    case MorphBoom: blast(status); [[fallthrough]];
    case Morph:
    case MorphCrit:
    case SavingPot: return endMorph();
    default: return;
    }
}

void PVPPlayer::morph(const std::string& effect) {
    endMorph();
    display.armature().setVisible(false);
    mMorph = createMorph(effect);
    mMorph->setPosition(TowerDisplay::FEET);
    node->add(mMorph);
}

void PVPPlayer::endMorph() {
    if (const auto shape = std::exchange(mMorph, nullptr)) shape->remove();
    display.armature().setVisible(true);
}
