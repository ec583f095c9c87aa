#pragma once
#include <filesystem>

/// Where the running program lies: the build folder, which also holds the compiled tables and baked art.
inline std::filesystem::path programFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}
