#include "server/Server.h"

#include "base/Log.h"
#include "server/Answer.h"
#include "server/Realm.h"

Server::Server(const std::filesystem::path& folder, const Settings& settings, const Clock& clock,
               uint64_t seed)
    : mClock(clock) {
    std::filesystem::create_directories(folder);
    mRealm = std::make_unique<Realm>(folder, settings, seed);
    mThread = std::thread([this] { serve(); });
}

Server::~Server() {
    {
        std::lock_guard lock(mMutex);
        mEnds = true;
    }
    mArrived.notify_one();
    mThread.join();
}

std::future<std::string> Server::post(std::string endpoint, std::string body) {
    const auto promise = std::make_shared<std::promise<std::string>>();
    post(std::move(endpoint), std::move(body),
         [promise](std::string reply) { promise->set_value(std::move(reply)); });
    return promise->get_future();
}

void Server::post(std::string endpoint, std::string body, OnReply onReply) {
    {
        std::lock_guard lock(mMutex);
        mRequests.push_back(
            {std::move(endpoint), std::move(body), std::move(onReply), std::chrono::steady_clock::now()});
    }
    mArrived.notify_one();
}

void Server::serve() {
    for (;;) {
        std::vector<Request> requests;
        {
            std::unique_lock lock(mMutex);
            mArrived.wait(lock, [&] { return mEnds || !mRequests.empty(); });
            if (mRequests.empty()) return;
            requests.swap(mRequests);
        }
        answerAll(std::move(requests));
    }
}

/// Whatever arrives while the disk is busy is written together the next time.
void Server::answerAll(std::vector<Request> requests) {
    std::vector<Answer> answers;
    try {
        Transaction transaction(mRealm->file);
        for (const Request& request : requests) {
            mRealm->begin(mClock.seconds());
            answers.push_back(answer(*mRealm, request.endpoint, request.body));
        }
        transaction.commit();
    } catch (const std::exception& error) {
        logLine("nothing stored", error.what());
        mRealm->accounts.forget();
        // Without an answer the game tries again.
        answers.assign(requests.size(), Answer{"", 0, "not stored"});
    }
    for (size_t i = 0; i < requests.size(); ++i) requests[i].onReply(std::move(answers[i].text));
    for (size_t i = 0; i < requests.size(); ++i) {
        const std::chrono::duration<double, std::milli> time =
            std::chrono::steady_clock::now() - requests[i].arrival;
        logLine(requests[i].endpoint, answers[i].uin, answers[i].refusal ? answers[i].refusal : "ok",
                text(std::round(time.count() * 10) / 10, " ms"));
    }
}
