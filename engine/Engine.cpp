#include "engine/Engine.h"

#include "base/Log.h"

namespace {
Engine* current = nullptr;
const Clock systemClock;

/// Engine's members find it while they are made.
Engine* makeCurrent(Engine* engine) {
    if (current) throw std::logic_error("there is one engine at a time");
    return current = engine;
}
}

Engine& engine() { return *current; }

Engine::Engine(const Options& options)
    : files((makeCurrent(this), options.writable)), store((options.writable / "settings").string()),
      clock(options.clock ? *options.clock : systemClock), mWindow(options.window) {}

Engine::~Engine() {
    {
        std::lock_guard lock(mMutex);
        mEnding = true;
    }
    mWorkCame.notify_one();
    if (mWorker.joinable()) mWorker.join();
    director.replace(make<Node>());
    director.changeScene();
    Object::destroyReleased();
    current = nullptr;
}

void Engine::later(std::function<void()> function) {
    std::lock_guard lock(mMutex);
    mLater.push_back(std::move(function));
}

void Engine::background(std::function<std::function<void()>()> work) {
    if (!mWorker.joinable()) mWorker = std::thread([this] { this->work(); });
    {
        std::lock_guard lock(mMutex);
        mWork.push_back(std::move(work));
    }
    mWorkCame.notify_one();
}

void Engine::work() {
    for (;;) {
        std::unique_lock lock(mMutex);
        mWorkCame.wait(lock, [this] { return mEnding || !mWork.empty(); });
        if (mEnding) return;
        const auto work = std::move(mWork.front());
        mWork.pop_front();
        lock.unlock();
        later(work());
    }
}

void Engine::tick() {
    if (mHalted) return;
    try {
        scheduler.beginStep();
        std::vector<std::function<void()>> due;
        {
            std::lock_guard lock(mMutex);
            due.swap(mLater);
        }
        for (const auto& function : due) function();

        if (!director.paused()) mDue += director.timeScale();
        for (; mDue >= 1 && !director.paused(); --mDue) {
            scheduler.advance();
            if (mDue >= 2) scheduler.beginStep();
        }
        director.changeScene();
        Object::destroyReleased();
    } catch (const std::exception& error) { fail(error.what(), ""); }
}

void Engine::keyReleased(int code) { director.scene().keyReleased(code); }

void Engine::draw(Renderer& renderer) { director.draw(renderer); }

void Engine::onError(std::function<void(const std::string&, const std::string&)> handler) {
    mOnError = std::move(handler);
}

void Engine::fail(const std::string& error, const std::string& trace) {
    mHalted = true;
    logLine("error", error, trace);
    try {
        if (mOnError) mOnError(error, trace);
    } catch (const std::exception& second) { logLine("error in the error handler", second.what()); }
}
