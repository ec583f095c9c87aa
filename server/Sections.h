#pragma once
#include "server/Realm.h"

/// What the game is told of an account. Sections hold new totals and whole records, never differences.

JsonText playerSection(const Account& account, int64_t now);
std::vector<JsonText> teamSection(const Account& account);
JsonText activitySection(const Account& account);
std::vector<JsonText> shopSection(const Realm& realm, const Account& account);

/// With an earlier state, only what has changed since.
std::vector<JsonText> missionList(const Account& account, int64_t day, const Account* before = nullptr);
JsonText backpackSection(const Account& account, const Account* before = nullptr);
std::vector<JsonText> achievementSection(const Account& account, const Account* before = nullptr);

/// Adds the player and every section in which the account differs from what it was. The record of this level
/// is always told; 0 is none.
void addChanges(JsonText& reply, const Realm& realm, const Account& before, Account& account, int level);

/// Adds the bonds that are complete and that the game does not know yet.
void addBonds(JsonText& reply, Account& account);
std::vector<std::string> completeBonds(const Account& account);
