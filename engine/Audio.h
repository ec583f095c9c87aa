#pragma once
#include "base/Std.h"

/// Sound. Files are MP3, found along the search paths; a missing one is logged.
class Audio {
public:
    /// Starts the music anew, in place of what plays.
    void playMusic(const std::string& file, bool loop = true);
    void stopMusic();

    /// The answer is a handle for stopEffect, 0 when nothing plays.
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
};
