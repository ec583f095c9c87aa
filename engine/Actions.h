#pragma once
#include "engine/Geometry.h"
#include "engine/Ref.h"
#include "engine/Time.h"

class Node;

/// Something that a node does over time. Made by the functions below and started with Node::run; an action
/// belongs to one node and is used once.
///
///     node.run(sequence(moveTo(0.5, {100, 40}), call([&] { land(); }), removeNode()));
///
/// Motion is linear unless eased. Time that an action leaves over goes to the next one in its sequence. An
/// action of no length still takes place, in the next step.
class Action : public Object {
public:
    /// One step of one running action.
    struct Run {
        Node& node;
        const Action& whole;
        Units time; ///< still to be used in this step
        /// A callback has ended the whole action.
        bool stopped() const { return whole.mStopped; }
    };
    /// Called before the first advance, and again at every repetition.
    virtual void start(Node&) {}
    /// Uses time; true once finished.
    virtual bool advance(Run& run) = 0;

private:
    friend class Node;
    bool mStopped = false;
};

/// An action with a length, whose state follows from the share of it that has passed.
class Tween : public Action {
public:
    explicit Tween(Units length) : mLength(length) {}
    void start(Node&) override { mPassed = 0; }
    bool advance(Run& run) final;
    /// Shows the node as it is after this share, 0 to 1 (an eased one may overshoot).
    virtual void show(Node& node, float share) = 0;
    Units length() const { return mLength; }

private:
    Units mLength, mPassed = 0;
};

Ref<Action> delay(double seconds);
Ref<Action> call(std::function<void()> function);
Ref<Action> sequence(std::vector<Ref<Action>> actions);
template <class... More> Ref<Action> sequence(const Ref<Action>& first, const More&... more) {
    return sequence(std::vector<Ref<Action>>{first, Ref<Action>(more)...});
}
/// All at once; ends with the last of them.
Ref<Action> together(std::vector<Ref<Action>> actions);
template <class... More> Ref<Action> together(const Ref<Action>& first, const More&... more) {
    return together(std::vector<Ref<Action>>{first, Ref<Action>(more)...});
}
Ref<Action> repeat(int times, const Ref<Action>& action);
Ref<Action> repeatForever(const Ref<Action>& action);

Ref<Tween> moveTo(double seconds, Point place);
Ref<Tween> moveBy(double seconds, Point way);
Ref<Action> jumpTo(Point place);
/// Along a cubic curve through its two control points, all absolute.
Ref<Tween> curveTo(double seconds, Point control1, Point control2, Point end);
/// Turning and shrinking into a point.
Ref<Tween> spiralInto(double seconds, Point centre);
Ref<Tween> scaleTo(double seconds, float x, float y);
inline Ref<Tween> scaleTo(double seconds, float scale) { return scaleTo(seconds, scale, scale); }
Ref<Tween> rotateBy(double seconds, float degrees);
Ref<Tween> fadeTo(double seconds, int opacity);
/// From nothing to full sight.
Ref<Tween> fadeIn(double seconds);
inline Ref<Tween> fadeOut(double seconds) { return fadeTo(seconds, 0); }
Ref<Tween> blink(double seconds, int times);
Ref<Action> show();
Ref<Action> hide();
/// Removes the node from its parent.
Ref<Action> removeNode();

/// Slow at both ends, the more the higher the rate.
Ref<Tween> easeInOut(const Ref<Tween>& tween, float rate);
/// Overshoots a little and comes back.
Ref<Tween> easeBackOut(const Ref<Tween>& tween);
