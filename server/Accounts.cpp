/*
 * Keeps accounts in memory in front of a database table that stores them as JSON text. find()
 * takes an account from memory, makes it if the number belongs to a computer player, or reads it
 * and sorts out what the tables do not know; save() writes it back only when its text has changed
 * or is not in memory. Identity, name, token and session have columns of their own, which prepared
 * statements search and set apart from the JSON.
 */
#include "server/Accounts.h"

#include "base/Digest.h"
#include "base/Random.h"
#include "server/Computers.h"

namespace {
constexpr size_t MOST_LOADED = 5000; ///< of 40 KB each

template <class Things, class Known> void sortOut(Things& things, Things& lost, Known known) {
    // All go into one list and are divided again in their order: with A and B known, [A, X] and
    // lost [B, Y] become [A, B] and [X, Y]. The unknown are copied out before the erase, which
    // makes firstLost invalid.
    things.insert(things.end(), lost.begin(), lost.end());
    const auto firstLost = std::stable_partition(things.begin(), things.end(), known);
    lost.assign(firstLost, things.end());
    things.erase(firstLost, things.end());
}

/// Puts aside what the tables do not know, and takes back what they know again.
void sortOut(Account& account) {
    const Tables& all = tables();
    const auto isKnown = [&](const OwnedPiece& piece) { return all.EquipCsv.find(piece.id) != nullptr; };
    const auto restore = [&](OwnedPiece& piece) {
        if (const std::string& lost = account.lostWorn.get(piece.uuid); !lost.empty()) piece.id = lost;
        std::erase_if(account.lostWorn, [&](const auto& each) { return each.first == piece.uuid; });
    };
    // Unworn pieces may have come off a tower while something stood in for them, so they too get
    // their true ids, and that before they are sorted.
    std::ranges::for_each(account.equipment, restore);
    sortOut(account.equipment, account.lostEquipment, isKnown);
    sortOut(account.towers, account.lostTowers,
            [&](const OwnedTower& tower) { return all.TowerCsv.find(tower.no) != nullptr; });
    for (OwnedTower& tower : account.towers)
        for (size_t slot = 0; slot < 3; ++slot) {
            OwnedPiece& piece = tower.equipment[slot];
            restore(piece);
            if (isKnown(piece)) continue;
            // Noted again at each load while the id stays unknown, since restore() has just
            // removed the note.
            account.lostWorn[piece.uuid] = piece.id;
            piece.id = tower.row().BaseEquip[slot];
        }
    std::erase_if(account.team, [&](const std::string& id) { return !account.tower(id); });
    // Fills the team up to five on each load, even when nothing was lost.
    for (const OwnedTower& tower : account.towers)
        if (account.team.size() < 5 && std::ranges::find(account.team, tower.id) == account.team.end())
            account.team.push_back(tower.id);
    if (std::ranges::any_of(account.legion, [&](const std::string& id) { return !account.tower(id); }))
        account.legion.clear();
}
}

Accounts::Accounts(Database& file, int computers, std::string language)
    : mComputers(computers), mLanguage(std::move(language)),
      mIdentity(file.prepare("SELECT uin FROM account WHERE identity = ?")),
      mAdopt(file.prepare("UPDATE account SET identity = ? WHERE uin = (SELECT uin FROM account "
                          "WHERE identity LIKE 'device %' ORDER BY tokenEnd DESC LIMIT 1) RETURNING uin")),
      mNewest(file.prepare("SELECT max(uin) FROM account")),
      mCreate(file.prepare("INSERT INTO account (uin, identity, name) VALUES (?, ?, ?)")),
      mLoad(file.prepare("SELECT data FROM account WHERE uin = ?")),
      mSave(file.prepare("UPDATE account SET data = ? WHERE uin = ?")),
      mNamed(file.prepare("SELECT uin FROM account WHERE name = ?")),
      mSetName(file.prepare("UPDATE account SET name = ? WHERE uin = ?")),
      mSetToken(file.prepare("UPDATE account SET token = ?, tokenEnd = ? WHERE uin = ?")),
      mToken(file.prepare(
          "SELECT uin FROM account WHERE uin = CAST(? AS INTEGER) AND token = ? AND tokenEnd > ?")),
      mGiven(file.prepare("SELECT token, session FROM account WHERE uin = ? AND tokenEnd > ?")),
      mSetSession(file.prepare("UPDATE account SET session = ? WHERE uin = ?")),
      mCloseSession(file.prepare("UPDATE account SET session = NULL WHERE uin = ?")),
      mSession(file.prepare("SELECT uin FROM account WHERE session = ?")) {}

void Accounts::create(std::string_view identity, Account account) {
    // The row must exist first, since save() only updates.
    mCreate.bind(account.uin, identity, account.name).run();
    save(std::move(account));
}

// An empty table gives FIRST_ACCOUNT. The number is not reserved until create() has run.
int64_t Accounts::newUin() { return std::max(mNewest.number().value_or(0), FIRST_ACCOUNT - 1) + 1; }

// The pointer lasts until a save(), which may forget or replace the entry.
const Account* Accounts::find(int64_t uin) {
    if (const auto known = mLoaded.find(uin); known != mLoaded.end()) {
        known->second.used = ++mUses;
        return &known->second.account;
    }
    Loaded loaded;
    if (uin >= 1 && uin <= mComputers) {
        loaded.account = computerPlayer(int(uin), mComputers, mLanguage);
    } else {
        mLoad.bind(uin);
        while (mLoad.next()) loaded.data = mLoad.text(0);
        if (loaded.data.empty()) return nullptr;
        // data stays as it was stored, so if sortOut() changes the account, the next save() sees a
        // difference and writes.
        loaded.account = read<Account>(Json::parse(loaded.data));
        sortOut(loaded.account);
    }
    loaded.used = ++mUses;
    return &mLoaded.emplace(uin, std::move(loaded)).first->second.account;
}

void Accounts::save(Account account) {
    if (mLoaded.size() >= MOST_LOADED) forgetOldest(); // also when somebody has only looked at others
    std::string data = toJson(account);
    if (const auto known = mLoaded.find(account.uin); known != mLoaded.end() && known->second.data == data)
        return;
    mSave.bind(data, account.uin).run();
    const int64_t uin = account.uin;
    mLoaded.insert_or_assign(uin, Loaded{std::move(data), std::move(account), ++mUses});
}

void Accounts::forgetOldest() {
    std::vector<uint64_t> uses;
    for (const auto& [uin, loaded] : mLoaded) uses.push_back(loaded.used);
    // Each use has its own number, so the median splits exactly: of 5000, the 2500 used longest
    // ago go. The list must not be empty; save() calls this only when many are loaded.
    const auto middle = uses.begin() + int64_t(uses.size() / 2);
    std::ranges::nth_element(uses, middle);
    std::erase_if(mLoaded, [=](const auto& each) { return each.second.used < *middle; });
}

bool Accounts::isFree(std::string_view name) {
    return !mNamed.bind(name).number() && !isComputerName(name, mComputers, mLanguage);
}

std::string Accounts::freeName(Random& random) {
    for (int tries = 0; tries < 20; ++tries)
        if (std::string name = randomName(random, mComputers, mLanguage); !mNamed.bind(name).number())
            return name;
    for (;;) // the words are used up
        if (std::string name = text("P", random.range(1'000'000, 9'999'999)); !mNamed.bind(name).number())
            return name;
}

void Accounts::setName(Account& account, const std::string& name) {
    // The name in the JSON changes only with a later save(); the column, which isFree() searches,
    // changes at once.
    account.name = name;
    mSetName.bind(name, account.uin).run();
}

std::string Accounts::giveToken(int64_t uin, std::string_view device, int64_t now, int seconds) {
    const std::string mark = md5(device).substr(0, 8);
    std::string token = randomToken() + mark;
    // A device that asks again before its token has opened a session gets the same one back, with
    // a new end; otherwise the new token replaces the old. The mark at the end of a token tells
    // the device.
    mGiven.bind(uin, now);
    while (mGiven.next())
        if (const std::string given = mGiven.text(0);
            given.ends_with(mark) && mGiven.text(1) != sessionOf(given))
            token = given;
    mSetToken.bind(token, now + seconds, uin).run();
    return token;
}

bool Accounts::openSession(int64_t uin, const std::string& session) {
    // False means that the session was open already. An account has one at a time, so a new one
    // ends the one before.
    if (findSession(session) == uin) return false;
    mSetSession.bind(session, uin).run();
    return true;
}

std::string sessionOf(std::string_view token) { return md5(text("session ", token)); }
