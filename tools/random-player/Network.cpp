#include "tools/random-player/Network.h"

#include "base/Random.h"
#include "engine/Engine.h"
#include "src/tables/Tables.h"

namespace {
constexpr int TIMEOUT = 600; ///< steps until the game gives up

/// Some of everything, to get at once to what takes others weeks.
void makeRich(Settings& settings) {
    settings.startGold = 1'000'000;
    settings.startDiamonds = 100'000;
    for (const TowerRow& tower : tables().TowerCsv)
        if (tower.ID == tower.Prototype)
            for (const Prize& prize : {Prize{tower.ID}, Prize{tower.UpgradeMaterial, 100}})
                settings.startItems.push_back(prize);
    for (const ToolRow& tool : tables().ToolCsv) settings.startItems.push_back({tool.toolID, 20});
    for (const MaterialRow& material : tables().Material)
        if (kindOf(material.ID) == PrizeKind::Material) settings.startItems.push_back({material.ID, 20});
}
}

void Network::post(const std::string& address, const std::string& body,
                   std::function<void(const std::string&)> done) {
    Waiting waiting{int(mRandom.range(1, 10)), "", std::move(done)};
    const std::string endpoint = address.substr(address.rfind('/') + 1);
    const bool faulty = mRandom.real() < faults;
    const int64_t fault = faulty ? mRandom.range(0, 4) : -1;
    if (fault != 0) waiting.reply = replyTo(endpoint, body); // else the request itself is lost
    switch (fault) {
    case 0:
    case 1: waiting.reply.clear(), waiting.steps = TIMEOUT; break;
    case 2: waiting.steps = int(mRandom.range(60, TIMEOUT)); break;
    case 3: waiting.reply.resize(size_t(mRandom.range(0, int64_t(waiting.reply.size())))); break;
    case 4: waiting.reply = R"({"result": 1, "error": "HintSystemError"})"; break;
    default: break;
    }
    mWaiting.push_back(std::move(waiting));
}

std::string Network::replyTo(const std::string& endpoint, const std::string& body) {
    if (!mServer) {
        Settings settings = loadSettings(mFolder);
        if (mRandom.range(0, 1)) makeRich(settings);
        mServer = std::make_unique<Server>(mFolder, settings, mClock, mRandom.bits());
    }
    return mServer->post(endpoint, body).get();
}

void Network::step() {
    std::vector<Waiting> due; // they may send new requests
    for (Waiting& each : mWaiting)
        if (--each.steps <= 0) due.push_back(std::move(each));
    std::erase_if(mWaiting, [](const Waiting& each) { return each.steps <= 0; });
    for (const Waiting& each : due) engine().later([each] { each.done(each.reply); });
}
