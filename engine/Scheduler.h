#pragma once
#include "engine/Ref.h"
#include "engine/Time.h"

class Node;

class Scheduler;

/// Handle of a timer. Letting go of it changes nothing; only cancel() ends a free timer.
class Interval {
public:
    Interval() = default;
    void cancel();
    /// Begins a whole interval from now, also after cancel().
    void restart();
    bool active() const;

private:
    friend class Scheduler;
    struct Timer : Object {
        std::function<void(double seconds)> callback;
        Units length = 0; ///< 0 for per-frame updates
        int priority = 0;
        bool bound = false;
        Weak<Node> node;   ///< the node that a bound timer belongs to
        uint32_t life = 0; ///< of the node, in which the timer was started
        uint64_t born = 0;
        Units passed = 0, sinceRun = 0;
        std::vector<Ref<Timer>>* list = nullptr; ///< the list that the scheduler walks
        bool active = true, listed = true;
    };
    explicit Interval(const Ref<Timer>& timer) : mTimer(timer) {}
    Ref<Timer> mTimer;
};

/// Runs the per-frame updates and interval timers of the program, and the actions and animations of nodes.
/// Callbacks may start, stop and cancel anything, themselves included.
class Scheduler {
public:
    using Callback = std::function<void(double seconds)>;

    /// A free timer: no pause of a node and no change of scene stops it, only its handle or a director's
    /// pause. It runs at most once a step, keeps the remainder, and tells the time since its last run.
    Interval every(double seconds, Callback callback);

    /// Begins the next step. What is started from now on first advances in the one after it.
    void beginStep() { ++mStep; }
    /// Advances actions, animations, updates and interval timers, in this order.
    void advance();
    uint64_t steps() const { return mStep; }

private:
    friend class Node;
    friend class Interval;
    Interval start(std::vector<Ref<Interval::Timer>>& list, Node* node, Units length, Callback callback,
                   int priority = 0);
    void addActing(Node& node);
    void addAnimated(Node& node);
    void runTimers(std::vector<Ref<Interval::Timer>>& timers);

    uint64_t mStep = 0;
    std::vector<Ref<Interval::Timer>> mUpdates, mIntervals;
    std::vector<Weak<Node>> mActing, mAnimated;
};
