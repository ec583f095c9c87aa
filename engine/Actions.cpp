#include "engine/Actions.h"

#include "engine/Node.h"

bool Tween::advance(Run& run) {
    const Units used = std::min(run.time, mLength - mPassed);
    mPassed += used;
    run.time -= used;
    show(run.node, mPassed == mLength ? 1.f : float(mPassed) / float(mLength));
    return mPassed == mLength;
}

namespace {
float mix(float from, float to, float share) { return from + (to - from) * share; }
Point mix(Point from, Point to, float share) { return from + (to - from) * share; }

/// A tween whose look is a function, made from the node's state when it starts.
class StateTween : public Tween {
public:
    using Show = std::function<void(Node&, float)>;
    StateTween(double seconds, std::function<Show(const Node&)> begin)
        : Tween(toUnits(seconds)), mBegin(std::move(begin)) {}
    void start(Node& node) override {
        Tween::start(node);
        mShow = mBegin(node);
    }
    void show(Node& node, float share) override { mShow(node, share); }

private:
    std::function<Show(const Node&)> mBegin;
    Show mShow;
};

class Eased : public Tween {
public:
    Eased(const Ref<Tween>& inner, std::function<float(float)> curve)
        : Tween(inner->length()), mInner(inner), mCurve(std::move(curve)) {}
    void start(Node& node) override {
        Tween::start(node);
        mInner->start(node);
    }
    void show(Node& node, float share) override { mInner->show(node, mCurve(share)); }

private:
    Ref<Tween> mInner;
    std::function<float(float)> mCurve;
};

class Call : public Action {
public:
    explicit Call(std::function<void(Node&)> function) : mFunction(std::move(function)) {}
    bool advance(Run& run) override {
        mFunction(run.node);
        return true;
    }

private:
    std::function<void(Node&)> mFunction;
};

class Sequence : public Action {
public:
    explicit Sequence(std::vector<Ref<Action>> actions) : mActions(std::move(actions)) {}
    void start(Node& node) override {
        mAt = 0;
        if (!mActions.empty()) mActions[0]->start(node);
    }
    bool advance(Run& run) override {
        while (mAt < mActions.size()) {
            if (!mActions[mAt]->advance(run) || run.stopped()) return false;
            if (++mAt < mActions.size()) mActions[mAt]->start(run.node);
        }
        return true;
    }

private:
    std::vector<Ref<Action>> mActions;
    size_t mAt = 0;
};

class Together : public Action {
public:
    explicit Together(std::vector<Ref<Action>> actions)
        : mActions(std::move(actions)), mDone(mActions.size()) {}
    void start(Node& node) override {
        std::fill(mDone.begin(), mDone.end(), false);
        for (const Ref<Action>& action : mActions) action->start(node);
    }
    bool advance(Run& run) override {
        const Units time = run.time;
        Units left = time;
        bool all = true;
        for (size_t i = 0; i < mActions.size() && !run.stopped(); ++i) {
            if (mDone[i]) continue;
            run.time = time;
            mDone[i] = mActions[i]->advance(run);
            left = std::min(left, run.time);
            all = all && mDone[i];
        }
        run.time = left;
        return all;
    }

private:
    std::vector<Ref<Action>> mActions;
    std::vector<bool> mDone;
};

class Repeat : public Action {
public:
    Repeat(const Ref<Action>& action, int times) : mAction(action), mTimes(times) {}
    void start(Node& node) override {
        mLeft = mTimes;
        mAction->start(node);
    }
    bool advance(Run& run) override {
        while (mLeft != 0) {
            const Units before = run.time;
            if (!mAction->advance(run) || run.stopped()) return false;
            if (mLeft > 0 && --mLeft == 0) return true;
            mAction->start(run.node);
            if (run.time == 0 || run.time == before) return false; // an action of no length: once a step
        }
        return true;
    }

private:
    Ref<Action> mAction;
    int mTimes, mLeft = 0; ///< below 0: for ever
};
}

Ref<Action> delay(double seconds) {
    return make<StateTween>(seconds, [](const Node&) { return [](Node&, float) {}; });
}

Ref<Action> call(std::function<void()> function) {
    return make<Call>([function = std::move(function)](Node&) { function(); });
}

Ref<Action> sequence(std::vector<Ref<Action>> actions) { return make<Sequence>(std::move(actions)); }
Ref<Action> together(std::vector<Ref<Action>> actions) { return make<Together>(std::move(actions)); }
Ref<Action> repeat(int times, const Ref<Action>& action) { return make<Repeat>(action, std::max(times, 0)); }
Ref<Action> repeatForever(const Ref<Action>& action) { return make<Repeat>(action, -1); }

Ref<Tween> moveTo(double seconds, Point place) {
    return make<StateTween>(seconds, [=](const Node& node) {
        return [=, from = node.position()](Node& moving, float share) {
            moving.setPosition(mix(from, place, share));
        };
    });
}

Ref<Tween> moveBy(double seconds, Point way) {
    return make<StateTween>(seconds, [=](const Node&) {
        // Adds to wherever the node is, so that several ways add up.
        return [=, done = 0.f](Node& moving, float share) mutable {
            moving.setPosition(moving.position() + way * (share - std::exchange(done, share)));
        };
    });
}

Ref<Action> jumpTo(Point place) {
    return make<Call>([=](Node& node) { node.setPosition(place); });
}

Ref<Tween> curveTo(double seconds, Point control1, Point control2, Point end) {
    return make<StateTween>(seconds, [=](const Node& node) {
        return [=, from = node.position()](Node& moving, float t) {
            const float u = 1 - t;
            moving.setPosition(from * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t)
                               + end * (t * t * t));
        };
    });
}

Ref<Tween> spiralInto(double seconds, Point centre) {
    return make<StateTween>(seconds, [=](const Node& node) {
        const Point away = node.position() - centre;
        const float scaleX = node.scaleX(), scaleY = node.scaleY(), rotation = node.rotation();
        return [=](Node& moving, float share) {
            const float turns = 3 * share, angle = turns * float(2 * M_PI), left = 1 - share;
            const Transform turn{std::cos(angle), -std::sin(angle), std::sin(angle), std::cos(angle), 0, 0};
            moving.setPosition(centre + turn(away) * left);
            moving.setRotation(rotation + turns * 360);
            moving.setScale(scaleX * left, scaleY * left);
        };
    });
}

Ref<Tween> scaleTo(double seconds, float x, float y) {
    return make<StateTween>(seconds, [=](const Node& node) {
        return [=, fromX = node.scaleX(), fromY = node.scaleY()](Node& scaled, float share) {
            scaled.setScale(mix(fromX, x, share), mix(fromY, y, share));
        };
    });
}

Ref<Tween> rotateBy(double seconds, float degrees) {
    return make<StateTween>(seconds, [=](const Node& node) {
        return [=, from = node.rotation()](Node& turned, float share) {
            turned.setRotation(from + degrees * share);
        };
    });
}

Ref<Tween> fadeTo(double seconds, int opacity) {
    return make<StateTween>(seconds, [=](const Node& node) {
        return [=, from = float(node.opacity())](Node& faded, float share) {
            faded.setOpacity(int(std::lround(mix(from, float(opacity), share))));
        };
    });
}

Ref<Tween> fadeIn(double seconds) {
    return make<StateTween>(seconds, [](const Node&) {
        return [](Node& faded, float share) { faded.setOpacity(int(std::lround(255 * share))); };
    });
}

Ref<Tween> blink(double seconds, int times) {
    return make<StateTween>(seconds, [=](const Node& node) {
        return [=, visible = node.visible()](Node& blinking, float share) {
            const float phase = share * float(times);
            blinking.setVisible(share == 1 ? visible : phase - std::floor(phase) >= 0.5f);
        };
    });
}

Ref<Action> show() {
    return make<Call>([](Node& node) { node.setVisible(true); });
}
Ref<Action> hide() {
    return make<Call>([](Node& node) { node.setVisible(false); });
}
Ref<Action> removeNode() {
    return make<Call>([](Node& node) { node.remove(); });
}

Ref<Tween> easeInOut(const Ref<Tween>& tween, float rate) {
    return make<Eased>(tween, [=](float share) {
        share *= 2;
        return share < 1 ? std::pow(share, rate) / 2 : 1 - std::pow(2 - share, rate) / 2;
    });
}

Ref<Tween> easeBackOut(const Ref<Tween>& tween) {
    return make<Eased>(tween, [](float share) {
        const float overshoot = 1.70158f, left = share - 1;
        return left * left * ((overshoot + 1) * left + overshoot) + 1;
    });
}
