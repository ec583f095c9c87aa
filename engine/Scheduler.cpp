/*
 * Moves timers and the nodes' own work on by one fixed STEP per call of advance(). Timers are held
 * by strong references, nodes by weak ones, so being listed here keeps no node alive. Cancelling
 * only clears a flag; the entry leaves after its list has been walked, so callbacks can cancel and
 * start timers in the middle of a walk.
 */
#include "engine/Scheduler.h"

#include "engine/Engine.h"

void Interval::cancel() {
    if (mTimer) mTimer->active = false;
}

bool Interval::active() const { return mTimer && mTimer->active; }

void Interval::restart() {
    if (!mTimer) return;
    mTimer->active = true;
    mTimer->passed = mTimer->sinceRun = 0;
    mTimer->born = engine().scheduler.steps();
    // Takes over the node's present life, or runTimers would end the timer again at once.
    if (const Node* node = mTimer->node.get()) mTimer->life = node->mLife;
    // A cancelled timer may still be in its list, waiting to be swept out. Adding it again would
    // advance it twice a step.
    if (!std::exchange(mTimer->listed, true)) mTimer->list->push_back(mTimer);
}

Interval Scheduler::every(double seconds, Callback callback) {
    return start(mIntervals, nullptr, toUnits(seconds), std::move(callback));
}

Interval Scheduler::start(std::vector<Ref<Interval::Timer>>& list, Node* node, Units length,
                          Callback callback, int priority) {
    const auto timer = make<Interval::Timer>();
    timer->callback = std::move(callback);
    timer->length = length;
    timer->priority = priority;
    timer->born = mStep;
    timer->list = &list;
    if (node) {
        timer->bound = true;
        timer->node = node;
        timer->life = node->mLife;
    }
    list.push_back(timer);
    return Interval(timer);
}

void Scheduler::addActing(Node& node) { mActing.emplace_back(&node); }
void Scheduler::addAnimated(Node& node) { mAnimated.emplace_back(&node); }

void Scheduler::advance() {
    // Goes by index because an action may add nodes, which can move the list's memory.
    for (size_t i = 0; i < mActing.size(); ++i)
        if (const Ref<Node> node = mActing[i].get()) node->advanceActions(mStep);
    std::erase_if(mActing, [](const Weak<Node>& acting) {
        Node* node = acting.get();
        return !node || (node->mExtras->actions.empty() && (node->mActing = false, true));
    });

    for (size_t i = 0; i < mAnimated.size(); ++i)
        if (const Ref<Node> node = mAnimated[i].get(); node && node->advances()) node->animate();
    std::erase_if(mAnimated, [](const Weak<Node>& animated) {
        Node* node = animated.get();
        return !node || (!node->mOnStage && (node->mAnimating = false, true));
    });

    const auto isFirst = [](const auto& a, const auto& b) { return a->priority < b->priority; };
    // Stable, so that updates of equal priority keep their order in the list.
    if (!std::is_sorted(mUpdates.begin(), mUpdates.end(), isFirst)) // sorting takes memory
        std::stable_sort(mUpdates.begin(), mUpdates.end(), isFirst);
    runTimers(mUpdates);
    runTimers(mIntervals);
}

void Scheduler::runTimers(std::vector<Ref<Interval::Timer>>& timers) {
    for (size_t i = 0; i < timers.size(); ++i) {
        const Ref<Interval::Timer> timer = timers[i];
        if (!timer->active || timer->born == mStep) continue;
        if (timer->bound) {
            const Node* node = timer->node.get();
            // Another life ends the timer, while a node that just doesn't advance leaves its
            // passed time as it is.
            if (!node || node->mLife != timer->life) timer->active = false;
            if (!timer->active || !node->advances()) continue;
        }
        timer->passed += STEP;
        timer->sinceRun += STEP;
        if (timer->passed < timer->length) continue;
        // With a length of 2.5 steps it runs on steps 3, 5 and 8, and is told 3, 2 and 3 steps.
        timer->passed = timer->length ? timer->passed % timer->length : 0;
        timer->callback(toSeconds(std::exchange(timer->sinceRun, 0)));
    }
    std::erase_if(timers, [](const Ref<Interval::Timer>& timer) {
        timer->listed = timer->active;
        return !timer->active;
    });
}
