/*
 * Answers what the game asks before play. A "login" is turned into an identity, the identity into
 * an account, which is made when none is found, and the account into a token that goes out with
 * the game server's address. A platform user's name and picture are stored anew at each login,
 * while a guest gets only the token. Other endpoints are answered from the settings alone.
 */
#include "server/LoginServer.h"

#include "server/Items.h"
#include "server/Realm.h"
#include "server/Request.h"
#include "server/Turns.h"

namespace {
constexpr size_t LONGEST_ADDRESS = 300;

// Fills the account in memory only; accountOf() stores it under its identity.
Account newAccount(Realm& realm) {
    const Settings& settings = realm.settings;
    Account account;
    account.uin = realm.accounts.newUin();
    account.uname = text(account.uin);
    account.name = realm.accounts.freeName(realm.random);
    account.gold = settings.startGold;
    account.gem = settings.startDiamonds;
    grant(account, {{"T0101"}, {"T0201"}});
    grant(account, settings.startItems);
    return account;
}

/// The account of a device or of a platform's user; made at its first login.
int64_t accountOf(Realm& realm, const std::string& identity, bool isGuest) {
    if (const auto known = realm.accounts.findIdentity(identity)) return *known;
    if (isGuest && realm.settings.oneDevice)
        if (const auto guest = realm.accounts.adoptGuest(identity)) return *guest;
    const Account account = newAccount(realm);
    realm.accounts.create(identity, account);
    return account.uin;
}

Answer login(Realm& realm, Fields fields) {
    const bool isGuest = fields["tp"] == "0";
    // Guests go by their device, others by their user id. 200 bytes are still accepted, 201 are
    // not.
    const std::string user(fields[isGuest ? "dev" : "id"]);
    if (user.empty() || user.size() > 200) return refuse("HintInvalidParam");
    // There is no platform to ask.
    if (!isGuest && !realm.settings.testPlatform) return refuse("HintLoginError");

    // The prefix keeps both kinds apart: device 42 and user 42 are two identities with two
    // accounts.
    const int64_t uin = accountOf(realm, text(isGuest ? "device " : "user ", user), isGuest);
    if (!isGuest) {
        Account account = *realm.accounts.find(uin);
        account.uname = user;
        const std::string_view picture = fields["avtar"]; // all who see the player load it
        // An address of 301 bytes is dropped whole, since a shortened one would lead nowhere.
        account.avatar = picture.size() <= LONGEST_ADDRESS ? picture : "";
        realm.accounts.save(std::move(account));
    }
    const auto server = object("display_info", object("state", 1), "server_info",
                               object("ip", realm.settings.address, "port", realm.settings.port));
    const std::string token =
        realm.accounts.giveToken(uin, fields["dev"], realm.now, realm.settings.tokenSeconds);
    const auto data =
        object("server_list", std::vector{server}, "login_info", object("uin", uin, "token", token));
    return {object("result", 0, "data", data).text, uin};
}
}

Answer answerLogin(Realm& realm, const std::string& endpoint, const std::string& body) {
    // Names that login() does not read are listed too, because a value runs on until the next
    // listed name: without "friend" here, that field would become part of "name".
    if (endpoint == "login")
        return login(realm,
                     splitFields(body, {"tp", "dev", "plat", "id", "name", "friend", "token", "avtar"}));
    const Settings& settings = realm.settings;
    return {object("result", 0, "code", settings.guests ? 0 : 1, "base_url", settings.updateAddress,
                   "packname", settings.updatePack, "share", settings.sharing)
                .text};
}
