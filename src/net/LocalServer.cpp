#include "src/net/LocalServer.h"

#include "base/Json.h"
#include "engine/Engine.h"
#include "server/Server.h"
#include "src/common/Config.h"

namespace {
/// What a new player reads first. A file of settings may say something else.
Json welcome() {
    const bool chinese = config().LanguageID == "CN";
    return {{"id", "welcome"},
            {"title", chinese ? "欢迎来到菜园！" : "Welcome to the garden!"},
            {"detail", chinese
                           ? "怪物盯上了葱娘，蔬菜们已经站好了队，就差你一声令下。\n"
                             "打赢关卡能拿到金币和碎片。金币让英雄升级，碎片让他们进阶，别攒着不用。\n"
                             "每天记得回来看看：送的体力和奖励都给你留着呢。"
                           : "The monsters are after the princess. The vegetables stand in line and wait "
                             "for your word.\n"
                             "Levels bring gold and pieces. Gold raises your heroes, pieces promote them. "
                             "They do no good in a drawer!\n"
                             "Come back every day: there is free stamina and a present with your name on "
                             "it."},
            {"sign", chinese ? "菜园里的大家" : "Everybody in the garden"}};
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
