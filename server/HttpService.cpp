#include "server/HttpService.h"

#include "server/Answer.h"
#include "server/Server.h"

namespace {
constexpr size_t LONGEST_BODY = 1 << 20;
constexpr int BACKLOG = 1024;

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

void reply(httplib::Response& response, const std::string& json) {
    response.status = 200;
    response.set_content(json, "application/json");
}
}

HttpService::HttpService(const Settings& settings) {
    mHttp.new_task_queue = [most = size_t(settings.connections)] { return new Connections(most); };
    mHttp.set_tcp_nodelay(true); // a reply is sent in two parts
    mHttp.set_keep_alive_max_count(SIZE_MAX);
    mHttp.set_payload_max_length(LONGEST_BODY);
    mHttp.set_error_handler([](const httplib::Request&, httplib::Response& response) {
        reply(response, refuse("HintInvalidRequest").text);
    });

    int listener = -1;
    mHttp.set_socket_options([&](int socket) {
        listener = socket;
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    mPort = settings.port;
    if (!mPort)
        mPort = mHttp.bind_to_any_port(settings.listen.c_str());
    else if (!mHttp.bind_to_port(settings.listen.c_str(), mPort))
        mPort = -1;
    // The library lets only five connections wait to be accepted.
    if (mPort < 0 || listen(listener, BACKLOG) != 0)
        throw std::runtime_error(text("cannot listen on ", settings.listen, ":", settings.port));
}

void HttpService::run(Server& server) {
    // A content reader takes the body as it is; without one the library refuses forms above 8 KB.
    mHttp.Post(R"(/(\w+))", [&](const httplib::Request& request, httplib::Response& response,
                                const httplib::ContentReader& read) {
        std::string body;
        const bool isWhole = read([&](const char* data, size_t size) {
            body.append(data, size);
            return true;
        });
        reply(response, isWhole ? server.post(request.matches[1], std::move(body)).get()
                                : refuse("HintInvalidRequest").text);
    });
    mHttp.listen_after_bind();
}

void HttpService::stop() {
    // The library forgets a stop that comes before it listens.
    while (!mHttp.is_running()) std::this_thread::yield();
    mHttp.stop();
}
