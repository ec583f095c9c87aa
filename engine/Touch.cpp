/*
 * Follows each finger from its first contact to its end and passes it to the nodes that have
 * claimed it. A new touch collects its candidates from the scene and asks them in turn; later
 * moves go to the takers, unless an ancestor steals the touch. Handlers may change the scene or
 * end touches while they run, so the code works on copies, holds nodes by Ref during calls and
 * looks up the active touch again afterwards.
 */
#include "engine/Touch.h"

#include "engine/Engine.h"

namespace {
constexpr uint64_t DOUBLE_TAP = 18; ///< steps from its first half to the second,
constexpr float FINGERTIP = 40;     ///< which is not farther from it
}

// The pointer goes into mActive and does not outlast a change of that vector.
Touches::Active* Touches::find(int finger) {
    const auto found = std::find_if(mActive.begin(), mActive.end(),
                                    [&](const Active& active) { return active.touch.finger == finger; });
    return found == mActive.end() ? nullptr : &*found;
}

/// The nodes that hear of a touch here, topmost first.
void Touches::collect(Node& node, Point at, std::vector<Ref<Node>>& out) {
    // An untouchable node shuts out its whole subtree, whereas one without mTouchEnabled is left
    // out alone and its children are still asked.
    if (!node.mVisible || !node.mTouchable || !node.letsTouchThrough(at)) return;
    const std::vector<Ref<Node>>& children = node.children();
    size_t i = children.size();
    // Relies on children being sorted by mZ: those from 0 up lie above their parent and come
    // first, those below 0 follow it.
    for (; i > 0 && children[i - 1]->mZ >= 0; --i) collect(*children[i - 1], at, out);
    if (node.mExtras && (node.mExtras->touch.began || node.mExtras->touch.covers) && node.mTouchEnabled)
        out.emplace_back(&node);
    for (; i > 0; --i) collect(*children[i - 1], at, out);
}

void Touches::began(int finger, Point at) {
    // A finger has at most one entry, so a touch of it that never ended is cancelled first.
    cancelled(finger);
    if (engine().director.fading()) return;
    const Touch touch{finger, at, at, at};
    const bool covered = std::ranges::any_of(mCovers, [](const Weak<Node>& each) {
        const Node* const cover = each.get();
        return cover && cover->mOnStage;
    });
    // After a tap that ended at step 100, a touch at step 110 repeats it if it is less than 40
    // points away; one at step 118 does not.
    const bool repeats = (covered || mClosed) && engine().scheduler.steps() - mTapped < DOUBLE_TAP
                         && distance(at, mTap) < FINGERTIP;
    // Entered before any handler runs, so that a handler can already cancel this touch.
    mActive.push_back({touch, repeats, {}});

    std::vector<Ref<Node>> asked;
    collect(engine().director.scene(), at, asked);
    for (const Ref<Node>& node : asked) {
        if (!node->shown() || !node->mTouchEnabled) continue; // an earlier handler has changed the scene
        const auto began = node->mExtras->touch.began;
        // A node that covers but has no began handler takes the touch, which keeps it from those
        // below.
        const Claim claim = began ? began(touch) : Claim::Take;
        if (claim == Claim::Ignore) continue;
        Active* active = find(finger);
        if (!active) return;
        if (node->mOnStage) active->takers.push_back({node, claim == Claim::Follow});
        if (claim == Claim::Take) return; // also when the taker has just left the stage
    }
}

void Touches::moved(int finger, Point at) {
    Active* active = find(finger);
    if (!active || active->touch.at == at) return;
    active->touch.previous = std::exchange(active->touch.at, at);
    const Touch touch = active->touch;

    for (const Taker& taker : std::vector(active->takers)) {
        const Ref<Node> node = taker.node.get();
        if (!node || !node->mOnStage) continue;
        // A follower cannot be robbed. For others the search starts at the taker itself: if its
        // own steal answers true, it keeps the touch and its ancestors are not asked.
        Node* thief = taker.follows ? nullptr : node.get();
        for (; thief; thief = thief->mParent)
            if (thief->mExtras && thief->mExtras->touch.steal && thief->mTouchEnabled
                && thief->mExtras->touch.steal(touch))
                break;
        if (thief && thief != node.get()) {
            active = find(finger);
            if (!active) return;
            // The thief is entered before the former taker hears of it, so that its handler finds
            // the change made.
            for (Taker& changed : active->takers)
                if (changed.node.get() == node.get()) changed.node = thief;
            if (const auto cancel = node->mExtras->touch.cancelled) cancel(touch);
        } else if (const auto move = node->mExtras->touch.moved) {
            move(touch);
        }
    }
}

void Touches::ended(int finger, Point at) {
    moved(finger, at);
    // This comes before the handlers of the lift, so what they open or close counts for the next
    // tap. A repeated tap leaves the record as it is, and a third one is still measured from the
    // first.
    if (const Active* active = find(finger); active && !active->repeats) {
        mTap = at, mTapped = engine().scheduler.steps();
        mCovers.clear();
        mClosed = false;
    }
    finish(finger, &TouchHandler::ended);
}

void Touches::cancelled(int finger) { finish(finger, &TouchHandler::cancelled); }

void Touches::cancelAll() {
    while (!mActive.empty()) cancelled(mActive.back().touch.finger);
}

void Touches::finish(int finger, std::function<void(const Touch&)> TouchHandler::*call) {
    const Active* found = find(finger);
    if (!found) return;
    const Active active = *found;
    // Removed before the calls, so a handler that cancels the same finger finds nothing and nobody
    // is told twice.
    mActive.erase(mActive.begin() + (found - mActive.data()));
    for (const Taker& taker : active.takers)
        if (const Ref<Node> node = taker.node.get(); node && node->mOnStage) {
            // Even an ended touch arrives as cancelled when this is false. Followers are spared
            // the rule for double taps, but must be reachable too.
            const bool counts = node->reachable() && (taker.follows || !active.repeats);
            if (const auto handler = node->mExtras->touch.*(counts ? call : &TouchHandler::cancelled))
                handler(active.touch);
        }
}

void Touches::drop(const std::function<bool(const Node& taker)>& which) {
    std::vector<std::pair<Ref<Node>, Touch>> dropped;
    for (Active& active : mActive)
        std::erase_if(active.takers, [&](const Taker& taker) {
            const Ref<Node> node = taker.node.get();
            if (!node || !which(*node)) return false;
            dropped.emplace_back(node, active.touch);
            return true;
        });
    // Called only after the loop over mActive, since a handler may change that list.
    for (const auto& [node, touch] : dropped)
        if (const auto cancel = node->mExtras->touch.cancelled) cancel(touch);
}
