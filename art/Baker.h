#pragma once
#include "base/Std.h"

#include <filesystem>
#include <set>

/// Makes files from what they depend on, in all cores, and only those for which that has changed.
class Baker {
public:
    /// Keeps in this file what the finished ones were made from.
    explicit Baker(std::filesystem::path memory);

    /// Makes a file, or several that belong together, named by the first one. `content` is all that it
    /// depends on.
    void add(const std::filesystem::path& file, const std::string& content, std::function<void()> make);

    /// Makes what is missing or out of date. Throws the first error, after the rest is done.
    void run();

    /// Deletes what it once made and has not been asked for this time, so that nobody goes on using it.
    void removeOthers();

private:
    struct Job {
        std::string file, digest;
        std::function<void()> make;
    };
    std::filesystem::path mMemory;
    std::map<std::string, std::string> mDone; ///< digests by file
    std::set<std::string> mAsked;
    std::vector<Job> mJobs;
};
