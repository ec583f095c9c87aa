#pragma once
#include "base/Std.h"

#include <filesystem>

/// Sound as numbers, 1 being full scale; the samples of both sides take turns.
struct Wave {
    static constexpr int RATE = 44100; ///< samples in a second

    int sides;
    std::vector<double> samples;

    /// Silence of this length.
    Wave(double seconds, int sides);
    /// Reads a sound file of this rate; one side is heard on both.
    Wave(const std::filesystem::path& file, int sides);
    /// Writes a WAV file; what is louder than full scale is cut off.
    void write(const std::filesystem::path& file) const;

    double seconds() const { return double(samples.size()) / sides / RATE; }
    /// How loud it seems, in LUFS (ITU-R BS.1770): its loudest stretch of so many seconds.
    double loudness(double seconds) const;
    /// The loudest sample, in dB below full scale.
    double peak() const;
};

/// A file beside another that goes when this does.
struct Scratch {
    std::filesystem::path path;
    Scratch(const std::filesystem::path& beside, const std::string& ending)
        : path(beside.string() + ending) {}
    ~Scratch() { std::filesystem::remove(path); }
    std::string quoted() const { return "'" + path.string() + "'"; }
};

/// Runs a command without a word from it; throws when it fails.
void run(const std::string& command);
