#pragma once
#include "art/Description.h"
#include "art/Wave.h"

/// A sound of the game: an effect that SoX makes, or music that is played from a score.
struct Sound {
    std::string file; ///< without ending: "music/Main_BGM"
    Line score;

    bool isMusic() const { return score.words.size() > 2; } ///< "NAME loop BEATS" instead of "NAME LOUDNESS"
    /// All that it depends on.
    std::string content() const;
    /// How much louder this is than it shall be, in dB.
    double excess(const Wave& heard) const;
    /// Writes it as MP3. Nothing of a loop is lost between its end and its beginning.
    void write(const std::filesystem::path& mp3) const;
};

/// The sounds that art/sounds/*.txt describe.
std::vector<Sound> readSounds(const std::filesystem::path& folder);
