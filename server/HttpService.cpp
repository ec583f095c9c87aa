#include "server/HttpService.h"

#include "server/Answer.h"
#include "server/Server.h"

#include <httplib.h>
#include <poll.h>

#include <set>

namespace {
constexpr size_t LONGEST_BODY = 1 << 20;
constexpr int BACKLOG = 1024;
constexpr int IDLE_SECONDS = 5; ///< until a silent connection is closed

/// Every open connection keeps a thread, so there are as many threads as connections at the busiest time.
class Connections : public httplib::TaskQueue {
public:
    explicit Connections(size_t most) : mMost(most) {}

    void enqueue(std::function<void()> connection) override {
        std::lock_guard lock(mMutex);
        mWaiting.push_back(std::move(connection));
        if (mWaiting.size() > mIdle && mThreads.size() < mMost) mThreads.emplace_back([this] { work(); });
        mArrived.notify_one();
    }

    void shutdown() override {
        {
            std::lock_guard lock(mMutex);
            mEnds = true;
        }
        mArrived.notify_all();
        for (std::thread& thread : mThreads) thread.join();
    }

private:
    void work() {
        std::unique_lock lock(mMutex);
        for (;;) {
            ++mIdle;
            mArrived.wait(lock, [&] { return mEnds || !mWaiting.empty(); });
            --mIdle;
            if (mWaiting.empty()) return;
            const std::function<void()> connection = std::move(mWaiting.front());
            mWaiting.pop_front();
            lock.unlock();
            connection();
            lock.lock();
        }
    }

    const size_t mMost;
    std::mutex mMutex;
    std::condition_variable mArrived;
    std::deque<std::function<void()>> mWaiting;
    std::vector<std::thread> mThreads;
    size_t mIdle = 0;
    bool mEnds = false;
};

/// The library reads byte by byte; this reads ahead.
class Connection : public httplib::Stream {
public:
    explicit Connection(int socket) : mSocket(socket) {}

    bool is_readable() const override { return mNext < mEnd || isReady(POLLIN); }
    bool is_writable() const override { return isReady(POLLOUT); }

    ssize_t read(char* to, size_t size) override {
        if (mNext == mEnd) {
            const ssize_t arrived = is_readable() ? recv(mSocket, mBuffer.data(), mBuffer.size(), 0) : -1;
            if (arrived <= 0) return arrived;
            mNext = 0;
            mEnd = size_t(arrived);
        }
        size = std::min(size, mEnd - mNext);
        memcpy(to, &mBuffer[mNext], size);
        mNext += size;
        return ssize_t(size);
    }
    ssize_t write(const char* from, size_t size) override {
        for (size_t sent = 0; sent < size;) {
            const ssize_t part = is_writable() ? send(mSocket, from + sent, size - sent, MSG_NOSIGNAL) : -1;
            if (part <= 0) return -1;
            sent += size_t(part);
        }
        return ssize_t(size);
    }

    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    socket_t socket() const override { return mSocket; }

private:
    bool isReady(short event) const {
        pollfd what{mSocket, event, 0};
        return poll(&what, 1, IDLE_SECONDS * 1000) == 1;
    }

    const int mSocket;
    std::array<char, 4096> mBuffer;
    size_t mNext = 0, mEnd = 0;
};

void reply(httplib::Response& response, const std::string& json) {
    response.status = 200;
    response.set_content(json, "application/json");
}
}

/// Waits for the requests of each connection in peace. The library itself would look for one every few
/// milliseconds, which costs more than all answers once some hundred connections are open.
class HttpListener : public httplib::Server {
public:
    /// Ends all connections, also those that wait for a request.
    void end() {
        stop();
        std::lock_guard lock(mMutex);
        for (const int socket : mOpen) shutdown(socket, SHUT_RD);
    }

private:
    bool process_and_close_socket(socket_t socket) override {
        {
            std::lock_guard lock(mMutex);
            mOpen.insert(socket);
        }
        Connection connection(socket);
        bool isClosed = false;
        while (!isClosed && svr_sock_ != INVALID_SOCKET && connection.is_readable()
               && process_request(connection, false, isClosed, nullptr)) {}
        std::lock_guard lock(mMutex);
        mOpen.erase(socket);
        close(socket);
        return true;
    }

    std::mutex mMutex;
    std::set<int> mOpen;
};

HttpService::HttpService(const Settings& settings) : mListener(std::make_unique<HttpListener>()) {
    mListener->new_task_queue = [most = size_t(settings.connections)] { return new Connections(most); };
    mListener->set_tcp_nodelay(true); // a reply is sent in two parts
    mListener->set_keep_alive_max_count(SIZE_MAX);
    mListener->set_payload_max_length(LONGEST_BODY);
    mListener->set_error_handler([](const httplib::Request&, httplib::Response& response) {
        reply(response, refuse("HintInvalidRequest").text);
    });

    int listener = -1;
    mListener->set_socket_options([&](int socket) {
        listener = socket;
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    mPort = settings.port;
    if (!mPort)
        mPort = mListener->bind_to_any_port(settings.listen.c_str());
    else if (!mListener->bind_to_port(settings.listen.c_str(), mPort))
        mPort = -1;
    // The library lets only five connections wait to be accepted.
    if (mPort < 0 || listen(listener, BACKLOG) != 0)
        throw std::runtime_error(text("cannot listen on ", settings.listen, ":", settings.port));
}

HttpService::~HttpService() = default;

void HttpService::run(Server& server) {
    // A content reader takes the body as it is; without one the library refuses forms above 8 KB.
    mListener->Post(R"(/(\w+))", [&](const httplib::Request& request, httplib::Response& response,
                                     const httplib::ContentReader& read) {
        std::string body;
        const bool isWhole = read([&](const char* data, size_t size) {
            body.append(data, size);
            return true;
        });
        reply(response, isWhole ? server.post(request.matches[1], std::move(body)).get()
                                : refuse("HintInvalidRequest").text);
    });
    mListener->listen_after_bind();
}

void HttpService::stop() {
    // The library forgets a stop that comes before it listens.
    while (!mListener->is_running()) std::this_thread::yield();
    mListener->end();
}
