#pragma once
#include "base/Digest.h"

#include <filesystem>

/// A new folder beside the system's other temporary ones; it goes with all that it holds when this does.
struct TemporaryFolder : std::filesystem::path {
    TemporaryFolder() : path(std::filesystem::temp_directory_path() / ("krovant-" + randomToken())) {
        std::filesystem::create_directories(*this);
    }
    ~TemporaryFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(*this, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
};
