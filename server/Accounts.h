#pragma once
#include "base/Sqlite.h"
#include "server/Account.h"

class Random;

/// All accounts as they lie on disk, and how players prove which one is theirs.
class Accounts {
public:
    /// Names that it gives are in that language.
    Accounts(Database& file, int computers, std::string language = "CN");

    /// Anybody's, also that of a computer player. Null when there is none; good until the next save.
    const Account* find(int64_t uin);
    void save(Account account);
    int64_t newUin();
    /// Keeps a new account for a device or a user of the platform.
    void create(std::string_view identity, Account account);
    std::optional<int64_t> findIdentity(std::string_view identity) {
        return mIdentity.bind(identity).number();
    }
    /// Gives this identity to the guest who came last; nothing when there is none.
    std::optional<int64_t> adoptGuest(std::string_view identity) { return mAdopt.bind(identity).number(); }
    /// Reads all accounts from disk again; needed after changes were taken back or tables were replaced.
    void forget() { mLoaded.clear(); }

    /// No two players have the same name.
    bool isFree(std::string_view name);
    std::string freeName(Random& random);
    void setName(Account& account, const std::string& name);

    /// A token that lets this device into the account for so many seconds. One that it has not used yet stays
    /// good: the reply that told it may be late. Another device gets one of its own, or the two would share a
    /// session.
    std::string giveToken(int64_t uin, std::string_view device, int64_t now, int seconds);
    std::optional<int64_t> findToken(std::string_view uin, std::string_view token, int64_t now) {
        return mToken.bind(uin, token, now).number();
    }
    /// An account has one session; the one before ends. False when it is the same.
    bool openSession(int64_t uin, const std::string& session);
    void closeSession(int64_t uin) { mCloseSession.bind(uin).run(); }
    std::optional<int64_t> findSession(std::string_view session) { return mSession.bind(session).number(); }

private:
    struct Loaded {
        std::string data;
        Account account;
        uint64_t used = 0; ///< when it was asked for last
    };
    /// Half of those in memory.
    void forgetOldest();

    const int mComputers;
    const std::string mLanguage;
    Statement mIdentity, mAdopt, mNewest, mCreate, mLoad, mSave, mNamed, mSetName, mSetToken, mToken, mGiven,
        mSetSession, mCloseSession, mSession;
    std::unordered_map<int64_t, Loaded> mLoaded;
    uint64_t mUses = 0;
};

/// The session that a token opens: the same one when the login is repeated.
std::string sessionOf(std::string_view token);
