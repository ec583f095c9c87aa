#pragma once
#include "server/Deeds.h"
#include "server/Realm.h"

/// What the game is told of an account. Sections hold new totals and whole records, never differences.

/// Parts of an account of which the game keeps a copy. A reply tells those that have changed. Until the game
/// has certainly heard of it, they are told again, whole: it throws some replies away, and loses others.
struct Section {
    enum : unsigned { // as they are stored in accounts
        Levels = 1,
        Bag = 2,
        Tasks = 4,
        Achievements = 8,
        Stock = 16,
        Towers = 32,
        StaminaBought = 64,
        LoginReward = 128,
        Legion = 256,
    };
};

/// Those in which two states of an account differ.
unsigned changedSections(const Account& before, const Account& account);

JsonText playerSection(const Account& account, int64_t now);
std::vector<JsonText> teamSection(const Account& account);
JsonText activitySection(const Account& account);
std::vector<JsonText> shopSection(const Realm& realm, const Account& account);
JsonText loginSection(const Account& account);
JsonText backpackSection(const Account& account);

/// With an earlier state, only what has changed since.
std::vector<JsonText> missionList(const Account& account, int64_t day, const Account* before = nullptr);
std::vector<JsonText> achievementSection(const Account& account, const Account* before = nullptr);

/// Adds the player, every section in which the account differs from what it was, and those that are owed.
/// What these deeds are about is always told.
void addChanges(JsonText& reply, const Realm& realm, const Account& before, const Account& account,
                const Deeds& deeds);

/// Adds the bonds that are complete and that the game does not know yet. It does from now on if the reply
/// will reach it.
void addBonds(JsonText& reply, Account& account, bool arrives);
std::vector<std::string> completeBonds(const Account& account);
