#include "src/frame/ResourceManager.h"

#include "engine/Engine.h"
#include "engine/Updater.h"
#include "src/frame/Config.h"

namespace {
constexpr const char* PRESENT_WORLD = "WorldResourceID";
constexpr const char* WORLDS = "download"; ///< their folder

std::string base; ///< address of the update server
std::optional<Updater> hotUpdate;

int present = 1;                        ///< the highest world on the device
int downloading = 0;                    ///< the world that is on its way, or 0
std::function<void(double)> onProgress; ///< of whoever waits for it
std::function<void(bool)> onEnd;

Updater package(const std::string& name, const std::string& folder) {
    const std::string address = text(base, '/', name);
    return {address + ".zip", address + ".ver", engine().device.createDownloadDir(folder)};
}

bool needsWorlds() { return engine().device.rtGetScaleFactor() < 2; }

void fetch(int world) {
    logLine(text("DownloadDir:", engine().device.createDownloadDir(WORLDS)));
    downloading = world;
    const auto end = [](Updater::Result result) {
        const int arrived = std::exchange(downloading, 0);
        const bool ok = result != Updater::Result::Failed;
        const auto done = std::exchange(onEnd, {});
        onProgress = {};
        if (ok) {
            logLine("download succ");
            present = arrived;
            engine().store.set(PRESENT_WORLD, present);
            ResourceManager::tryDownload();
        }
        if (done) done(ok);
    };
    const auto progress = [](double percent) {
        if (onProgress) onProgress(percent);
    };
    package(text('w', world), WORLDS).update(progress, end);
}
}

bool ResourceManager::checkUpdate(const std::string& baseUrl, const std::string& packName) {
    hotUpdate.reset();
    base = baseUrl;
    if (base.empty()) return false;
    present = int(engine().store.getInteger(PRESENT_WORLD, 1));
    logLine(text("mWorldResourceID:", present));
    if (packName.empty()) return false;
    const Updater newest = package(packName, "tmpdir");
    if (newest.check()) hotUpdate = newest;
    return hotUpdate.has_value();
}

void ResourceManager::update(std::function<void(int)> progress, std::function<void(bool)> done) {
    hotUpdate->update(
        [progress = std::move(progress)](double percent) { progress(int(percent)); },
        [done = std::move(done)](Updater::Result result) { done(result != Updater::Result::Failed); });
}

bool ResourceManager::checkWorldResExist(int world) { return !needsWorlds() || world <= present; }

void ResourceManager::downloadWorldRes(int world, std::function<void(double)> progress,
                                       std::function<void(bool)> done) {
    if (checkWorldResExist(world) || base.empty())
        return engine().later([=] { done(checkWorldResExist(world)); });
    onProgress = std::move(progress);
    onEnd = std::move(done);
    if (!downloading) fetch(world);
}

void ResourceManager::tryDownload() {
    if (!needsWorlds() || base.empty() || !engine().device.netIsWifiConnected()) return;
    logLine("Start Try Download 1");
    if (downloading || present >= config().UnlockTollgate / 30) return;
    logLine(text("Start Try Download 2:", present));
    fetch(present + 1);
}
