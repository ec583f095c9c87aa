#pragma once
#include "base/Std.h"

#include <future>

class Server;

/// The login server and the game server inside the game, for when it is told of no others. They keep
/// everything in a folder beside the settings.
class LocalServer {
public:
    LocalServer();
    ~LocalServer();

    /// Answers in a later step, once everything that the reply tells is safely on disk.
    void post(const std::string& endpoint, const std::string& body,
              std::function<void(const std::string& reply)> done);

private:
    struct Waiting {
        std::future<std::string> reply;
        std::function<void(const std::string&)> done;
    };
    void answer();

    std::unique_ptr<Server> mServer;
    std::vector<Waiting> mWaiting;
    bool mAsking = false; ///< whether answer() is due in the next step
};
