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
    if (mOld && (--mFadeLeft <= 0 || mNext)) {
        const Ref<Node> old = std::exchange(mOld, nullptr);
        mOldPicture = nullptr;
        old->exit();
    }
    if (!mNext || mNext == mScene) return mNext = nullptr, void();

    const Ref<Node> old = std::exchange(mScene, std::exchange(mNext, nullptr));
    engine().touches.cancelAll();
    if (mNextFade > 0) {
        old->setFrozen(true);
        mOld = old;
        mFade = mFadeLeft = mNextFade;
    } else {
        old->exit();
    }
    mScene->enter();
}

void Director::draw(Renderer& renderer) {
    if (mOld && !mOldPicture) {
        // It stands still from now on: one picture of it will do.
        mOld->visit(renderer, {}, 1);
        mOldPicture = renderer.take();
    }
    mScene->visit(renderer, {}, 1);
    if (mOld) renderer.frame(*mOldPicture, {}, {255, 255, 255, uint8_t(255 * mFadeLeft / mFade)});
}
