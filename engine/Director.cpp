#include "engine/Director.h"

#include "engine/Engine.h"
#include "engine/Renderer.h"

Ref<Node> makeLayer() {
    auto layer = make<Node>();
    layer->setSize(engine().window());
    return layer;
}

Director::Director() : mScene(make<Node>()) { mScene->enter(); }

void Director::replace(const Ref<Node>& scene, double fadeSeconds) {
    mNext = scene;
    mNextFade = int(toUnits(fadeSeconds) / STEP);
}

void Director::changeScene() {
    // A fade begins when the large pictures of the new scene are there, so that it does not stop for them.
    const bool isAwaited = mIsVeiled && engine().frames.isReading();
    if (mOld && (mNext || (!isAwaited && --mFadeLeft <= 0))) {
        const Ref<Node> old = std::exchange(mOld, nullptr);
        mIsVeiled = false;
        old->exit();
    }
    if (!mNext || mNext == mScene) return mNext = nullptr, void();

    const Ref<Node> old = std::exchange(mScene, std::exchange(mNext, nullptr));
    engine().touches.cancelAll();
    if (mNextFade > 0) {
        old->setFrozen(true);
        mOld = old;
        mFade = mFadeLeft = mNextFade;
        mIsOldKept = false, mIsVeiled = true;
    } else {
        old->exit();
    }
    mScene->enter();
}

void Director::draw(Renderer& renderer) {
    if (mSurround) renderer.surround(mSurround);
    if (mOld && !std::exchange(mIsOldKept, true)) {
        // It stands still from now on: one picture of it will do.
        mOld->visit(renderer, {}, 1);
        renderer.keep();
    }
    if (mIsVeiled) {
        // Its large pictures go to the graphics card one by one before the new scene shows them.
        const Ref<Texture> large = engine().frames.takeRead();
        if (large) renderer.prepare(*large);
        mIsVeiled = large || engine().frames.isReading() || mFadeLeft == mFade;
    }
    if (!mIsVeiled) mScene->visit(renderer, {}, 1);
    if (mOld) renderer.drawKept(mIsVeiled ? 255 : uint8_t(255 * mFadeLeft / mFade));
}
