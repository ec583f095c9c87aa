#pragma once
#include "engine/Late.h"

/// Data that comes from an update server: the hot update, which goes before the packaged data, and on small
/// displays every world but the first.
struct ResourceManager {
    /// Says where the packages lie (nowhere, if empty), and asks whether the one of this name is newer than
    /// what is installed.
    static void checkUpdate(const std::string& baseUrl, const std::string& packName, Late<bool> done);
    /// Installs that package. One that fails can be tried again.
    static void update(Late<int> progress, Late<bool> done);
    /// Ends that before all of the package has come. What has come stays for the next time.
    static void stopUpdate();

    /// Whether the art of a world, 30 levels, is on the device.
    static bool checkWorldResExist(int world);
    /// Fetches it if it is not. Worlds come in their order, one at a time.
    static void downloadWorldRes(int world, Late<double> progress, Late<bool> done);
    /// Fetches the next worlds one after the other, if that costs the player nothing.
    static void tryDownload();
};
