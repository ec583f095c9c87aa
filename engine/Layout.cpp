/*
 * Finds members, ties callbacks to buttons and keyframes, and plays timelines. Both bind methods
 * go down through the nested layouts but pass the same root along, so a callback gets the layout
 * that the binding began with. playAnimation resets the place in the timeline, and animate moves
 * it on by one STEP a call, shows that state and calls what has come due.
 */
#include "engine/Layout.h"

#include "base/Log.h"
#include "engine/Engine.h"

Node* Layout::find(const std::string& name) const {
    const auto found = mMembers.find(name);
    return found == mMembers.end() ? nullptr : found->second.get();
}

void Layout::missing(const std::string& name) const {
    throw BrokenFile(mFile, text(mFile, find(name) ? ": wrong kind of member " : ": no member ", name));
}

// --- Callbacks ---

void Layout::bindButtons(Layout& root, const Callbacks& callbacks) {
    for (const Ref<Layout>& nested : mNested) nested->bindButtons(root, callbacks);
    for (const Control& control : mControls) {
        const auto found = callbacks.find(control.callback);
        if (found != callbacks.end()) {
            // The button belongs to the layout, so a Ref here would keep both alive for ever.
            // `held` keeps the layout while the callback runs, even if that removes it.
            control.button->onEvent(control.events, [layout = Weak<Layout>(&root), callback = found->second](
                                                        Button& button, ControlEvent event) {
                if (const Ref<Layout> held = layout.get()) callback.call(*held, &button, event);
            });
        } else if (!callbacks.empty()) {
            logOnce("no callback", control.callback, mFile);
        }
    }
}

void Layout::bindKeyframes(Layout& root, const Callbacks& callbacks) {
    // Nested layouts are loaded without callbacks, and nothing is logged for them; the outer
    // layout binds their keyframes later.
    if (callbacks.empty()) return;
    for (const Ref<Layout>& nested : mNested) nested->bindKeyframes(root, callbacks);
    for (Timeline& timeline : mTimelines)
        for (Timeline::Call& call : timeline.calls) {
            if (!call.name.starts_with("1:")) continue;
            const std::string name = call.name.substr(2);
            const auto found = callbacks.find(name);
            if (found == callbacks.end()) {
                logLine(text("error!keyframeCallback:", name, " not exist"));
                continue;
            }
            call.function = [layout = Weak<Layout>(&root), callback = found->second] {
                if (const Ref<Layout> held = layout.get()) callback.call(*held, nullptr, TOUCH_DOWN);
            };
        }
}

// --- Timelines ---

bool Layout::hasAnimation(const std::string& timeline) const {
    return std::ranges::any_of(mTimelines, [&](const Timeline& one) { return one.name == timeline; });
}

void Layout::playAnimation(const std::string& timeline) {
    const auto found = std::ranges::find(mTimelines, timeline, &Timeline::name);
    if (found == mTimelines.end()) return logOnce("no timeline", timeline, mFile);
    mRunning = &*found;
    mPassed = 0;
    mNextCall = 0;
    mStarted = engine().scheduler.steps();
    ++mPlays;
    mRunning->show(0);
}

void Layout::animate() {
    if (!mRunning || mStarted == engine().scheduler.steps()) return;
    const Timeline& timeline = *mRunning;
    mPassed += STEP;
    timeline.show(std::min(mPassed, timeline.length));

    const int plays = mPlays;
    while (mNextCall < timeline.calls.size() && timeline.calls[mNextCall].time <= mPassed) {
        // mNextCall has moved on before the call, so a call is not repeated after an early return,
        // and a restart from the callback keeps its zero.
        if (const auto& function = timeline.calls[mNextCall++].function) function();
        // The rest waits for its time when the callback has taken the layout away.
        if (plays != mPlays || !onStage() || paused()) return;
    }
    if (mPassed < timeline.length) return;
    if (timeline.loops) {
        // A loop of 100 that has come to 103 goes on at 3, so it keeps time.
        mPassed -= timeline.length;
        mNextCall = 0;
    } else {
        mRunning = nullptr;
    }
}
