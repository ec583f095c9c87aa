#pragma once
#include "server/Server.h"
#include "src/net/Connection.h"

class Random;

/// The servers behind a bad network: requests and replies get lost, come late, twice or damaged, and some are
/// refused. It waits for the servers, so that equal seeds give equal replies in the same steps.
class Network {
public:
    /// They keep their accounts in this folder.
    Network(std::filesystem::path folder, const Clock& clock, Random& random)
        : mFolder(std::move(folder)), mClock(clock), mRandom(random) {}

    void post(const std::string& address, const std::string& body,
              std::function<void(const std::string& reply)> done);
    /// Delivers what is due in this step.
    void step();
    /// Nobody waits for a reply any more, as the game has ended.
    void forget() { mWaiting.clear(); }
    /// The servers run again with the next request.
    void stop() { mServer = nullptr; }

    double faults = 0; ///< the share of requests that something happens to

private:
    std::string replyTo(const std::string& endpoint, const std::string& body);

    struct Waiting {
        int steps;
        std::string reply;
        std::function<void(const std::string&)> done;
    };
    std::filesystem::path mFolder;
    const Clock& mClock;
    Random& mRandom;
    std::unique_ptr<Server> mServer; ///< made for the first request, when the tables are there
    std::string mLast;               ///< request that they have heard
    std::vector<Waiting> mWaiting;
};
