#include "tools/run/Network.h"

#include "base/Random.h"
#include "engine/Engine.h"

namespace {
constexpr int TIMEOUT = 600; ///< steps until the game gives up
constexpr std::array ERRORS{"HintSystemError", "HintReLogin", "HintInvalidOperation", "HintRepeatRequest",
                            "HintInsufficientGold"};
/// What an inn's network answers in place of the server.
constexpr const char* PAGE = "<!DOCTYPE html><html><body>Log in to surf!</body></html>";

/// What can happen to a request.
enum class Fault {
    NeverArrives,
    ArrivesTooLate, ///< when the game has given up, and perhaps asked again
    ArrivesTwice,
    IsRefused,
    ReplyLost,
    ReplyLate,
    ReplyCut,
    ReplyDamaged, ///< one letter is another
    PageInstead,
};
constexpr int FAULTS = 9;
}

void Network::post(const std::string& address, const std::string& body,
                   std::function<void(const std::string&)> done) {
    const std::string endpoint = address.substr(address.rfind('/') + 1);
    Waiting waiting{int(mRandom.range(1, 10)), "", std::move(done)};
    const auto answer = [&] { waiting.reply = replyTo(endpoint, body); };
    if (mRandom.real() >= faults) {
        answer();
        return mWaiting.push_back(std::move(waiting));
    }
    switch (Fault(mRandom.range(0, FAULTS - 1))) {
    case Fault::NeverArrives: waiting.steps = TIMEOUT; break;
    case Fault::ArrivesTooLate:
        waiting.steps = TIMEOUT;
        mWaiting.push_back({int(mRandom.range(TIMEOUT, 3 * TIMEOUT)), "",
                            [=, this](const std::string&) { replyTo(endpoint, body); }});
        break;
    case Fault::ArrivesTwice: answer(), answer(); break;
    case Fault::IsRefused:
        if (body == mLast) { // who has done it does not refuse when asked again
            answer();
        } else {
            const char* const error = ERRORS[size_t(mRandom.range(0, ERRORS.size() - 1))];
            waiting.reply = text(R"({"result": 1, "error": ")", error, "\"}");
        }
        break;
    case Fault::ReplyLost: answer(), waiting.reply.clear(), waiting.steps = TIMEOUT; break;
    case Fault::ReplyLate: answer(), waiting.steps = int(mRandom.range(60, TIMEOUT)); break;
    case Fault::ReplyCut:
        answer(), waiting.reply.resize(size_t(mRandom.range(0, int64_t(waiting.reply.size()))));
        break;
    case Fault::ReplyDamaged:
        answer();
        if (endpoint == "login") break; // nobody could tell: its digest is not looked at
        waiting.reply[size_t(mRandom.range(0, int64_t(waiting.reply.size()) - 1))] =
            char(mRandom.range(' ', '~'));
        break;
    case Fault::PageInstead: waiting.reply = PAGE; break;
    }
    mWaiting.push_back(std::move(waiting));
}

std::string Network::replyTo(const std::string& endpoint, const std::string& body) {
    if (!mServer) mServer = std::make_unique<Server>(mFolder, loadSettings(mFolder), mClock, mRandom.bits());
    mLast = body;
    return mServer->post(endpoint, body).get();
}

void Network::step() {
    std::vector<Waiting> due; // they may send new requests
    for (Waiting& each : mWaiting)
        if (--each.steps <= 0) due.push_back(std::move(each));
    std::erase_if(mWaiting, [](const Waiting& each) { return each.steps <= 0; });
    for (const Waiting& each : due) engine().later([each] { each.done(each.reply); });
}
