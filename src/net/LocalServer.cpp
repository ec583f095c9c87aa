#include "src/net/LocalServer.h"

#include "base/Json.h"
#include "engine/Engine.h"
#include "server/Server.h"
#include "src/common/Config.h"
#include "tables/Messages.h"

namespace {
/// What a new player reads first. A file of settings may say something else.
Json welcome() {
    return {{"id", "welcome"},
            {"title", getMessage("HintWelcomeTitle")},
            {"detail", getMessage("HintWelcome")},
            {"sign", getMessage("HintWelcomeSign")}};
}
}

LocalServer::LocalServer() {
    const auto folder = engine().files.createFolder("server");
    const Settings settings =
        loadSettings(folder, {{"language", config().LanguageID}, {"notices", Json::array({welcome()})}});
    mServer = std::make_unique<Server>(folder, settings, engine().clock);
}

LocalServer::~LocalServer() = default;

void LocalServer::post(const std::string& endpoint, const std::string& body,
                       std::function<void(const std::string&)> done) {
    mWaiting.push_back({mServer->post(endpoint, body), std::move(done)});
    if (!std::exchange(mAsking, true)) engine().later([this] { answer(); });
}

void LocalServer::answer() {
    // Callbacks may send new requests.
    std::vector<Waiting> waiting;
    waiting.swap(mWaiting);
    for (Waiting& each : waiting) {
        if (each.reply.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            each.done(each.reply.get());
        else
            mWaiting.push_back(std::move(each));
    }
    mAsking = !mWaiting.empty();
    if (mAsking) engine().later([this] { answer(); });
}
