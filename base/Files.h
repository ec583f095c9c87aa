#pragma once
#include "base/Std.h"

#include <filesystem>

/// The whole file as bytes; nothing when it cannot be read.
std::optional<std::string> readFile(const std::filesystem::path& path);

/// Writes the file aside and then puts it in its place, so that a crash leaves the old or the new one.
/// Throws when the disk refuses.
void writeFile(const std::filesystem::path& path, std::string_view bytes);

/// Finds files by name along ordered search paths, and keeps a folder that may be written to.
/// The first folder that holds the name wins. What was found is remembered, what was missing never is.
class Files {
public:
    /// Everything that is written lies below this folder; it is made when missing.
    explicit Files(std::filesystem::path writable);

    /// Searched after all earlier ones.
    void addSearchPath(const std::filesystem::path& folder);
    const std::vector<std::filesystem::path>& searchPaths() const { return mPaths; }

    /// Full path of the first hit, "" when no folder holds the name.
    const std::string& find(const std::string& name);
    bool exists(const std::string& name) { return !find(name).empty(); }
    std::optional<std::string> read(const std::string& name);
    /// Another text whenever another file, or a newer one, has this name; "" when none has.
    std::string version(const std::string& name);

    /// Looks everything up anew; needed after files have come or gone.
    void forgetFound() { mFound.clear(); }

    const std::filesystem::path& writable() const { return mWritable; }

    /// Path of a file or folder below the writable one. Throws when the name leads out of it.
    std::filesystem::path writable(const std::string& name) const;
    std::filesystem::path createFolder(const std::string& name);
    void deleteFolder(const std::string& name);

private:
    std::filesystem::path mWritable;
    std::vector<std::filesystem::path> mPaths;
    std::unordered_map<std::string, std::string> mFound;
};
