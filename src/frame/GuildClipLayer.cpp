#include "src/frame/GuildClipLayer.h"

#include "src/frame/Effects.h"
#include "src/frame/Global.h"
#include "src/frame/MessageBox.h"

namespace {
constexpr float SMALLEST = 75, RIM = 27.5f, INSET = 50;

Weak<Armature> finger;

void animateFinger(bool shows) {
    if (!finger) return;
    finger->setVisible(shows);
    shows ? finger->play(0) : finger->stop();
}
}

Ref<Armature> showFinger(Node& parent, Point place, float scale) {
    hideFinger();
    const auto made = loadArmature("Eff/UI/eff_Course_Ripple/eff_Course_Ripple.ExportJson");
    made->setPosition(place);
    made->setScale(scale);
    made->play(0);
    parent.add(made, 100);
    finger = made;
    return made;
}

void hideFinger() {
    if (finger) finger->remove();
    finger = {};
}

GuildClipLayer::GuildClipLayer(float fingerScale) : mLayer(make<ColorLayer>(Color{0, 0, 0, 110})) {
    engine().frames.load("ui/introduction.plist");
    const NineSlice::Insets insets{INSET, INSET, INSET, INSET};
    mHole = make<NineSlice>("introductionFrame_BG.png", insets);
    mFrame = make<NineSlice>("introductionFrame.png", insets);
    for (const auto& slice : {mHole, mFrame}) slice->setAnchor({0.5f, 0.5f});

    mLayer->setTouch({.began = [this](const Touch& touch) {
        return mHole->visible() && mHole->containsWindow(touch.at) ? Claim::Ignore : Claim::Take;
    }});
    const auto darkness = make<ClipNode>(mHole, true);
    darkness->add(mLayer);
    add(darkness);
    add(mFrame, 2);
    showFinger(*this, {}, fingerScale);
    setClipPosition(Global::centerPoint());
}

void GuildClipLayer::setClipSize(Size size) {
    size = {std::max(size.width, SMALLEST), std::max(size.height, SMALLEST)};
    mHole->setSize(size);
    mFrame->setSize({size.width + RIM, size.height + RIM});
}

void GuildClipLayer::setClipPosition(Point window) {
    if (!mHole->visible()) {
        mHole->setVisible(true);
        mFrame->setVisible(true);
        animateFinger(true);
    }
    for (Node* node : {(Node*)mHole.get(), (Node*)mFrame.get(), (Node*)finger.get()})
        if (node) node->setPosition(window);
}

void GuildClipLayer::setClipUI(const Node& node, bool shift, bool showsFinger) {
    const Size size = node.size();
    const Point place = node.windowPosition();
    setClipPosition(shift ? place + Point{size.width / 2, -size.height / 2} : place);
    setClipSize({size.width * std::abs(node.scaleX()), size.height * std::abs(node.scaleY())});
    animateFinger(showsFinger);
}

void GuildClipLayer::setClipNil() {
    mHole->setVisible(false);
    mFrame->setVisible(false);
    animateFinger(false);
}

void GuildClipLayer::setArrowPos(float dx, float dy) {
    if (finger) finger->setPosition(finger->position() + Point{dx, dy});
}

void GuildClipLayer::setMainColor(Color color) {
    mLayer->setColor(color);
    mLayer->setOpacity(0);
}

void GuildClipLayer::visit(Renderer& renderer, const Transform& parent, float opacity) {
    if (!isMessageShown()) Node::visit(renderer, parent, opacity);
}

bool GuildClipLayer::letsTouchThrough(Point) const { return !isMessageShown(); }
