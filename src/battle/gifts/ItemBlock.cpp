#include "src/battle/gifts/ItemBlock.h"

#include "engine/Sprite.h"
#include "src/battle/towers/Tower.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"

namespace {
constexpr int FALL = 1;
constexpr double FALL_SECONDS = 10; ///< of those whose row names none
/// Where a touch hits it, from its middle.
constexpr float SIDE = 54, TOP = 110, BELOW = 16;

/// Where one appears, above the window.
float fallsFrom(const Node& parachute) { return engine().window().height + parachute.size().height / 2; }
}

ItemBlock::ItemBlock(Battle& battle, const KillPropRow& row, const char* parachute)
    : csvData(row), mBattle(battle), mParachute(createCCSEffect(parachute)) {
    engine().audio.playEffect("music/ParachuteOpen.mp3");
    add(mParachute);
    if (!row.ModelID.empty()) {
        engine().frames.load("killprop.plist");
        const auto load = make<Sprite>(row.ModelID);
        mParachute->bone("Bonusitems").setDisplay(0, load);
        mDepth = load->size().height / 2;
    }
    const float half = 0.4f * Global::winSize.width;
    setPosition(Global::centerPoint().x + float(battle.random.range(-int64_t(half), int64_t(half))),
                fallsFrom(*mParachute));
    setScale(0);
    run(scaleTo(0.5, 1));
    fall();
}

void ItemBlock::fall() {
    // It is as fast after a rest as before.
    const float below = -mParachute->size().height;
    const double share = (position().y - below) / (fallsFrom(*mParachute) - below);
    const double whole = csvData.DisplayTime > 0 ? csvData.DisplayTime : FALL_SECONDS;
    run(sequence(::moveTo(share * whole, {position().x, below}), removeNode()), FALL);
}

void ItemBlock::halt() {
    stopAction(FALL);
    mHeld = true;
}

bool ItemBlock::takes(Point touch) const {
    const Point at = touch - position();
    return !mHeld && std::abs(at.x) <= SIDE && at.y >= -mDepth - BELOW && at.y <= TOP;
}

bool ItemBlock::began() {
    if (!mWaits) mTaken = position();
    halt();
    return true;
}

void ItemBlock::moved(Point place, Grid*) { setPosition(place); }

void ItemBlock::ended(Grid* cell) {
    if (cell && onUsed(*cell)) return remove();
    const double seconds = distance(position(), mTaken) / Global::winSize.width;
    run(sequence(easeBackOut(::moveTo(seconds, mTaken)), call([this] {
                     mHeld = false;
                     if (!mWaits) fall();
                 })),
        FALL);
}

void ItemBlock::carryTo(double seconds, Point place) {
    mWaits = true;
    mTaken = place;
    stopAction(FALL);
    run(::moveTo(seconds, place), FALL);
}

void ItemBlock::protect(Tower& tower, const KillPropRow& row) {
    if (tower.isTaken()) return;
    tower.buff.propChange({.kind = StatusKind::Immunity,
                           .value = 0,
                           .duration = row.EffectData,
                           .tag = row.ID,
                           .effect = row.UseEffect});
    tower.buff.disperseDebuff("");
}
