#pragma once
#include "base/Std.h"

#include <filesystem>

/// Keeps a package of data up to date. A package is a zip file on any file server. Its version file names the
/// version and holds the signature of both. Packages may share a folder as long as they share no file. Which
/// versions are installed stands in the folder itself: without the folder, everything is due again.
class Updater {
public:
    enum class Result { Done, NoNewVersion, Failed };

    Updater(std::string package, std::string versionFile, std::filesystem::path folder);

    /// Asks whether the server names another version than the one installed. One that is slow, or answers
    /// something else, has nothing new.
    void check(std::function<void(bool isNew)> done) const;

    /// Fetches the package, verifies it and puts its files in place of those of its last version, all at once
    /// or not at all. Tells the percentage that has arrived, and then, once, the result.
    void update(std::function<void(double percent)> progress, std::function<void(Result)> done) const;
    /// Gives up an update whose package is not complete yet; it tells nothing more. The next one goes on from
    /// there.
    void stop() const;

private:
    std::string installedVersion() const;

    std::string mPackage, mVersionFile, mName;
    std::filesystem::path mFolder;
};

/// Signs a package: writes the version file beside it, with the ending "ver". The key is PEM text.
void signPackage(const std::filesystem::path& zipFile, const std::string& version,
                 const std::string& privateKey);
