#include "engine/Updater.h"

#include "base/Digest.h"
#include "base/Fields.h"
#include "base/Require.h"
#include "engine/Engine.h"

#include <fcntl.h>
#include <zip.h>

namespace fs = std::filesystem;

namespace {
/// Lists the packages of a folder with their versions and files.
constexpr const char* RECORD = "installed.json";

constexpr size_t SIGNATURE = 64;   ///< its length
constexpr double LONGEST_WAIT = 3; ///< seconds for a version file

/// What a version file says; without a name when it is none, like the page that a provider sends in its
/// place.
struct Version {
    std::string name, signature;
    explicit Version(const std::string& file) {
        const size_t end = file.find('\n');
        if (end == file.npos || file.size() != end + 1 + SIGNATURE) return;
        name = file.substr(0, end);
        signature = file.substr(end + 1);
    }
};

/// What the signature is for: no package can stand in for another one or for another version.
std::string signedText(const std::string& package, const std::string& version, std::string_view zip) {
    return text(package, '\n', version, '\n', sha256(zip));
}

struct Installed {
    std::string version;
    std::vector<std::string> files;
    void fields(auto&& field) { field("version", version), field("files", files); }
};
using Packages = std::map<std::string, Installed>; ///< by name

/// Nothing when the record makes no sense: then everything is due again.
Packages installedIn(const fs::path& folder) {
    const auto record = parseJson(readFile(folder / RECORD).value_or(""));
    try {
        return record ? read<Packages>(*record) : Packages();
    } catch (const std::exception& error) {
        logLine("broken record of packages", folder.string(), error.what());
        return {};
    }
}

/// Makes a folder, also where a file has come to stand in its place.
void makeFolder(const fs::path& folder) {
    if (fs::is_directory(folder)) return;
    fs::remove(folder);
    fs::create_directories(folder);
}

/// Removes a file below a folder, and whatever else has come to stand in its place or in that of its folders.
void clear(const Files& folder, const std::string& name) try {
    const fs::path file = folder.writable(name);
    for (fs::path above = folder.writable(); const fs::path& part : file.lexically_relative(above)) {
        above /= part;
        if (!fs::is_directory(above)) return void(fs::remove(above));
    }
    fs::remove_all(file);
} catch (const std::exception& error) { logLine("not removed", name, error.what()); }

using Zip = std::unique_ptr<zip_t, decltype(&zip_discard)>;

/// Writes the files of a package below a folder and answers their names.
std::vector<std::string> unpack(std::string_view bytes, const Files& folder) {
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, nullptr);
    const Zip zip(zip_open_from_source(source, ZIP_RDONLY, nullptr), zip_discard);
    if (!zip) zip_source_free(source);
    require(bool(zip), "no zip file");

    std::vector<std::string> names;
    for (zip_uint64_t i = 0; i < zip_uint64_t(zip_get_num_entries(zip.get(), 0)); ++i) {
        zip_stat_t entry;
        require(zip_stat_index(zip.get(), i, 0, &entry) == 0, zip_strerror(zip.get()));
        const std::string name = entry.name;
        if (name.ends_with('/')) continue;
        const fs::path file = folder.writable(name); // throws when the name leads out
        std::string content(entry.size, '\0');
        const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> in(zip_fopen_index(zip.get(), i, 0),
                                                                    zip_fclose);
        require(in && zip_fread(in.get(), content.data(), entry.size) == zip_int64_t(entry.size),
                "broken entry ", name);
        fs::create_directories(file.parent_path());
        writeFile(file, content, true);
        names.push_back(name);
    }
    return names;
}

/// One of the two is in its place at every moment, whatever happens.
void exchange(const fs::path& a, const fs::path& b) {
    if (renameat2(AT_FDCWD, a.c_str(), AT_FDCWD, b.c_str(), RENAME_EXCHANGE) == 0) return;
    const fs::path between = a.string() + ".old"; // for the few file systems that cannot do it
    fs::rename(a, between);
    fs::rename(b, a);
    fs::rename(between, b);
}

/// Puts the files of a package in place of those of its last version.
void replaceFiles(const std::string& package, const std::string& version, std::string_view zip,
                  const fs::path& folder, const fs::path& aside) {
    fs::remove_all(aside);
    makeFolder(folder);
    fs::copy(folder, aside, fs::copy_options::recursive | fs::copy_options::create_hard_links);
    const Files inside(aside);
    Packages installed = installedIn(aside);
    for (const std::string& old : installed[package].files) clear(inside, old);
    clear(inside, RECORD);
    installed[package] = {version, unpack(zip, inside)};
    writeFile(aside / RECORD, toJson(installed), true);
    exchange(aside, folder);
}

/// Installs the package that has been loaded into a file, and removes that.
Updater::Result install(const std::string& package, const Version& version, const std::string& key,
                        const fs::path& loaded, const fs::path& folder) {
    const fs::path aside = folder.string() + ".new";
    auto result = Updater::Result::Failed;
    try {
        const std::string zip = readFile(loaded).value_or("");
        require(verifySignature(key, signedText(package, version.name, zip), version.signature),
                "wrong signature");
        replaceFiles(package, version.name, zip, folder, aside);
        result = Updater::Result::Done;
    } catch (const std::exception& error) { logLine("package not installed", package, error.what()); }
    std::error_code ignored;
    fs::remove_all(aside, ignored);
    fs::remove(loaded, ignored);
    return result;
}

/// The file for the package on its way. It is named for the version, and those of others are gone.
fs::path placeFor(const std::string& package, const Version& version, const fs::path& folder) {
    const fs::path parts = folder.string() + ".part", name = sha256(signedText(package, version.name, ""));
    std::error_code ignored;
    if (!fs::is_directory(parts, ignored)) fs::remove(parts, ignored);
    fs::create_directories(parts, ignored);
    std::vector<fs::path> others;
    for (const auto& part : fs::directory_iterator(parts, ignored))
        if (part.path().filename() != name) others.push_back(part);
    for (const fs::path& other : others) fs::remove_all(other, ignored);
    return parts / name;
}
}

Updater::Updater(std::string package, std::string versionFile, fs::path folder)
    : mPackage(std::move(package)), mVersionFile(std::move(versionFile)),
      mName(mPackage.substr(mPackage.rfind('/') + 1)), mFolder(std::move(folder)) {}

std::string Updater::installedVersion() const { return installedIn(mFolder)[mName].version; }

void Updater::check(std::function<void(bool)> done) const {
    const auto compare = [=, *this](const std::string& reply) {
        const Version offered(reply);
        done(!offered.name.empty() && offered.name != installedVersion());
    };
    engine().http.get(mVersionFile, compare, LONGEST_WAIT);
}

void Updater::update(std::function<void(double)> progress, std::function<void(Result)> done) const {
    engine().http.get(mVersionFile, [=, *this](const std::string& reply) {
        const Version offered(reply);
        if (offered.name.empty()) return done(Result::Failed);
        if (offered.name == installedVersion()) return done(Result::NoNewVersion);
        const auto install = [=, *this](const std::string& loaded) {
            if (loaded.empty()) return done(Result::Failed);
            progress(100);
            // What the callback knows belongs to this thread, so the other one only hands it through.
            const auto back = std::make_shared<std::function<void(Result)>>(done);
            const std::string& key = engine().device.settings.UpdateKey;
            engine().background([back, offered, key, loaded, name = mName, folder = mFolder] {
                return [back, result = ::install(name, offered, key, loaded, folder)] {
                    engine().files.forgetFound();
                    (*back)(result);
                };
            });
        };
        engine().http.download(mPackage, placeFor(mName, offered, mFolder), progress, install);
    });
}

void Updater::stop() const {
    for (const std::string& address : {mVersionFile, mPackage}) engine().http.stop(address);
}

void signPackage(const fs::path& zipFile, const std::string& version, const std::string& privateKey) {
    const auto zip = readFile(zipFile);
    require(bool(zip), "cannot read ", zipFile.string());
    const std::string signature = sign(privateKey, signedText(zipFile.filename(), version, *zip));
    writeFile(fs::path(zipFile).replace_extension("ver"), text(version, '\n', signature));
}
