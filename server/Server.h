#pragma once
#include "base/Clock.h"
#include "server/Settings.h"

#include <condition_variable>
#include <future>
#include <mutex>
#include <random>
#include <thread>

struct Realm;

/// The login server and the game server. The game has one in its own process unless it is told the address of
/// another; `krovant-server` offers the same over HTTP.
///
///     Server server(folder, loadSettings(folder));
///     std::future<std::string> reply = server.post("enter_tollgate", body);
///     ...
///     if (reply.wait_for(0s) == std::future_status::ready) use(reply.get()); // in a later step
class Server {
public:
    /// Everything is kept in this folder. The tables must be loaded.
    Server(const std::filesystem::path& folder, const Settings& settings, const Clock& clock = SYSTEM_CLOCK,
           uint64_t seed = std::random_device()());
    /// Answers what it has accepted.
    ~Server();

    /// Takes a request from any thread. The reply comes once everything that it tells is safely on disk.
    std::future<std::string> post(std::string endpoint, std::string body);
    /// The same; the server's own thread hands over the reply, and must not be held up.
    using OnReply = std::function<void(std::string reply)>;
    void post(std::string endpoint, std::string body, OnReply onReply);

private:
    struct Request {
        std::string endpoint, body;
        OnReply onReply;
        std::chrono::steady_clock::time_point arrival;
    };
    void serve();
    void answerAll(std::vector<Request> requests);

    static inline const Clock SYSTEM_CLOCK;
    const Clock& mClock;
    std::unique_ptr<Realm> mRealm; ///< only the thread touches it
    std::mutex mMutex;
    std::condition_variable mArrived;
    std::vector<Request> mRequests;
    bool mEnds = false;
    std::thread mThread;
};
