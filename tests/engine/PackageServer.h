#pragma once
#include "engine/Updater.h"
#include "tests/engine/WebServer.h"

#include <zip.h>

using Contents = std::map<std::string, std::string>; ///< of a package: its files by name

inline const char* const SECRET = "-----BEGIN PRIVATE KEY-----\n"
                                  "MC4CAQAwBQYDK2VwBCIEIJ1hsZ3v/VpguoRK9JLsLMREScVpezJpGXA7rAMcrn9g\n"
                                  "-----END PRIVATE KEY-----\n";
inline const char* const OPEN = "-----BEGIN PUBLIC KEY-----\n"
                                "MCowBQYDK2VwAyEA11qYAYKxCrfVS/7TyWQHOg7hcvPapiMlrwIaaPcHURo=\n"
                                "-----END PUBLIC KEY-----\n";

/// A fixture with a web server for signed packages, which the device trusts. They lie in the folder "served".
template <class Fixture> class WithPackages : public WithWebServer<Fixture> {
protected:
    const std::filesystem::path served = engine().files.createFolder("served");

    WithPackages() {
        engine().device.settings.UpdateKey = OPEN;
        this->server.set_mount_point("/", served);
    }

    void publish(const std::string& name, const std::string& version, const Contents& files) {
        const std::filesystem::path file = served / (name + ".zip");
        std::filesystem::remove(file);
        zip_t* zip = zip_open(file.c_str(), ZIP_CREATE, nullptr);
        for (const auto& [entry, content] : files)
            zip_file_add(zip, entry.c_str(), zip_source_buffer(zip, content.data(), content.size(), 0), 0);
        ASSERT_EQ(zip_close(zip), 0);
        signPackage(file, version, SECRET);
    }
};
using PackageServer = WithPackages<Headless>;
