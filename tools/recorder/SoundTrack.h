#pragma once
#include "art/Wave.h"

/// Listens to the engine for as long as it lives, and mixes all that the player heard. The time is that of
/// the engine's clock.
class SoundTrack {
public:
    SoundTrack();
    ~SoundTrack();

    /// Everything since the beginning. What is louder than 1 is cut off in the player's ears.
    Wave mix() const;

private:
    struct Part {
        int handle;
        std::string path;
        bool loop;
        double from, to; ///< seconds
    };
    double now() const;

    const double mStart;
    std::vector<Part> mParts;
};
