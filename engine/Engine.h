#pragma once
#include "base/Clock.h"
#include "base/Files.h"
#include "base/Random.h"
#include "base/Store.h"
#include "engine/Armature.h"
#include "engine/Audio.h"
#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Events.h"
#include "engine/Fonts.h"
#include "engine/Frames.h"
#include "engine/Http.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <typeindex>

/// All that lives as long as the program. There is one at a time; engine() is it.
/// Window, sound and drawing are options: without them every rule, event and touch works the same.
class Engine {
public:
    struct Options {
        std::filesystem::path writable;    ///< folder for settings and downloads
        Size window{640, 960};             ///< design points, see Window::points()
        const Clock* clock = nullptr;      ///< the system's when not given
        std::filesystem::path device = {}; ///< file of the device's settings
    };
    explicit Engine(const Options& options);
    ~Engine();

    Files files;
    Store store;
    Device device;
    const Clock& clock;
    Random looks;                ///< for what is only seen; rules have generators of their own
    std::string language = "CN"; ///< of the captions in layouts
    Frames frames;
    Fonts fonts;
    Armatures armatures;
    Audio audio;
    Http http;
    Events events;
    Touches touches;
    Scheduler scheduler;
    Director director;

    /// Size of the window in design points; asked once, at start. The design area, 640 x 960, lies in its
    /// centre.
    Size window() const { return mWindow; }

    /// One sixtieth of a second: input, completions, game time, change of scene.
    void tick();
    void draw(Renderer& renderer);

    /// Who is typed into now, or null. The window shows a keyboard while there is someone.
    const struct TextInput* textInput() const { return mTextInput; }
    void setTextInput(const TextInput* input) { mTextInput = input; }
    /// Tells every node on stage that listens to keys; 96 is the grave accent.
    void keyReleased(int code);

    /// Runs the function in the next tick. May be called from any thread.
    void later(std::function<void()> function);

    /// Runs work in another thread, one after another, and what it answers in a later tick. The work must not
    /// touch the game.
    void background(std::function<std::function<void()>()> work);
    /// Waits until all that work is done, so that its answers come in the next tick, whatever the machine.
    void settle();

    /// Runs the function now, inside the error boundary, and not at all once the program has halted. Whatever
    /// calls the game from outside a tick, like touches and keys, does it so.
    void guard(const std::function<void()>& function);

    /// Hears of an error that a callback has thrown, after it has been printed and reported. Then the program
    /// stands still: nothing calls back any more, only the picture stays and requests already given out are
    /// sent.
    void onError(std::function<void(const std::string& error, const std::string& trace)> handler);
    bool halted() const { return mHalted; }
    const std::string& error() const { return mError; } ///< what has halted it

    /// What a part of the game remembers from scene to scene: one object of each type, made when it is first
    /// asked for, and gone with the engine.
    template <class T> T& own() {
        std::shared_ptr<void>& object = mOwned[typeid(T)];
        if (!object) object = std::make_shared<T>();
        return *static_cast<T*>(object.get());
    }

private:
    void step();
    void fail(const std::string& error, const std::string& trace);
    void work();

    std::map<std::type_index, std::shared_ptr<void>> mOwned;
    Size mWindow;
    const TextInput* mTextInput = nullptr;
    double mDue = 0; ///< steps of game time still to come
    std::mutex mMutex;
    std::vector<std::function<void()>> mLater;
    std::deque<std::function<std::function<void()>()>> mWork;
    std::condition_variable mWorkCame, mWorkDone;
    bool mWorking = false, mEnding = false;
    std::thread mWorker;
    std::function<void(const std::string&, const std::string&)> mOnError;
    bool mHalted = false;
    std::string mError;
};

Engine& engine();
