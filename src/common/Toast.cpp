#include "src/common/Toast.h"

#include "engine/Engine.h"
#include "engine/Label.h"
#include "engine/Sprite.h"
#include "src/common/Sounds.h"

namespace {
constexpr float FROM_EDGE = 5;
constexpr float TAIL = 14; ///< height of what points to the speaker

Weak<Node> toast;

/// A label in a frame that is larger by the margin.
Ref<Node> makeBubble(const Ref<Label>& label, Size margin) {
    engine().frames.load("ui/CommonIcon.plist");
    auto bubble = make<NineSlice>("tips.png");
    bubble->setSize({label->size().width + margin.width, label->size().height + margin.height});
    label->setPosition(bubble->size().width / 2, bubble->size().height / 2);
    bubble->add(label);
    return bubble;
}

/// Takes a bubble away after some seconds, or with the next touch.
void letPass(Node& bubble, double seconds) {
    for (const Ref<Node>& part : bubble.children()) part->run(sequence(delay(seconds), fadeOut(0.25)));
    bubble.run(sequence(delay(seconds), fadeOut(0.25), removeNode()));
    bubble.setTouch({.began = [&bubble](const Touch&) {
        bubble.remove();
        return Claim::Ignore;
    }});
}
}

void showToast(const Node& anchor, const std::string& text) {
    if (text.empty()) return;
    playButtonSound();
    if (const Ref<Node> old = toast.get()) old->remove();

    const Size window = engine().window();
    const auto label = make<Label>(text, 24);
    label->setMaxWidth(window.width * 2 / 3);
    const Ref<Node> bubble = makeBubble(label, {30, 10});

    const Size size = bubble->size();
    const Point about = anchor.toWindow({anchor.size().width / 2, anchor.size().height});
    const float left = FROM_EDGE + size.width / 2, top = window.height - FROM_EDGE - size.height / 2;
    const float above = about.y + std::max(40.f, size.height / 2 + TAIL);
    const Point place{std::clamp(about.x, left, window.width - left), std::min(above, top)};
    bubble->setPosition(place);
    if (above <= top) {
        const auto tail = make<Sprite>("tipsTail.png");
        tail->setAnchor({0.5f, 1});
        tail->setPosition(std::clamp(about.x - place.x + size.width / 2, 2 * TAIL, size.width - 2 * TAIL), 4);
        bubble->add(tail);
    }

    const double seconds = std::max(1., double(text.size()) / 36); // the longer, the more there is to read
    letPass(*bubble, seconds);
    engine().director.scene().add(bubble, 7777);
    toast = bubble;
}

void guildTipsInfo(Node& node, const std::string& text) {
    const Size room = node.size();
    const auto label = make<Label>(text, 24);
    label->setMaxWidth(room.width);
    label->setBox(room);
    label->setAlign(Align::Middle);
    const Ref<Node> bubble = makeBubble(label, {16, 6});
    bubble->setPosition(room.width / 2, room.height / 2);
    node.add(bubble);
}
