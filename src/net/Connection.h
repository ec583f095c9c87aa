#pragma once
#include "engine/Late.h"
#include "src/net/ThirdParty.h"

class LocalServer;

struct Reply;
using OnReply = Late<const Reply&>;

/// A field of a request. Lists and maps go as JSON.
struct FormField {
    FormField(const char* fieldName, std::string text) : name(fieldName), value(std::move(text)) {}
    FormField(const char* fieldName, int64_t number) : name(fieldName), value(std::to_string(number)) {}
    FormField(const char* fieldName, const Json& json);
    const char* name;
    std::string value;
};
using FormFields = std::vector<FormField>;

/// The way to the login server and the game server: requests, their signatures and repetitions, and who is
/// logged in. The functions for each endpoint are in Endpoints.h.
///
/// A request is answered once, in a later step. While it is on its way an overlay keeps touches off; when it
/// gets lost the player may send it again, and the game server does not execute it twice. Only what comes
/// after a new login is never answered.
class Connection {
public:
    /// Posts a body and answers the reply in a later step, an empty one when none came. Addresses below
    /// "local/" are those of the servers inside the game.
    using Transport = std::function<void(const std::string& address, const std::string& body,
                                         std::function<void(const std::string& reply)> done)>;

    explicit Connection(Transport transport = {});
    ~Connection();

    // --- Login -----------------------------------------------------------------------------------------

    /// Asks the login server whether this version may play. The data has `code`, `base_url` and `packname`.
    void checkDevice(OnReply done);
    /// Logs in on both servers, as a guest or with an account of the platform. The data is that of the game
    /// server's reply. Whatever was still on its way for an earlier login is forgotten.
    void Login(OnReply done) { logIn({}, std::move(done)); }
    void Login(const PlatformAccount& account, OnReply done) { logIn(account, std::move(done)); }
    /// Ends the session: nothing that was asked in it is answered any more.
    void logOut();

    std::string GameUrl; ///< of the game server; empty until the login server has named one
    int64_t Uin = 0;     ///< number of the account
    std::string Session; ///< empty until the game server has let the player in
    ThirdParty thirdParty;
    /// The name of the platform or the player's own, or else the number of the account.
    std::string getDisplayName() const;

    // --- Requests to the game server -------------------------------------------------------------------

    void request(const std::string& endpoint, const FormFields& fields, OnReply done);
    /// The same without overlay, retry and return to the login. Without a reply there is an error, but a
    /// refusal is an empty map.
    void doRequestSilently(const std::string& endpoint, const FormFields& fields, const OnReply& done = {});

    // --- Overlay ---------------------------------------------------------------------------------------

    /// Keeps touches off the running scene until it has been removed as often as it was shown. After a second
    /// it darkens the scene a little and shows that something is going on.
    void showConnecting();
    void removeConnecting();
    /// Removes it however often it was shown.
    void clearConnecting();
    bool isConnecting() const { return bool(mOverlay); }

private:
    /// Asks the servers inside the game. When they cannot start, the player hears why and may try again.
    void postLocal(const std::string& endpoint, const std::string& body,
                   const std::function<void(const std::string& reply)>& done);

    /// The text of a request, and the same for the log, where what would open the account is masked.
    struct Form {
        std::string body, shown;
        void add(const FormField& field);
    };
    /// Kept whole, since a lost one is sent again as it was.
    struct Request {
        std::string endpoint;
        std::string server = {}; ///< its address; empty for the game server, wherever that is by then
        int login = 0; ///< the login that it belongs to; 0 for the version check, which belongs to none
        bool entering = false; ///< one of those that lead to a session
        Form form = {};
        std::function<void()> again = {}; ///< what the player's retry does, if not the same once more
    };
    struct Answer;

    void logIn(const PlatformAccount& account, OnReply done);
    void joinServer(const std::string& token, const PlatformAccount& account, OnReply done);
    /// Asks the login server for it again, in the background: it may have moved since the login.
    void findGameServer();
    Request gameRequest(const std::string& endpoint, const FormFields& fields) const;
    std::string addressOf(const Request& request) const;
    void send(const Request& request, std::function<void(const Answer&)> done);
    void post(const Request& request, const char* sender,
              std::function<void(const std::optional<Answer>&)> done);

    /// What a reply tells, less what a later request has told already.
    Json withoutOld(int64_t request, Json data, bool isSilent);

    Transport mTransport;
    std::unique_ptr<LocalServer> mLocal;  ///< made for the first request
    Request mEntrance;                    ///< the last login, as the login server was asked for it
    int64_t mCounter;                     ///< of requests; two with the same number are one that was repeated
    int64_t mSent = 0;                    ///< requests to the game server
    std::map<std::string, int64_t> mTold; ///< the last of them that has told of each section
    int mLogins = 1;                      ///< number of the present login
    Ref<Node> mOverlay;
    int mConnecting = 0; ///< how often the overlay was shown
};

/// The channel and version of this build: "appstore-1.0.3".
std::string versionText();
