#include "engine/Director.h"

#include "engine/Engine.h"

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
        old->exit();
    }
    if (!mNext || mNext == mScene) return mNext = nullptr, void();

    const Ref<Node> old = std::exchange(mScene, std::exchange(mNext, nullptr));
    engine().touches.cancelAll();
    if (mNextFade > 0) {
        old->freeze();
        mOld = old;
        mFade = mFadeLeft = mNextFade;
    } else {
        old->exit();
    }
    mScene->enter();
}

void Director::draw(Renderer& renderer) {
    if (mOld) mOld->visit(renderer, {}, 1);
    const float share = mOld ? 1 - float(mFadeLeft) / float(mFade) : 1;
    mScene->visit(renderer, {}, share);
}
