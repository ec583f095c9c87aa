#pragma once
#include "src/net/Endpoints.h"

/// The game on a running engine, from its first scene on.
class Game {
public:
    /// The root folder holds "res" and "build/data". Tools may bring another way to the servers.
    explicit Game(const std::filesystem::path& root, Connection::Transport transport = {});
    ~Game();

private:
    Endpoints mServers;
};
