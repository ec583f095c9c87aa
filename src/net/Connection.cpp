#include "src/net/Connection.h"

#include "base/Digest.h"
#include "engine/Engine.h"
#include "server/Realm.h"
#include "src/common/BackToLogin.h"
#include "src/common/Config.h"
#include "src/common/DiskTrouble.h"
#include "src/common/MessageBox.h"
#include "src/common/Module.h"
#include "src/net/ConnectingLayer.h"
#include "src/net/LocalServer.h"
#include "src/net/Reply.h"
#include "src/net/TryReading.h"

namespace {
constexpr const char* LOCAL = "local"; ///< address of the servers inside the game
constexpr const char* MASK = "***";

/// Of the login server. Without a scheme, HTTP is meant.
std::string loginAddress() { return config().ServerURL.empty() ? LOCAL : config().ServerURL; }

/// What most often stops the servers inside the game, or else this message.
std::string diskTroubleOr(const std::string& message) {
    const std::string trouble = diskTrouble(engine().files.writable("server"));
    return trouble.empty() ? message : trouble;
}

bool isInside(const std::string& address) { return address.starts_with(text(LOCAL, '/')); }

/// Why no answer has come from this address.
std::string whyLost(const std::string& address) {
    const std::string lost = getMessage("HintConnectionError");
    return isInside(address) ? diskTroubleOr(lost) : lost;
}

/// What opens an account, as the number of a guest's device does, or pays with it stays out of the log.
bool isSecret(std::string_view field) {
    static constexpr std::string_view SECRETS[]{"dev",     "session_id", "session", "token",
                                                "openkey", "pay_token",  "pfkey",   "receipt"};
    return std::ranges::find(SECRETS, field) != std::end(SECRETS);
}

void maskSecrets(Json& json) {
    if (json.is_string()) {
        // The game server sends its data as a text that holds JSON.
        auto inside = parseJson(json.get_ref<const std::string&>());
        if (!inside || !inside->is_structured()) return;
        maskSecrets(*inside);
        json = inside->dump();
    } else if (json.is_structured()) {
        for (auto& [name, value] : json.items()) {
            if (isSecret(name))
                value = MASK;
            else
                maskSecrets(value);
        }
    }
}

/// Only the replies to logins hold secrets. The others, which may be long, are shown as they came.
std::string forLog(const std::string& reply, Json json) {
    if (reply.find("session") == reply.npos && reply.find("token") == reply.npos) return reply;
    maskSecrets(json);
    return json.dump();
}

template <class T> std::optional<T> tryRead(const Json& json) {
    std::optional<T> record;
    tryReading("reply", [&] { record = read<T>(json); });
    return record;
}

/// What its receiver cannot use counts as a failure.
void tell(const OnReply& done, const Reply& reply) {
    if (!tryReading("reply", [&] { done(reply); })) done({{}, "HintNetRequestError"});
}

/// What the login server answers a player who may come in.
struct Admission {
    struct GameServer {
        struct State {
            int state = field("state"); ///< 1 is open
        } display_info = field("display_info");
        struct Address {
            std::string ip = field("ip");
            int port = field("port");
        } server_info = field("server_info");
    };
    std::vector<GameServer> server_list = field("server_list");
    struct Login {
        int64_t uin = field("uin");
        std::string token = field("token");
    } login_info = field("login_info");

    /// Empty when no game server is open.
    std::string gameServer() const {
        for (const GameServer& each : server_list)
            if (const auto& [ip, port] = each.server_info; each.display_info.state == 1)
                return ip == LOCAL ? ip : text("http://", ip, ':', port);
        return "";
    }
};

struct Entry {
    std::string session = field("session");
};

bool endsSession(const std::string& error) {
    return error == "HintReLogin" || error == "HintSystemDataError" || error == "HintSystemError";
}
}

FormField::FormField(const char* fieldName, const Json& json) : name(fieldName), value(json.dump()) {}

bool tryReading(std::string_view part, const std::function<void()>& reader) {
    try {
        reader();
        return true;
    } catch (const std::exception& error) {
        if (typeid(error) == typeid(std::logic_error)) throw; // a fault of the game itself, see require()
        logLine("broken", part, error.what());
        return false;
    }
}

std::string versionText() {
    const Device& device = engine().device;
    return text(device.AppChannel(), '-', device.AppVersion(), '.', config().MinorVersion);
}

/// A reply in the form that all endpoints share.
struct Connection::Answer {
    int result = field("result");
    std::string error = field("error", "HintNetRequestError");
    Json data = field("data", Json()); ///< of the game server: a text that holds JSON
    std::string sign = field("sign", "");
    Json whole = {};
    /// What the text of the game server holds; nothing when it is missing or damaged.
    std::optional<Json> content = {};

    bool refused() const { return result != 0; }
    void open(bool isLogin) {
        if (data.is_null() && !refused()) content = Json::object(); // nothing to tell
        if (!data.is_string()) return;
        const auto& text = data.get_ref<const std::string&>();
        if (isLogin || md5(text) == sign) content = parseJson(text);
    }
};

void Connection::Form::add(const FormField& field) {
    const std::string start = text(body.empty() ? "" : "&", field.name, '=');
    body += start + field.value;
    shown += start + (isSecret(field.name) ? MASK : field.value);
}

Connection::Connection(Transport transport)
    : mTransport(std::move(transport)), mCounter(engine().clock.seconds()) {
    if (!mTransport)
        mTransport = [this](const std::string& address, const std::string& body, auto done) {
            const std::string inside = text(LOCAL, '/');
            if (!address.starts_with(inside)) return engine().http.post(address, body, std::move(done));
            postLocal(address.substr(inside.size()), body, done);
        };
}

Connection::~Connection() { clearConnecting(); }

std::string Connection::getDisplayName() const {
    return thirdParty.displayName.empty() ? text(Uin) : thirdParty.displayName;
}

void Connection::postLocal(const std::string& endpoint, const std::string& body,
                           const std::function<void(const std::string& reply)>& done) {
    try {
        if (!mLocal) mLocal = std::make_unique<LocalServer>();
    } catch (const std::exception& error) {
        clearConnecting();
        const std::string why =
            dynamic_cast<const FolderInUse*>(&error)
                ? inWords("The game is already running. Close the other window and try again!",
                          "游戏已经在运行了。关掉另一个窗口，再试一次！")
                : diskTroubleOr(text(getMessage("HintSystemError"), "\n(", error.what(), ')'));
        return showMessageRetry(why, {nobody, [=, this] { postLocal(endpoint, body, done); }});
    }
    mLocal->post(endpoint, body, done);
}

// --- Login ---------------------------------------------------------------------------------------------

void Connection::checkDevice(OnReply done) {
    Request check{.endpoint = "check_version", .server = loginAddress(), .entering = true};
    check.form.add({"dev", engine().device.getUUID()});
    check.form.add({"version", versionText()});
    check.form.add({"plat", engine().device.AppChannel()});
    send(check, [done = std::move(done)](const Answer& answer) {
        if (answer.refused()) return done({{}, answer.error});
        struct Sharing {
            int share = field("share", 0);
        };
        const auto sharing = tryRead<Sharing>(answer.whole);
        config().AllowShare = sharing && sharing->share == 1;
        tell(done, {answer.whole});
    });
}

void Connection::logOut() {
    ++mLogins;
    Session.clear();
    thirdParty = {};
}

void Connection::logIn(const PlatformAccount& account, OnReply done) {
    ++mLogins;
    thirdParty = ThirdParty(account);

    const bool guest = account.uid.empty();
    Request login{.endpoint = "login", .server = loginAddress(), .login = mLogins, .entering = true};
    login.form.add({"tp", guest ? 0 : 1});
    login.form.add({"dev", engine().device.getUUID()});
    login.form.add({"plat", versionText()});
    if (!guest) {
        login.form.add({"id", account.uid});
        login.form.add({"name", account.name});
        login.form.add({"friend", Json{{"friend", account.friends}}});
        if (!account.token.empty()) login.form.add({"token", account.token});
        if (thirdParty.mExData.contains("avtar")) login.form.add({"avtar", thirdParty.extra("avtar")});
    }
    mEntrance = login;
    send(login, [this, account, done = std::move(done)](const Answer& answer) {
        if (answer.refused()) return done({{}, answer.error});
        const auto admission = tryRead<Admission>(answer.data);
        GameUrl = admission ? admission->gameServer() : "";
        if (GameUrl.empty()) return done({{}, "HintNetRequestError"});
        Uin = admission->login_info.uin;
        engine().device.analysisSetUID(text(Uin));
        joinServer(admission->login_info.token, account, done);
    });
}

void Connection::joinServer(const std::string& token, const PlatformAccount& account, OnReply done) {
    Request login{.endpoint = "login", .login = mLogins, .entering = true};
    login.again = [=, this] { logIn(account, done); }; // the address may be wrong, or old by now
    login.form.add({"uin", Uin});
    login.form.add({"token", token});
    login.form.add({"sign", md5(login.form.body)});
    send(login, [this, done = std::move(done)](const Answer& answer) {
        if (answer.refused()) return done({{}, answer.error});
        const auto entry = answer.content ? tryRead<Entry>(*answer.content) : std::nullopt;
        if (!entry || entry->session.empty()) return done({{}, "HintNetRequestError"});
        Session = entry->session;
        tell(done, {*answer.content});
    });
}

void Connection::findGameServer() {
    if (GameUrl == LOCAL || mEntrance.login != mLogins) return;
    post(mEntrance, "doRequestWithSilence", [this, login = mLogins](const std::optional<Answer>& answer) {
        if (login != mLogins || !answer || answer->refused()) return;
        const auto admission = tryRead<Admission>(answer->data);
        if (const std::string found = admission ? admission->gameServer() : ""; !found.empty())
            GameUrl = found;
    });
}

// --- Requests to the game server -----------------------------------------------------------------------

Connection::Request Connection::gameRequest(const std::string& endpoint, const FormFields& fields) const {
    Request request{.endpoint = endpoint, .login = mLogins};
    request.form.add({"session_id", Session});
    for (const FormField& field : fields) request.form.add(field);
    if (!fields.empty()) request.form.add({"sign", md5(request.form.body)});
    return request;
}

namespace {
/// Whether a section shows a part of the account as it was when the server answered. Any reply may bring one.
bool isState(std::string_view section) {
    static constexpr std::string_view OTHERS[]{"fate", "login_reward", "strength_buy_times", "daily_times"};
    return section.starts_with("update_") || std::ranges::find(OTHERS, section) != std::end(OTHERS);
}
}

/// Only silent replies lose more than the player's record: who asks aloud waits for what he has changed.
Json Connection::withoutOld(int64_t request, Json data, bool isSilent) {
    if (!data.is_object()) return data;
    for (auto section = data.begin(); section != data.end();) {
        // Event levels are told under two names.
        const std::string name = section.key() == "activity_tollgate" ? "update_ac_tollgate" : section.key();
        int64_t& newest = mTold[name];
        const bool isOld = request < newest && (name == "player" || (isSilent && isState(name)));
        newest = std::max(newest, request);
        section = isOld ? data.erase(section) : std::next(section);
    }
    return data;
}

void Connection::request(const std::string& endpoint, const FormFields& fields, OnReply done) {
    if (Session.empty()) return engine().later([=] { done({{}, "HintLogin"}); });
    Request request = gameRequest(endpoint, fields);
    if (!fields.empty()) request.form.add({"ts", ++mCounter});
    send(request, [this, number = ++mSent, done = std::move(done)](const Answer& answer) {
        if (answer.refused() && endsSession(answer.error)) return backToLogin();
        answer.refused() ? done({{}, answer.error})
                         : tell(done, {withoutOld(number, *answer.content, false)});
    });
}

void Connection::doRequestSilently(const std::string& endpoint, const FormFields& fields,
                                   const OnReply& done) {
    const Reply nothing{{}, "HintNetRequestError"};
    if (Session.empty()) return engine().later([=] { done(nothing); });
    const Request request = gameRequest(endpoint, fields);
    post(request, "doRequestWithSilence", [=, this, number = ++mSent](const std::optional<Answer>& answer) {
        if (request.login != mLogins) return;
        if (answer && answer->data.is_null()) return tell(done, {Json::object()});
        answer && answer->content ? tell(done, {withoutOld(number, *answer->content, true)}) : done(nothing);
    });
}

// --- On the way ----------------------------------------------------------------------------------------

std::string Connection::addressOf(const Request& request) const {
    return text(request.server.empty() ? GameUrl : request.server, '/', request.endpoint);
}

void Connection::send(const Request& request, std::function<void(const Answer&)> done) {
    showConnecting();
    const Weak<Node> overlay = mOverlay; // a later scene may have another by then
    post(request, "doRequestWithConnecting", [=, this](const std::optional<Answer>& answer) {
        if (mOverlay == overlay.get()) removeConnecting();
        if (request.login && request.login != mLogins) return;
        // With sound tables the servers inside the game never fail.
        if (answer && answer->error == "HintSystemError" && isInside(addressOf(request)))
            Module::doubtUpdate();
        const Late<> sendAgain{nobody, [=, this] { request.again ? request.again() : send(request, done); }};
        // The game server keeps its first reply, so nothing happens twice. A refusal never has content.
        const bool isDamaged =
            answer
            && (answer->error == "HintInvalidRequest"
                || (answer->refused() ? answer->content.has_value() : !request.entering && !answer->content));
        if (!answer && !request.entering) findGameServer();
        if (!answer || isDamaged) return showMessageRetry(whyLost(addressOf(request)), sendAgain);
        if (request.entering && answer->refused() && answer->error == "HintSystemError")
            return showMessageRetry("HintSystemError", sendAgain);
        done(*answer);
    });
}

void Connection::post(const Request& request, const char* sender,
                      std::function<void(const std::optional<Answer>&)> done) {
    const std::string address = addressOf(request);
    logLine(text("O:", address, ':', request.form.shown));
    const auto take = [=](const std::string& reply) {
        std::optional<Answer> answer;
        if (auto json = parseJson(reply); json && json->is_object()) {
            logLine(text("I:", address, ':', forLog(reply, *json)));
            answer = tryRead<Answer>(*json);
            if (answer) answer->whole = std::move(*json), answer->open(request.entering);
        }
        if (!answer) engine().device.reportError(address, text(engine().clock.seconds(), ':', sender));
        done(answer);
    };
    mTransport(address, request.form.body, take);
}

// --- Overlay -------------------------------------------------------------------------------------------

void Connection::showConnecting() {
    logLine("Show Connecting");
    Node& scene = engine().director.scene();
    if (mOverlay && mOverlay->parent() != &scene) clearConnecting(); // it goes with the old scene
    ++mConnecting;
    if (mOverlay) return;
    mOverlay = makeConnectingLayer();
    mOverlay->onExit([this, layer = mOverlay.get()] {
        if (mOverlay == layer) mOverlay = nullptr, mConnecting = 0;
    });
    scene.add(mOverlay, 2048, 100);
}

void Connection::removeConnecting() {
    logLine("Remove Connecting");
    if (mOverlay && --mConnecting <= 0) clearConnecting();
}

void Connection::clearConnecting() {
    mConnecting = 0;
    if (const Ref<Node> overlay = std::exchange(mOverlay, nullptr)) overlay->remove();
}
