#include "src/common/GuildClipLayer.h"

#include "engine/Button.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"

namespace {
constexpr float SMALLEST = 75, RIM = 27.5f, INSET = 50;
constexpr float FINGER = 60,       ///< its length
    TOUCH = 8,                     ///< how far it reaches into the hole
    SLIP = 10;                     ///< a finger that moves farther does not tap
constexpr double DRAG_SPEED = 200; ///< points a second

Weak<Armature> finger;

const Node* findButton(const Node& below) {
    if (dynamic_cast<const Button*>(&below)) return &below;
    for (const Ref<Node>& child : below.children())
        if (const Node* const found = findButton(*child)) return found;
    return nullptr;
}

void animateFinger(bool shows) {
    if (!finger || finger->visible() == shows) return;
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

Ref<Node> showDraggingFinger(Node& parent, const Gesture& drag) {
    engine().frames.load("ui/introduction.plist");
    const auto made = make<Sprite>("eff_Course_Ripple_2.png");
    const double seconds = std::max(0.4, double(distance(drag.from, drag.to)) / DRAG_SPEED);
    made->run(repeatForever(sequence(jumpTo(drag.from), fadeIn(0.2), delay(0.2),
                                     easeInOut(::moveTo(seconds, drag.to), 2), delay(0.2), fadeOut(0.2))));
    parent.add(made, 100);
    return made;
}

GuildClipLayer::GuildClipLayer(float fingerScale) : mLayer(make<ColorLayer>(Color{0, 0, 0, 110})) {
    engine().frames.load("ui/introduction.plist");
    const NineSlice::Insets insets{INSET, INSET, INSET, INSET};
    mHole = make<NineSlice>("introductionFrame_BG.png", insets);
    mFrame = make<NineSlice>("introductionFrame.png", insets);
    for (const auto& slice : {mHole, mFrame}) slice->setAnchor({0.5f, 0.5f});

    mLayer->setTouch(
        {.began = [this](const Touch& touch) { return isOpenAt(touch.at) ? Claim::Ignore : Claim::Take; }});
    const auto darkness = make<ClipNode>(mHole, true);
    darkness->add(mLayer);
    add(darkness);
    add(mFrame, 2);
    showFinger(*this, {}, fingerScale);
    setClipPosition(Global::centerPoint());
    onUpdate([this](double) { follow(); });
}

void GuildClipLayer::setClipSize(Size size) {
    resize({std::max(size.width, SMALLEST), std::max(size.height, SMALLEST)});
}

void GuildClipLayer::resize(Size size) {
    mHole->setSize(size);
    mFrame->setSize({size.width + RIM, size.height + RIM});
    placeFinger();
}

void GuildClipLayer::openHole(Point window) {
    mHole->setVisible(true);
    mFrame->setVisible(mHasFrame);
    mHole->setPosition(window);
    mFrame->setPosition(window);
    placeFinger();
    mDrag.reset();
    if (const auto dragging = std::exchange(mDragging, nullptr)) dragging->remove();
}

bool GuildClipLayer::pointsDown() const {
    return mHole->position().y - mHole->size().height / 2 + TOUCH < FINGER;
}

/// It touches the hole's edge from outside, and so hides nothing of what it points to.
void GuildClipLayer::placeFinger() {
    if (!finger) return;
    const float reach = mHole->size().height / 2 - TOUCH;
    finger->setPosition(mHole->position() + Point{0, pointsDown() ? reach : -reach});
    finger->setRotation(pointsDown() ? 180 : 0);
}

GuildClipLayer::Margin GuildClipLayer::margin() const {
    const float reach = mHole->size().height / 2 - TOUCH + FINGER;
    return {mHole->position() + Point{0, pointsDown() ? reach : -reach}, pointsDown()};
}

void GuildClipLayer::setClipPosition(Point window) {
    mFollowed.reset();
    openHole(window);
    animateFinger(true);
}

void GuildClipLayer::setClipUI(const Node& node) {
    const Node* const button = node.size() == Size{} ? findButton(node) : nullptr;
    mFollowed = button ? button : &node;
    follow();
    animateFinger(true);
}

void GuildClipLayer::follow() {
    const Node* const node = mFollowed ? mFollowed->get() : nullptr;
    if (!node || !node->parent()) return;
    const Rect box = node->bounds();
    const Point low = node->parent()->toWindow({box.x, box.y}),
                high = node->parent()->toWindow({box.right(), box.top()});
    openHole((low + high) * 0.5f);
    resize({high.x - low.x, high.y - low.y});
}

void GuildClipLayer::setClipNil() {
    mFollowed.reset();
    openHole({});
    mHole->setVisible(false);
    mFrame->setVisible(false);
    animateFinger(false);
}

void GuildClipLayer::visibleBg(bool shows) {
    mHasFrame = shows;
    mFrame->setVisible(shows && mHole->visible());
}

void GuildClipLayer::showDrag(const Gesture& drag) {
    animateFinger(false);
    mDrag = drag;
    mDragging = showDraggingFinger(*this, drag);
}

void GuildClipLayer::onTap(std::function<void()> tapped) {
    setTouch(
        {.began = [this](const Touch& touch) { return isOpenAt(touch.at) ? Claim::Follow : Claim::Ignore; },
         .ended =
             [this, tapped = std::move(tapped)](const Touch& touch) {
                 if (isOpenAt(touch.at) && distance(touch.start, touch.at) < SLIP) tapped();
             }});
}

std::optional<Gesture> GuildClipLayer::gesture() const {
    if (stepsBack() || !mHole->visible()) return {};
    return mDrag ? *mDrag : Gesture{mHole->position(), mHole->position()};
}

bool GuildClipLayer::stepsBack() const {
    return !reachable() || (mFollowed && !(*mFollowed && (*mFollowed)->reachable()));
}

void GuildClipLayer::visit(Renderer& renderer, const Transform& parent, float opacity) {
    if (!stepsBack()) Node::visit(renderer, parent, opacity);
}
