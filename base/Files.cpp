#include "base/Files.h"

#include "base/Log.h"

#include <fcntl.h>
#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

std::optional<std::string> readFile(const fs::path& path) {
    // Opened at its end, so that tellg() gives the size and the string is allocated once.
    std::ifstream in(path, std::ios::binary | std::ios::ate);
    if (!in || !fs::is_regular_file(path)) return {};
    std::string bytes(size_t(in.tellg()), '\0');
    in.seekg(0).read(bytes.data(), std::streamsize(bytes.size()));
    // A file that shrank since its size was taken gives nothing; an empty one gives an empty
    // string.
    if (!in) return {};
    return bytes;
}

namespace {
/// A file that is on the disk is lost all the same until its folder names it there.
void syncFolder(const fs::path& folder) {
    const int opened = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (opened >= 0) fsync(opened), close(opened);
}
}

void writeFile(const fs::path& path, std::string_view bytes, bool sync) {
    // Lies in the same folder, so that the rename stays within one file system and swaps the files
    // in one step.
    const fs::path aside = path.string() + ".new";
    const int file = open(aside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    bool isDone = file >= 0;
    // One write() may take only a part: if it takes 4 of 10 bytes, the next round offers the other
    // 6. An interrupted call is repeated with the same bytes.
    while (isDone && !bytes.empty()) {
        const ssize_t part = write(file, bytes.data(), bytes.size());
        if (part > 0) bytes.remove_prefix(size_t(part));
        isDone = part > 0 || errno == EINTR;
    }
    isDone = isDone && (!sync || fsync(file) == 0);
    // Kept now, since close() and unlink() may overwrite errno.
    int reason = errno;
    if (file >= 0 && close(file) != 0 && isDone) isDone = false, reason = errno;
    if (isDone) {
        fs::rename(aside, path);
        // A bare file name has an empty parent path; the dot turns that into the current folder.
        if (sync) syncFolder(path.parent_path() / ".");
        return;
    }
    unlink(aside.c_str()); // what is there of it only takes room
    throw std::system_error(reason, std::generic_category(), "cannot write " + path.string());
}

fs::path putAside(const fs::path& path) {
    fs::path aside;
    // Takes the first free number: with .broken1 there already, the file becomes .broken2.
    for (int i = 1; aside.empty() || fs::exists(aside); ++i) aside = text(path.string(), ".broken", i);
    std::error_code refused;
    fs::rename(path, aside, refused);
    logLine("broken file", path.string(),
            refused ? refused.message() : text("put aside as ", aside.string()));
    return refused ? fs::path() : aside;
}

namespace {
bool isBelow(const fs::path& path, const fs::path& folder) {
    // Compares whole path parts without asking the disk: /a/bc seen from /a/b is ../bc and so not
    // below it. The folder itself gives "." and counts as below.
    const fs::path name = path.lexically_relative(folder);
    return !name.empty() && *name.begin() != "..";
}
}

Files::Files(fs::path writable) : mWritable(std::move(writable)) {
    std::error_code refused;
    fs::create_directories(mWritable, refused);
    if (refused) logLine("no folder", mWritable.string(), refused.message());
}

void Files::addSearchPath(const fs::path& folder) {
    mPaths.push_back(folder);
    mAllPaths.push_back(folder);
    forgetFound();
}

void Files::leaveOut(const fs::path& folder) {
    // Starts from the full list, so each call replaces the one before, and an empty folder brings
    // everything back.
    mPaths = mAllPaths;
    if (!folder.empty()) std::erase_if(mPaths, [&](const fs::path& path) { return isBelow(path, folder); });
    forgetFound();
}

// The reference may point into mFound and dies when that is cleared; copy the text to keep it
// longer.
const std::string& Files::find(const std::string& name) {
    static const std::string missing;
    if (const auto known = mFound.find(name); known != mFound.end()) return known->second;
    for (const fs::path& folder : mPaths)
        if (std::error_code error;
            fs::is_regular_file(folder / name, error) && !mBroken.contains(folder / name))
            return mFound[name] = (folder / name).string();
    return missing;
}

std::string Files::behind(const fs::path& file) const {
    for (auto folder = mPaths.begin(); folder != mPaths.end(); ++folder) {
        // With /game and /game/mod as search paths, /game/mod/x is looked for as mod/x behind the
        // first and as x behind the second.
        if (!isBelow(file, *folder)) continue; // search paths may lie in each other
        for (auto later = folder + 1; later != mPaths.end(); ++later) {
            const fs::path other = *later / file.lexically_relative(*folder);
            if (std::error_code error; fs::is_regular_file(other, error) && !mBroken.contains(other))
                return other;
        }
    }
    return "";
}

bool Files::skip(const BrokenFile& broken) {
    if (behind(broken.path).empty() || !mBroken.insert(broken.path).second) return false;
    logLine("broken file, another one takes its place", broken.what());
    // Not forgetFound(), which would empty mBroken too and lead straight back to the broken file.
    mFound.clear();
    return true;
}

std::string Files::version(const std::string& name) {
    const std::string& path = find(name);
    std::error_code missing;
    // Fails for the empty path as well, so a name that was not found needs no check of its own.
    const auto written = fs::last_write_time(path, missing);
    return missing ? "" : text(path, ' ', fs::file_size(path), ' ', written.time_since_epoch().count());
}

std::optional<std::string> Files::read(const std::string& name) {
    const std::string& path = find(name);
    if (path.empty()) return {};
    return readFile(path);
}

fs::path Files::writable(const std::string& name) const {
    // Normalizing moves what leads outward to the front: a/../../b becomes ../b, so checking the
    // first part is enough. A name like a/.. becomes "." and is refused, which keeps
    // deleteFolder() from removing the whole writable folder.
    const fs::path inside = fs::path(name).lexically_normal();
    if (name.empty() || inside.is_absolute() || inside == "." || *inside.begin() == "..")
        throw std::invalid_argument("no name for a file: " + name);
    return mWritable / inside;
}

fs::path Files::createFolder(const std::string& name) {
    const fs::path folder = writable(name);
    std::error_code refused;
    fs::create_directories(folder, refused);
    if (refused) logOnce("no folder", folder.string(), refused.message());
    forgetFound();
    return folder;
}

void Files::deleteFolder(const std::string& name) {
    std::error_code refused;
    fs::remove_all(writable(name), refused);
    if (refused) logLine("not deleted", writable(name).string(), refused.message());
    forgetFound();
}
