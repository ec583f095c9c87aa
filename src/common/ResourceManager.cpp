#include "src/common/ResourceManager.h"

#include "engine/Engine.h"
#include "engine/Updater.h"
#include "src/common/Config.h"
#include "tables/LevelTables.h"

namespace {
constexpr const char* PRESENT_WORLD = "WorldResourceID";
constexpr const char* WORLDS = "download"; ///< their folder

struct Updates {
    std::string base; ///< address of the update server
    std::optional<Updater> hotUpdate;

    int present = 1;         ///< the highest world on the device
    int downloading = 0;     ///< the world that is on its way, or 0
    Late<double> onProgress; ///< of whoever waits for it
    Late<bool> onEnd;
};
Updates& updates() { return engine().own<Updates>(); }

Updater package(const std::string& name, const std::string& folder) {
    const std::string address = text(updates().base, '/', name);
    return {address + ".zip", address + ".ver", engine().device.createDownloadDir(folder)};
}

bool needsWorlds() { return engine().device.rtGetScaleFactor() < 2; }

void fetch(int world) {
    logLine(text("DownloadDir:", engine().device.createDownloadDir(WORLDS)));
    updates().downloading = world;
    const auto end = [](Updater::Result result) {
        const int arrived = std::exchange(updates().downloading, 0);
        const bool ok = result != Updater::Result::Failed;
        const auto done = std::exchange(updates().onEnd, {});
        updates().onProgress = {};
        if (ok) {
            logLine("download succ");
            updates().present = arrived;
            engine().store.set(PRESENT_WORLD, updates().present);
            ResourceManager::tryDownload();
        }
        done(ok);
    };
    const auto progress = [](double percent) { updates().onProgress(percent); };
    package(text('w', world), WORLDS).update(progress, end);
}
}

void ResourceManager::checkUpdate(const std::string& baseUrl, const std::string& packName, Late<bool> done) {
    updates().hotUpdate.reset();
    updates().base = baseUrl;
    if (updates().base.empty()) return done(false);
    updates().present = int(engine().store.getInteger(PRESENT_WORLD, 1));
    logLine(text("mWorldResourceID:", updates().present));
    if (packName.empty()) return done(false);
    updates().hotUpdate = package(packName, "tmpdir");
    updates().hotUpdate->check(std::move(done));
}

void ResourceManager::update(Late<int> progress, Late<bool> done) {
    updates().hotUpdate->update(
        [progress = std::move(progress)](double percent) { progress(int(percent)); },
        [done = std::move(done)](Updater::Result result) { done(result != Updater::Result::Failed); });
}

void ResourceManager::stopUpdate() { updates().hotUpdate->stop(); }

bool ResourceManager::checkWorldResExist(int world) { return !needsWorlds() || world <= updates().present; }

void ResourceManager::downloadWorldRes(int world, Late<double> progress, Late<bool> done) {
    if (checkWorldResExist(world) || updates().base.empty())
        return engine().later([=] { done(checkWorldResExist(world)); });
    updates().onProgress = std::move(progress);
    updates().onEnd = std::move(done);
    if (!updates().downloading) fetch(world);
}

void ResourceManager::tryDownload() {
    if (!needsWorlds() || updates().base.empty() || !engine().device.netIsWifiConnected()) return;
    logLine("Start Try Download 1");
    if (updates().downloading || updates().present >= worldOf(config().UnlockTollgate)) return;
    logLine(text("Start Try Download 2:", updates().present));
    fetch(updates().present + 1);
}
