/*
 * Keeps a tree of nodes with their places, order, stage state, actions and drawing. Parents own
 * their children by Ref, while the way up is a plain pointer. Joining and leaving the stage run
 * down the tree through enter() and exit(), which call handlers that may change the tree in the
 * middle of the walk; hence the copied lists and repeated checks. Transforms and child order are
 * brought up to date only when asked for, and stopped actions are swept out in advanceActions().
 */
#include "engine/Node.h"

#include "engine/Engine.h"

Node::~Node() {
    // A child held by another Ref outlives this node and must not point back to it.
    for (const Ref<Node>& child : mChildren) child->mParent = nullptr;
}

Node::Extras& Node::extras() {
    if (!mExtras) mExtras = std::make_unique<Extras>();
    return *mExtras;
}

// --- Place and shape ---

void Node::setPosition(Point position) {
    mPosition = position;
    mMoved = true;
}

void Node::setScale(float x, float y) {
    mScaleX = x, mScaleY = y;
    mMoved = true;
}

void Node::setRotation(float degrees) {
    mRotation = degrees;
    mMoved = true;
}

void Node::setAnchor(Point anchor) {
    mAnchor = anchor;
    mMoved = true;
}

void Node::setSize(Size size) {
    mSize = size;
    mMoved = true;
}

void Node::setContentBox(const Rect& box) {
    mOrigin = {box.x, box.y};
    setSize({box.width, box.height});
}

const Transform& Node::transform() const {
    if (mMoved) {
        const float angle = mRotation * float(-M_PI / 180);
        const float sine = mRotation == 0 ? 0 : std::sin(angle),
                    cosine = mRotation == 0 ? 1 : std::cos(angle);
        mTransform = {cosine * mScaleX, sine * mScaleX, -sine * mScaleY, cosine * mScaleY, 0, 0};
        // The anchor has to land on the position. With a box of 100 by 50, anchor (0.5, 0.5) and
        // scale 2, the anchor point (50, 25) turns into (100, 50); position (300, 200) then gives
        // the shift (200, 150).
        const Point place = mPosition - mTransform(anchorPoint());
        mTransform.x = place.x, mTransform.y = place.y;
        mMoved = false;
    }
    return mTransform;
}

Transform Node::windowTransform() const {
    Transform all = transform();
    for (const Node* node = mParent; node; node = node->mParent) all = node->transform() * all;
    return all;
}

Rect Node::bounds() const { return transform()(contentBox()); }

bool Node::containsWindow(Point window) const {
    const Transform all = windowTransform();
    return all.area() != 0
           && contentBox().contains(all.inverse()(window)); // shrunk to nothing, it is nowhere
}

// --- Tree ---

void Node::setZ(double z) {
    if (z == mZ) return;
    mZ = z;
    if (!mParent) return;
    // A fresh number from the parent's counter puts the node behind its new equals. Setting the
    // same z again returned above and keeps its place.
    mOrder = ++mParent->mNextOrder;
    mParent->mUnsorted = true;
}

// Sorts on demand and answers the live list, not a copy. Whoever calls handlers while walking it
// must copy it first.
const std::vector<Ref<Node>>& Node::children() const {
    if (mUnsorted) {
        // Nearly in order most of the time: few nodes change places from one step to the next.
        const auto before = [](const Node& a, const Node& b) {
            return a.mZ < b.mZ || (a.mZ == b.mZ && a.mOrder < b.mOrder);
        };
        for (size_t i = 1; i < mChildren.size(); ++i)
            for (size_t k = i; k > 0 && before(*mChildren[k], *mChildren[k - 1]); --k)
                std::swap(mChildren[k], mChildren[k - 1]);
        mUnsorted = false;
    }
    return mChildren;
}

Node* Node::child(int tag) const {
    for (const Ref<Node>& child : children())
        if (child->mTag == tag) return child.get();
    return nullptr;
}

void Node::attach(const Ref<Node>& child) {
    // A loop in the tree would make every walk up through mParent endless.
    for (const Node* node = this; node; node = node->mParent)
        if (node == child.get()) throw std::logic_error("a node cannot hang under itself");
    child->mParent = this;
    child->mOrder = ++mNextOrder;
    // Comparing with the last child is enough: if the list was in order, only a lower z than the
    // last one's breaks it.
    mUnsorted = mUnsorted || (!mChildren.empty() && mChildren.back()->mZ > child->mZ);
    mChildren.push_back(child);
}

// Needs a parent. The erased Ref may be the last one, so callers hold the node by a Ref of their
// own.
void Node::detach() {
    std::vector<Ref<Node>>& siblings = mParent->mChildren;
    mParent = nullptr;
    siblings.erase(std::find(siblings.begin(), siblings.end(), this));
}

void Node::add(const Ref<Node>& child, double z, int tag) {
    // Does nothing to a node without a parent, so actions started before it is added live on. The
    // z must be set before attach(), which compares it.
    child->remove();
    child->mZ = z;
    child->mTag = tag;
    attach(child);
    if (mOnStage) child->enter();
}

void Node::remove() {
    const Ref<Node> self(this);
    const Node* parent = mParent;
    // Leaves the stage while still attached, so exit handlers can see the parent.
    if (mOnStage && parent) exit();
    if (!parent || mParent != parent) return; // an exit handler has taken it away already
    endTime();
    detach();
}

void Node::removeChild(int tag) {
    if (Node* found = child(tag)) found->remove();
}

void Node::removeChildren() {
    // Walks a copy, since exit handlers may remove or move other children.
    for (const Ref<Node>& child : std::vector(children()))
        if (child->mParent == this) child->remove();
}

void Node::moveTo(Node& parent, bool keepPlace) {
    const Ref<Node> self(this);
    if (keepPlace) {
        // Leads from the node's own space to the new parent's, by way of the window.
        const Transform there = parent.windowTransform().inverse() * windowTransform();
        const float area = there.area();
        const float sign =
            area < 0 && mScaleX < 0 ? -1.f : 1.f; // a mirrored node stays mirrored the same way
        // Scales 2 and 3, mirrored in x, give a = -2 and area -6: the sign makes the width -2, the
        // height -6 / -2 = 3 and the rotation 0. Without it the node would be turned by 180
        // degrees with its height mirrored instead.
        const float width = std::hypot(there.a, there.b) * sign;
        const Point place = there(anchorPoint());
        setRotation(float(-std::atan2(there.b * sign, there.a * sign) * 180 / M_PI));
        setScale(width, width == 0 ? 0 : area / width);
        setPosition(place);
    }
    // No exit() and no endTime() here: a move within the stage calls no handlers and stops no
    // actions.
    if (mParent) detach();
    parent.attach(self);
    if (mOnStage && !parent.mOnStage) exit();
    if (!mOnStage && parent.mOnStage) enter();
    if (mFrozen != parent.mFrozen) setFrozen(parent.mFrozen);
}

bool Node::shown() const {
    for (const Node* node = this; node; node = node->mParent)
        if (!node->mVisible) return false;
    return mOnStage;
}

/// Whether it, or something below it, takes all touches.
bool Node::coversOthers() const {
    if (!mVisible || !mTouchable) return false;
    if (mExtras && mExtras->touch.covers && mTouchEnabled) return true;
    return std::ranges::any_of(mChildren, [](const Ref<Node>& child) { return child->coversOthers(); });
}

// Checks at each level up the tree whether a sibling drawn later covers this branch.
bool Node::reachable() const {
    if (!shown()) return false;
    for (const Node* node = this; node; node = node->mParent) {
        if (!node->mTouchable) return false;
        const Node* const parent = node->mParent;
        if (!parent) break;
        const auto& siblings = parent->children();
        const auto own = std::ranges::find(siblings, node, &Ref<Node>::get);
        if (std::any_of(own + 1, siblings.end(),
                        [](const Ref<Node>& above) { return above->coversOthers(); }))
            return false;
    }
    return true;
}

void Node::enter() {
    mOnStage = true;
    mFrozen = mParent && mParent->mFrozen;
    if (mAnimated && !std::exchange(mAnimating, true)) engine().scheduler.addAnimated(*this);
    if (mExtras && mExtras->touch.covers) engine().touches.mCovers.emplace_back(this);
    callHandlers(true);
    // A handler may have taken this node off the stage, moved a child away, or added one that has
    // entered already.
    for (const Ref<Node>& child : std::vector(children()))
        if (mOnStage && child->mParent == this && !child->mOnStage) child->enter();
}

void Node::exit() {
    // Cleared before the handlers run, so that they find the node off stage, with its touches and
    // events already let go.
    mOnStage = false;
    mFrozen = false;
    engine().touches.drop([this](const Node& taker) { return &taker == this; });
    if (mExtras && std::exchange(mExtras->listening, false)) engine().events.leave(*this);
    callHandlers(false);
    for (const Ref<Node>& child : std::vector(children()))
        if (child->mParent == this && child->mOnStage) child->exit();
}

void Node::setFrozen(bool frozen) {
    mFrozen = frozen;
    // Copied to each node below, so that advances() need not look up the tree.
    for (const Ref<Node>& child : mChildren) child->setFrozen(frozen);
}

void Node::onEnter(std::function<void()> handler) { extras().handlers[true].push_back(std::move(handler)); }
void Node::onExit(std::function<void()> handler) { extras().handlers[false].push_back(std::move(handler)); }

void Node::callHandlers(bool enter) {
    if (!mExtras) return;
    // Handlers may add others, which wait for the next time. One that takes the node away as it enters spares
    // the later ones.
    const auto& handlers = mExtras->handlers[enter];
    for (size_t i = 0, count = handlers.size(); i < count && (mOnStage || !enter); ++i) {
        // Called as a copy: a handler that adds another may make the vector move its contents.
        const auto call = handlers[i];
        call();
    }
}

// --- Time ---

void Node::run(const Ref<Action>& action, int tag) {
    // The step number keeps an action begun in the middle of a step from advancing in that same
    // step.
    extras().actions.push_back({action, tag, engine().scheduler.steps()});
    action->start(*this);
    if (!std::exchange(mActing, true)) engine().scheduler.addActing(*this);
}

void Node::stopAction(int tag) {
    if (!mExtras) return;
    // Only marks them, since an action may call this while advanceActions() walks the list.
    for (const Running& running : mExtras->actions)
        if (running.tag == tag) running.action->mStopped = true;
}

void Node::stopAction(const Action* action) {
    if (!mExtras) return;
    for (const Running& running : mExtras->actions)
        if (running.action == action) running.action->mStopped = true;
}

void Node::stopActions() {
    if (!mExtras) return;
    for (const Running& running : mExtras->actions) running.action->mStopped = true;
}

bool Node::isRunning(int tag) const {
    return mExtras
           && std::any_of(mExtras->actions.begin(), mExtras->actions.end(), [&](const Running& running) {
                  return running.tag == tag && !running.action->mStopped;
              });
}

void Node::advanceActions(uint64_t step) {
    auto& actions = mExtras->actions;
    // Goes by index because an action may start others and so move the vector. Asking advances()
    // each time ends the walk once an action pauses or removes the node.
    for (size_t i = 0; i < actions.size() && advances(); ++i) {
        const Ref<Action> action = actions[i].action;
        if (action->mStopped || actions[i].born == step) continue;
        Action::Run run{*this, *action, STEP};
        if (action->advance(run)) action->mStopped = true;
    }
    std::erase_if(actions, [](const Running& running) { return running.action->mStopped; });
}

void Node::endTime() {
    stopActions();
    ++mLife;
    for (const Ref<Node>& child : mChildren) child->endTime();
}

Interval Node::onUpdate(std::function<void(double)> callback, int priority) {
    Scheduler& scheduler = engine().scheduler;
    return scheduler.start(scheduler.mUpdates, this, 0, std::move(callback), priority);
}

Interval Node::every(double seconds, std::function<void(double)> callback) {
    Scheduler& scheduler = engine().scheduler;
    return scheduler.start(scheduler.mIntervals, this, toUnits(seconds), std::move(callback));
}

// Overwrites the switch of each node below, so resumeTree() also wakes one that was paused on its
// own before.
void Node::pauseTree() {
    pause();
    for (const Ref<Node>& child : mChildren) child->pauseTree();
}

void Node::resumeTree() {
    resume();
    for (const Ref<Node>& child : mChildren) child->resumeTree();
}

void Node::setAnimated() {
    mAnimated = true;
    if (mOnStage && !std::exchange(mAnimating, true)) engine().scheduler.addAnimated(*this);
}

// --- Input and events ---

void Node::setTouch(TouchHandler handler) { extras().touch = std::move(handler); }
void Node::setTouchEnabled(bool enabled) { mTouchEnabled = enabled; }
void Node::setTouchable(bool touchable) {
    mTouchable = touchable;
    if (touchable) return;
    engine().touches.mClosed = true;
    engine().touches.drop([this](const Node& taker) {
        // Drops the touches of this node and of takers anywhere below it.
        const Node* node = &taker;
        while (node && node != this) node = node->mParent;
        return node != nullptr;
    });
}

void Node::onKey(std::function<void(int)> handler) { extras().key = std::move(handler); }

void Node::keyReleased(int code) {
    // Called as a copy, so the handler may replace itself through onKey().
    if (mExtras && mExtras->key) std::function(mExtras->key)(code);
    for (const Ref<Node>& child : std::vector(children()))
        if (child->mOnStage) child->keyReleased(code);
}

void Node::listen(const std::string& event, std::function<void()> handler, int priority) {
    extras().listening = true;
    engine().events.add(*this, event, std::move(handler), priority);
}

// --- Drawing ---

void Node::visit(Renderer& renderer, const Transform& parent, float opacity) {
    if (!mVisible) return;
    const Transform world = parent * transform();
    // Alpha 128 under an opacity of 0.5 gives about 0.251, drawn as alpha 64. A node that draws
    // nothing passes 0.251 on; one that draws passes on the 0.5 it was given.
    const float own = opacity * float(mColor.a) / 255;
    if (!mDrawing) opacity = own;

    // With children of z -2, -1, 0 and 5, this draws the first two and answers 2, where the second
    // call goes on after the node's own picture. It relies on children() being sorted.
    const size_t front = mChildren.empty() ? 0 : visitChildren(renderer, world, opacity, 0, 0);
    if (mDrawing) draw(renderer, world, {mColor.r, mColor.g, mColor.b, uint8_t(own * 255 + 0.5f)});
    if (!mChildren.empty()) visitChildren(renderer, world, opacity, front, INFINITY);
}

size_t Node::visitChildren(Renderer& renderer, const Transform& world, float opacity, size_t from,
                           double to) {
    const std::vector<Ref<Node>>& all = children();
    size_t i = from;
    for (; i < all.size() && all[i]->mZ < to; ++i) all[i]->visit(renderer, world, opacity);
    return i;
}
