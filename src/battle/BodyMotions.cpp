#include "src/battle/BodyMotions.h"

#include "engine/Engine.h"
#include "engine/Sprite.h"
#include "src/common/Effects.h"

namespace {
enum { SWING = 101, SHAKE }; ///< tags of endless motions

Ref<Action> shaking() {
    // From wherever it is, for it may be pushed meanwhile.
    return repeatForever(sequence(moveBy(0.08, {2.5f, 0}), moveBy(0.08, {-2.5f, 0})));
}

void setUpright(Node& body, bool upright) {
    const float height = std::abs(body.scaleY());
    body.setScale(body.scaleX(), upright ? height : -height);
}
}

std::function<void()> shakeBody(Node& body) {
    body.run(shaking(), SHAKE);
    return [body = Ref(&body)] { body->stopAction(SHAKE); };
}

Ref<Node> createMorph(const std::string& effect) {
    engine().frames.load("ui/polymorph.plist");
    const Ref<Node> shape =
        effect.empty() ? Ref<Node>(make<Sprite>("polymorph.png")) : createCCSEffect(effect);
    shape->run(shaking());
    return shape;
}

void tossBody(Node& body, const Toss& toss, bool flip, std::function<void()> onEnd) {
    const float side = body.scaleX();
    const bool turns = toss.hold == 0;
    if (turns)
        body.run(repeatForever(
                     sequence(delay(0.15), call([&body] { body.setScale(-body.scaleX(), body.scaleY()); }))),
                 SWING);
    body.run(sequence(moveBy(toss.seconds, {0, toss.height}), delay(toss.hold),
                      call([=, &body] { setUpright(body, !flip); }), moveBy(toss.seconds, {0, -toss.height}),
                      call([=, &body, onEnd = std::move(onEnd)] {
                          setUpright(body, true);
                          body.stopAction(SWING);
                          if (turns) body.setScale(side, body.scaleY());
                          onEnd();
                      })));
}

void tossAlong(Node& part, const Toss& toss) {
    part.run(sequence(moveBy(toss.seconds, {0, toss.height}), delay(toss.hold),
                      moveBy(toss.seconds, {0, -toss.height})));
}
