#include "base/Files.h"

#include "base/Text.h"

#include <fstream>

namespace fs = std::filesystem;

std::optional<std::string> readFile(const fs::path& path) {
    std::ifstream in(path, std::ios::binary | std::ios::ate);
    if (!in || !fs::is_regular_file(path)) return {};
    std::string bytes(size_t(in.tellg()), '\0');
    in.seekg(0).read(bytes.data(), std::streamsize(bytes.size()));
    if (!in) return {};
    return bytes;
}

void writeFile(const fs::path& path, std::string_view bytes) {
    const fs::path aside = path.string() + ".new";
    std::ofstream out(aside, std::ios::binary);
    out.write(bytes.data(), std::streamsize(bytes.size()));
    out.close();
    if (!out) throw std::runtime_error("cannot write " + path.string());
    fs::rename(aside, path);
}

Files::Files(fs::path writable) : mWritable(std::move(writable)) { fs::create_directories(mWritable); }

void Files::addSearchPath(const fs::path& folder) {
    mPaths.push_back(folder);
    forgetFound();
}

const std::string& Files::find(const std::string& name) {
    static const std::string missing;
    if (const auto known = mFound.find(name); known != mFound.end()) return known->second;
    for (const fs::path& folder : mPaths)
        if (std::error_code error; fs::is_regular_file(folder / name, error))
            return mFound[name] = (folder / name).string();
    return missing;
}

std::string Files::version(const std::string& name) {
    const std::string& path = find(name);
    std::error_code missing;
    const auto written = fs::last_write_time(path, missing);
    return missing ? "" : text(path, ' ', fs::file_size(path), ' ', written.time_since_epoch().count());
}

std::optional<std::string> Files::read(const std::string& name) {
    const std::string& path = find(name);
    if (path.empty()) return {};
    return readFile(path);
}

fs::path Files::writable(const std::string& name) const {
    const fs::path inside = fs::path(name).lexically_normal();
    if (name.empty() || inside.is_absolute() || inside == "." || *inside.begin() == "..")
        throw std::invalid_argument("no name for a file: " + name);
    return mWritable / inside;
}

fs::path Files::createFolder(const std::string& name) {
    const fs::path folder = writable(name);
    fs::create_directories(folder);
    forgetFound();
    return folder;
}

void Files::deleteFolder(const std::string& name) {
    fs::remove_all(writable(name));
    forgetFound();
}
