#include "src/net/LocalServer.h"

#include "base/Json.h"
#include "base/Sqlite.h"
#include "engine/Engine.h"
#include "server/Server.h"
#include "src/common/DiskTrouble.h"
#include "src/common/MessageBox.h"
#include "tables/Messages.h"

namespace fs = std::filesystem;

namespace {
/// What a new player reads first. A file of settings may say something else.
Json welcome() {
    return {{"id", "welcome"},
            {"title", getMessage("HintWelcomeTitle")},
            {"detail", getMessage("HintWelcome")},
            {"sign", getMessage("HintWelcomeSign")}};
}

/// Copies a file of accounts. Throws when anything in it is damaged.
void copyAccounts(const fs::path& from, const fs::path& to) {
    const fs::path next = to.string() + ".new";
    fs::remove(next);
    Database accounts(from);
    const auto expect = [&](const char* question, bool (*isSound)(const std::string&)) {
        Statement asked = accounts.prepare(question);
        while (asked.next())
            if (!isSound(asked.text(0))) throw DamagedDatabase(text("not sound: ", question));
    };
    expect("PRAGMA integrity_check", [](const std::string& found) { return found == "ok"; });
    expect("SELECT data FROM account", [](const std::string& data) { return parseJson(data).has_value(); });
    accounts.prepare("VACUUM INTO ?").bind(next.string()).run();
    fs::rename(next, to);
}

/// Keeps a copy of the accounts. When they turn out damaged, the last one takes their place.
void secureAccounts(const fs::path& file) {
    const fs::path copy = file.string() + ".copy";
    const auto holdsSome = [](const fs::path& path) { return fs::exists(path) && !fs::is_empty(path); };
    const bool isThere = holdsSome(file);
    bool isCopied = holdsSome(copy);
    if (!isThere && !isCopied) return;
    try {
        if (!isThere) throw DamagedDatabase("nothing is left");
        return copyAccounts(file, copy);
    } catch (const DamagedDatabase& damage) {
        logLine("accounts", damage.what());
    } catch (const std::exception& error) { return logLine("accounts not copied", error.what()); }

    fs::path kept = isThere ? putAside(file) : fs::path();
    for (const char* part : {"-wal", "-shm"}) fs::remove(file.string() + part);
    try {
        if (isCopied) copyAccounts(copy, file);
    } catch (const DamagedDatabase& damage) {
        logLine("copy of the accounts", damage.what());
        isCopied = false;
        kept = putAside(copy);
    }
    showMessageConfirm(
        isCopied
            ? inWords("The file with your progress was damaged. You go on from where you were when you "
                      "last started the game.",
                      "存档损坏了。你会从上次启动游戏时的进度继续。")
            : inWords("The file with your progress was damaged, and the game begins anew. It is kept as ",
                      "存档损坏了，游戏只能重新开始。损坏的文件保留在：")
                  + kept.string());
}
}

LocalServer::LocalServer() {
    const fs::path folder = engine().files.createFolder("server");
    const Settings settings = loadSettings(
        folder, {{"language", messageLanguage}, {"notices", Json::array({welcome()})}, {"oneDevice", true}});
    secureAccounts(folder / "accounts.sqlite");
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
