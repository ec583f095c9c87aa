#pragma once
#include "src/net/Endpoints.h"

/// The game on a running engine, from its first scene on.
class Game {
public:
    /// The root folder holds "res" and "build/data".
    explicit Game(const std::filesystem::path& root);
    ~Game();

private:
    Endpoints mServers;
};
