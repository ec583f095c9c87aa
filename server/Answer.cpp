#include "server/Answer.h"

#include "base/Digest.h"
#include "base/Log.h"
#include "server/LoginServer.h"
#include "server/Sections.h"
#include "server/Turns.h"
#include "server/endpoints/Endpoint.h"

#include <sqlite3.h>

namespace {
/// Takes back what was done to the file during its life, unless it is kept.
struct Attempt {
    explicit Attempt(Realm& realm) : statements(realm.attempt) { statements.begin.run(); }
    ~Attempt() {
        try {
            if (!kept) statements.undo.run();
            statements.end.run();
        } catch (const std::exception&) {} // the whole transaction is gone already
    }
    AttemptStatements& statements;
    bool kept = false;
};

const Endpoint* findEndpoint(const std::string& name) {
    static const auto all = [] {
        std::map<std::string, Endpoint> map;
        for (const auto& group :
             {accountEndpoints(), battleEndpoints(), levelEndpoints(), shopEndpoints(), orderEndpoints(),
              mailEndpoints(), rewardEndpoints(), towerEndpoints(), equipmentEndpoints(), legionEndpoints()})
            for (const Endpoint& endpoint : group) map.emplace(endpoint.name, endpoint);
        return map;
    }();
    const auto found = all.find(name);
    return found == all.end() ? nullptr : &found->second;
}

bool isUtf8(const std::string& body) {
    return std::ranges::all_of(body, [](char c) { return uint8_t(c) < 0x80; })
           || decodeUtf8(body).find(U'\uFFFD') == std::u32string::npos;
}

/// Works on a copy of the account, which replaces it in the end. The reply surely arrives if the game can
/// have it again.
Answer run(Realm& realm, const Endpoint& endpoint, const Fields& fields, int64_t uin, bool arrives) {
    Attempt attempt(realm);
    const Account& before = *realm.accounts.find(uin);
    Account account = before;
    turnClocks(realm, account);
    ServerCall call{realm, account};
    if (const Refusal refusal = endpoint.run(call, fields)) return refuse(refusal, uin);

    count(account, call.deeds, realm.today);
    regainStamina(account, realm.now); // what was spent begins to come back
    const Tells tells = endpoint.tells;
    if (tells == Tells::Player) call.reply.add("player", playerSection(account, realm.now));
    if (tells >= Tells::Changes) addChanges(call.reply, realm, before, account, call.deeds);
    if (tells == Tells::Bonds) addBonds(call.reply, account, arrives);
    const bool isTold = tells == Tells::Player || (tells >= Tells::Changes && arrives);
    account.owed = isTold ? 0 : account.owed | changedSections(before, account);
    realm.accounts.save(std::move(account));
    attempt.kept = true;

    const std::string& data = call.reply.text;
    return {object("result", 0, "data", data, "sign", md5(data)).text, uin};
}

/// The game sends a request again, unchanged, when the reply is lost. It gets the first reply then.
Answer runOnce(Realm& realm, const Endpoint& endpoint, const Fields& fields, int64_t uin,
               const SignedRequest& request) {
    if (!request.counter) return run(realm, endpoint, fields, uin, false);
    if (const auto reply = realm.replies.find(uin, *request.counter))
        return reply->digest == request.digest ? Answer{reply->text, uin} : refuse("HintRepeatRequest", uin);

    const int changes = sqlite3_total_changes(realm.file);
    Answer answer = run(realm, endpoint, fields, uin, true);
    // Whatever only reads may read again. What found nothing to change may find something later.
    if (answer.refusal || endpoint.tells >= Tells::Changes || sqlite3_total_changes(realm.file) != changes)
        realm.replies.add(uin, *request.counter, {std::string(request.digest), answer.text}, realm.today);
    return answer;
}

Answer answerGame(Realm& realm, const std::string& name, const std::string& body) {
    const std::optional<SignedRequest> request = parseRequest(body);
    const Endpoint* const endpoint = findEndpoint(name);
    if (!request || !endpoint) return refuse("HintInvalidRequest");
    std::vector<const char*> names = endpoint->fields;
    names.push_back("session_id");
    Fields fields = splitFields(request->text, names);
    if (name == "login") {
        const std::optional<int64_t> uin =
            realm.accounts.findToken(fields["uin"], fields["token"], realm.now);
        return uin ? run(realm, *endpoint, fields, *uin, false) : refuse("HintLoginError");
    }
    const std::string_view session = fields["session_id"]; // unknown fields may follow
    const std::optional<int64_t> uin = realm.accounts.findSession(session.substr(0, session.find('&')));
    const bool isBare = request->text == body; // without fields
    if (uin && !isBare && !request->counter && endpoint->counter == Counter::Needed)
        return refuse("HintInvalidRequest", *uin);
    return uin ? runOnce(realm, *endpoint, fields, *uin, *request) : refuse("HintReLogin");
}
}

Answer refuse(const char* key, int64_t uin) { return {object("result", 1, "error", key).text, uin, key}; }

Answer answer(Realm& realm, const std::string& endpoint, const std::string& body) {
    try {
        if (!isUtf8(body)) return refuse("HintInvalidRequest");
        // Both servers have a "login".
        if (endpoint != "check_version" && !body.starts_with("tp=")) return answerGame(realm, endpoint, body);
        Attempt attempt(realm);
        const Answer answer = answerLogin(realm, endpoint, body);
        attempt.kept = !answer.refusal;
        return answer;
    } catch (const std::exception& error) {
        if (sqlite3_get_autocommit(realm.file)) throw; // the transaction of all requests is gone
        logLine(endpoint, error.what());
        realm.accounts.forget();
        return refuse("HintSystemError");
    }
}
