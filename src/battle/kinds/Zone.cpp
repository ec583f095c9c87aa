#include "src/battle/kinds/Zone.h"

#include "src/battle/extras/BulletLayer.h"

Zone::Zone(const Arena& arena, MapPoint place, double life, double hitEvery)
    : mArena(arena), mPlace(place), mLeft(toUnits(life)), mHitEvery(toUnits(hitEvery)) {}

void Zone::lay(const Ref<EffectArmature>& figure, bool inFront, double tick) {
    mFigure = figure.get();
    figure->setPosition(inFront ? mPlace.inWindow() : mPlace.inMapLayer());
    (inFront ? *mArena.bullets.layer : mArena.ground).add(figure);
    figure->every(tick, [zone = Ref(this)](double seconds) { zone->update(toUnits(seconds)); });
}

void Zone::update(Units time) {
    if (mLeft <= 0 || rests()) return;
    mLeft -= time;
    if (mLeft <= 0) return end();
    const bool due = mNext <= 0;
    if (due) mNext += mHitEvery;
    mNext -= time;
    act(due);
}

void Zone::endNow() {
    mLeft = 0;
    end();
}

void Zone::clear() {
    mLeft = 0;
    mGrip.letGo();
    if (!mFigure) return;
    mFigure->stopEffectMusic();
    mFigure->remove();
}
