#include "engine/Engine.h"

#include "base/Log.h"
#include "engine/Trace.h"

#include <malloc.h>

namespace {
constexpr double MOST_STEPS = 100; ///< of game time in one tick, whatever the time scale

Engine* current = nullptr;
const Clock systemClock;

/// Engine's members find it while they are made.
Engine* makeCurrent(Engine* engine) {
    if (current) throw std::logic_error("there is one engine at a time");
    return current = engine;
}

/// What the exception that is being caught says.
std::string whatIsThrown() {
    try {
        throw;
    } catch (const std::exception& error) { return error.what(); } catch (...) {
        return "something that is no exception was thrown";
    }
}
}

Engine& engine() { return *current; }

Engine::Engine(const Options& options)
    : files((makeCurrent(this), options.writable)), store(options.writable / "settings.json"),
      device(options.device), clock(options.clock ? *options.clock : systemClock),
      looks(uint64_t(clock.now() * 1000)), mWindow(options.window) {
#ifdef M_MMAP_THRESHOLD
    // Many threads read pictures that are soon gone. The memory of small ones is used again, since new memory
    // is slow to come; that of large ones goes back to the system at once.
    mallopt(M_MMAP_THRESHOLD, 4 << 20);
    mallopt(M_TRIM_THRESHOLD, 8 << 20);
#endif
}

Engine::~Engine() {
    {
        std::lock_guard lock(mMutex);
        mEnding = true;
    }
    mWorkCame.notify_one();
    if (mWorker.joinable()) mWorker.join();
    guard([&] {
        director.replace(make<Node>());
        director.changeScene();
    });
    director.mScene = director.mNext = director.mOld = nullptr;
    mOwned.clear();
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

void Engine::settle() {
    std::unique_lock lock(mMutex);
    mWorkDone.wait(lock, [this] { return !mWorking && mWork.empty(); });
}

void Engine::work() {
    for (;;) {
        std::unique_lock lock(mMutex);
        mWorking = false;
        mWorkDone.notify_all();
        mWorkCame.wait(lock, [this] { return mEnding || !mWork.empty(); });
        if (mEnding) return;
        auto work = std::move(mWork.front());
        mWork.pop_front();
        mWorking = true;
        lock.unlock();
        try {
            auto answer = work();
            work = nullptr; // what the two share is the game's alone from now on
            later(std::move(answer));
        } catch (...) {
            later([this, text = whatIsThrown(), trace = traceOfThrow()] { fail(text, trace); });
        }
    }
}

void Engine::tick() {
    http.transfer();
    guard([&] { step(); });
}

void Engine::step() {
    scheduler.beginStep();
    std::vector<std::function<void()>> due;
    {
        std::lock_guard lock(mMutex);
        due.swap(mLater);
    }
    for (const auto& function : due) function();
    http.answer();

    if (!director.paused()) mDue = std::clamp(mDue + director.timeScale(), 0., MOST_STEPS);
    for (; mDue >= 1; --mDue) {
        if (director.paused()) continue; // in the middle of it: the rest is dropped
        scheduler.advance();
        if (mDue >= 2) scheduler.beginStep();
    }
    audio.update();
    director.changeScene();
    Object::destroyReleased();
}

void Engine::keyReleased(int code) { director.scene().keyReleased(code); }

void Engine::draw(Renderer& renderer) {
    if (!mHalted) return guard([&] { director.draw(renderer); });
    try {
        director.draw(renderer); // the last picture stays
    } catch (...) {}
}

void Engine::guard(const std::function<void()>& function) {
    if (mHalted) return;
    try {
        function();
    } catch (...) { fail(whatIsThrown(), traceOfThrow()); }
}

void Engine::onError(std::function<void(const std::string&, const std::string&)> handler) {
    mOnError = std::move(handler);
}

void Engine::fail(const std::string& error, const std::string& trace) {
    mHalted = true;
    mError = error;
    director.pause();
    const std::string line(40, '-');
    writeLog(text(line, "\nERROR: ", error, '\n', trace, line));
    try {
        device.reportError(error, trace);
        if (mOnError) mOnError(error, trace);
    } catch (...) { logLine("error in the error handler", whatIsThrown()); }
}
