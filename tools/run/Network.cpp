#include "tools/run/Network.h"

#include "base/Random.h"
#include "engine/Engine.h"

namespace {
constexpr int TIMEOUT = 600; ///< steps until the game gives up
constexpr std::array ERRORS{"HintSystemError", "HintReLogin", "HintInvalidOperation", "HintRepeatRequest",
                            "HintInsufficientGold"};
}

void Network::post(const std::string& address, const std::string& body,
                   std::function<void(const std::string&)> done) {
    Waiting waiting{int(mRandom.range(1, 10)), "", std::move(done)};
    const std::string endpoint = address.substr(address.rfind('/') + 1);
    const bool faulty = mRandom.real() < faults;
    const int64_t fault = faulty ? mRandom.range(0, 4) : -1;
    if (fault != 0 && fault != 4)
        waiting.reply = replyTo(endpoint, body); // else it never gets there, or is refused
    switch (fault) {
    case 0:
    case 1: waiting.reply.clear(), waiting.steps = TIMEOUT; break;
    case 2: waiting.steps = int(mRandom.range(60, TIMEOUT)); break;
    case 3: waiting.reply.resize(size_t(mRandom.range(0, int64_t(waiting.reply.size())))); break;
    case 4: {
        const char* const error = ERRORS[size_t(mRandom.range(0, ERRORS.size() - 1))];
        waiting.reply = text(R"({"result": 1, "error": ")", error, "\"}");
        break;
    }
    default: break;
    }
    mWaiting.push_back(std::move(waiting));
}

std::string Network::replyTo(const std::string& endpoint, const std::string& body) {
    if (!mServer) mServer = std::make_unique<Server>(mFolder, loadSettings(mFolder), mClock, mRandom.bits());
    return mServer->post(endpoint, body).get();
}

void Network::step() {
    std::vector<Waiting> due; // they may send new requests
    for (Waiting& each : mWaiting)
        if (--each.steps <= 0) due.push_back(std::move(each));
    std::erase_if(mWaiting, [](const Waiting& each) { return each.steps <= 0; });
    for (const Waiting& each : due) engine().later([each] { each.done(each.reply); });
}
