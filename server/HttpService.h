#pragma once
#include "server/Settings.h"

#include <atomic>
#include <mutex>

class Server;

/// Offers a server over HTTP: POST /enter_tollgate with the body as text. Whatever goes wrong, the answer has
/// status 200 and tells it as JSON.
///
/// It speaks as much HTTP as the game needs, and has an end to everything that strangers send: to the bytes
/// of a request, to its time as a whole, and to the connections of one address. One thread does it all; the
/// server's own thread finds the answers.
class HttpService {
public:
    /// Opens the port of the settings; 0 takes a free one.
    explicit HttpService(const Settings& settings);
    ~HttpService();
    HttpService(const HttpService&) = delete;
    int port() const { return mPort; }

    /// Serves until another thread stops it. Requests that are whole by then are still answered.
    void run(Server& server);
    void stop();

private:
    struct Connection;
    struct Reply {
        uint64_t connection;
        std::string text;
    };

    void accept();
    void makeRoom(const std::string& address);
    void closeLate();
    void sendReplies();
    /// Does what can be done without waiting. False when the connection is over.
    bool goOn(uint64_t number, Connection& connection);
    void readRequest(uint64_t number, Connection& connection);
    void answer(Connection& connection, const std::string& json);
    void close(uint64_t number);
    void wake();

    const size_t mMost, mMostOfOne; ///< connections: of all, and of one address
    const std::chrono::seconds mRequestTime;
    int mListener = -1, mPort = 0, mEvents = -1, mWake = -1;
    std::map<uint64_t, Connection> mConnections; ///< by number; the oldest comes first
    uint64_t mLast = 0;
    Server* mServer = nullptr;
    std::atomic<bool> mEnds = false;

    std::mutex mMutex;
    std::vector<Reply> mReplies; ///< found, and not sent yet
};
