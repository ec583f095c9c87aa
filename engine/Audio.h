#pragma once
#include "base/Std.h"

struct _Mix_Music;

/// Sound. Files are MP3, found along the search paths; a missing one is logged.
class Audio {
public:
    Audio();
    ~Audio();
    /// Opens the sound device. Before that, or without one, everything works the same, only silently.
    void open();

    /// Starts the music anew, in place of what plays.
    void playMusic(const std::string& file, bool loop = true);
    void stopMusic();
    /// Holds the music while nobody looks at the game.
    void pauseMusic(bool paused);

    /// The answer is a handle for stopEffect, 0 when nothing plays. A loop sounds but once, however many ask
    /// for it, until the last of them has stopped it.
    int playEffect(const std::string& file, bool loop = false);
    void stopEffect(int handle);
    /// Holds the effects that sound now; later ones play.
    void pauseEffects();
    void resumeEffects();
    void stopEffects();
    /// Forgets a file once nothing plays it any more.
    void unload(const std::string& file);

    /// 0 or 1, at once and for all later sounds.
    void setMusicVolume(float volume);
    void setEffectVolume(float volume);

    /// Hears of every sound that begins, with or without a device, and of those that are stopped: these come
    /// without a file. Music has the handle 0.
    using Listener = std::function<void(int handle, const std::string& file, bool loop)>;
    void onSound(Listener listener) { mListener = std::move(listener); }

    /// Starts the effects that were asked for and forgets those that are over. The engine calls it at the end
    /// of every step.
    void update();

private:
    struct Sound;
    struct Effect;
    void start(Effect& effect);

    bool mOpen = false, mPaused = false;
    _Mix_Music* mMusic = nullptr;
    int mLastHandle = 0;
    int mVolume = 128; ///< of effects to come; 128 is full
    uint64_t mSteps = 0;
    std::map<std::string, Sound> mSounds;
    std::vector<Effect> mEffects;
    Listener mListener = [](int, const std::string&, bool) {};
};
