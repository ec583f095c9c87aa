#pragma once
#include "base/Std.h"

#include <filesystem>

/// The whole file as bytes; nothing when it cannot be read.
std::optional<std::string> readFile(const std::filesystem::path& path);

/// Writes the file aside and then puts it in its place, so that a crash leaves the old or the new one.
/// Throws std::system_error when the disk refuses. With `sync`, not even a power cut loses it afterwards.
void writeFile(const std::filesystem::path& path, std::string_view bytes, bool sync = false);

/// Gives a file that cannot be read another name beside it, so that nothing is lost and a new one can take
/// its place. Answers the name, or an empty one when the disk refuses.
std::filesystem::path putAside(const std::filesystem::path& path);

/// Thrown by whoever reads a file that makes no sense.
struct BrokenFile : std::runtime_error {
    BrokenFile(std::filesystem::path file, const std::string& message)
        : std::runtime_error(message), path(std::move(file)) {}
    std::filesystem::path path;
};

/// Finds files by name along ordered search paths, and keeps a folder that may be written to.
/// The first folder that holds the name wins. What was found is remembered, what was missing never is.
/// A disk that refuses to be written to is logged and stops nobody who only reads.
class Files {
public:
    /// Everything that is written lies below this folder; it is made when missing.
    explicit Files(std::filesystem::path writable);

    /// Searched after all earlier ones.
    void addSearchPath(const std::filesystem::path& folder);
    const std::vector<std::filesystem::path>& searchPaths() const { return mPaths; }
    /// Searches nothing in this folder, and everything else again.
    void leaveOut(const std::filesystem::path& folder);

    /// Full path of the first hit, "" when no folder holds the name.
    const std::string& find(const std::string& name);
    bool exists(const std::string& name) { return !find(name).empty(); }
    std::optional<std::string> read(const std::string& name);
    /// The file that would be found without this one; "" when there is none.
    std::string behind(const std::filesystem::path& file) const;
    /// Another text whenever another file, or a newer one, has this name; "" when none has.
    std::string version(const std::string& name);

    /// Runs a function that reads files by name. When one of them throws BrokenFile and a later search path
    /// holds the same name, that one takes its place and the function runs again: a slip in an update keeps
    /// nobody out.
    template <class F> auto withSound(F read) {
        for (;;) try {
                return read();
            } catch (const BrokenFile& broken) {
                if (!skip(broken)) throw;
            }
    }

    /// Looks everything up anew; needed after files have come or gone.
    void forgetFound() { mFound.clear(), mBroken.clear(); }

    const std::filesystem::path& writable() const { return mWritable; }

    /// Path of a file or folder below the writable one. Throws when the name leads out of it.
    std::filesystem::path writable(const std::string& name) const;
    std::filesystem::path createFolder(const std::string& name);
    void deleteFolder(const std::string& name);

private:
    bool skip(const BrokenFile& broken);

    std::filesystem::path mWritable;
    std::vector<std::filesystem::path> mPaths, mAllPaths; ///< without what is left out, and with it
    std::unordered_map<std::string, std::string> mFound;
    std::set<std::filesystem::path> mBroken; ///< passed over
};
