#pragma once
#include "base/Std.h"

#include <filesystem>

/// The servers as a program of their own, which can fall silent, die and come back.
class ServerProcess {
public:
    /// They keep their accounts in this folder.
    explicit ServerProcess(std::filesystem::path folder) : mFolder(std::move(folder)) { start(); }
    ~ServerProcess() { stop(); }
    ServerProcess(const ServerProcess&) = delete;
    ServerProcess& operator=(const ServerProcess&) = delete;

    /// Comes back when they answer.
    void start();
    void stop();
    /// Takes requests but answers none.
    void freeze();
    std::string address() const;

private:
    std::filesystem::path mFolder;
    int mProcess = 0;
};
