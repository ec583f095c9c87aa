#pragma once
#include "engine/Ref.h"
#include "engine/Time.h"
#include "tables/StatusKind.h"

/// A timed change to someone in a battle: a slow, a stun, a burn ...
struct Status {
    StatusKind kind;
    double value = 0;    ///< shares are parts of 1, negative for less
    double duration = 0; ///< seconds
    /// Of whoever gives it, by which the same status is known when it comes again.
    std::string tag = {};
    std::string effect = {}; ///< shown while it lasts; the figure of those that change the body
    double interval = 0;     ///< seconds after which it acts again, or 0
    std::string intervalEffect = {};
    /// Animations of the body: before it begins, while it lasts, and after it.
    std::string startAnimation = {}, animation = {}, endAnimation = {};
    bool endsEffect = true; ///< the effect goes with the status; otherwise it plays to its own end
    bool stacks = false;    ///< on towers: the same again adds to it, up to three times
};

/// A status that someone is under.
struct HeldStatus : Object {
    explicit HeldStatus(const Status& given) : status(given), left(toUnits(given.duration)) {}
    Status status;
    Units left;
    bool ended = false;
};

/// All statuses of one monster, tower or legion unit, in the order in which they came. What each kind does,
/// and what the same again means, is up to whose they are.
///
/// Statuses may come and end at any time, also while they are walked.
template <class Held> class StatusList {
public:
    bool empty() const {
        return !find([](const Held&) { return true; });
    }
    bool has(StatusKind kind) const { return mKinds.has(kind); }
    bool hasAny(StatusSet kinds) const { return mKinds.meets(kinds); }

    void add(const Ref<Held>& held) {
        mAll.push_back(held);
        mKinds.add(held->status.kind);
    }
    /// False if it has ended before.
    bool end(Held& held) {
        if (std::exchange(held.ended, true)) return false;
        mKinds = {};
        each([this](const Held& other) { mKinds.add(other.status.kind); });
        return true;
    }
    void clear() {
        mAll.clear();
        mKinds = {};
    }
    /// Drops those that have ended. Not while they are walked.
    void sweep() {
        std::erase_if(mAll, [](const Ref<Held>& held) { return held->ended; });
    }

    template <class Action> void each(Action action) const {
        for (size_t i = 0; i < mAll.size(); ++i)
            if (!mAll[i]->ended) action(*mAll[i]);
    }
    /// The first that passes the test, or null.
    template <class Test> Held* find(Test test) const {
        for (const Ref<Held>& held : mAll)
            if (!held->ended && test(*held)) return held.get();
        return nullptr;
    }

private:
    std::vector<Ref<Held>> mAll; ///< ended ones until they are swept
    StatusSet mKinds;            ///< of those that hold
};
