#pragma once
#include "server/Realm.h"

/// What the levels of an account allow and pay, and how they are told to the game.

inline constexpr std::array EVENT_LEVELS{20001, 20002, 21001, 21002, 22001, 22002};

struct TriesLeft {
    int ordinary, extra;
};
/// Those left today. A level without a star takes none: who loses may always try again.
TriesLeft triesLeft(const Account& account, const TollgateRow& row);
int starsOf(const Account& account, int id);
bool isUnlocked(const Account& account, const TollgateRow& row);
/// Some event levels are closed on some days.
bool isOpen(int id, int64_t now);

/// What the victory will drop: items, or "Gold1" to "Gold5".
std::vector<std::string> drawDrops(const TollgateRow& row, bool withTowers, Random& random);
/// An update may have taken it away since.
bool canPay(const std::string& drop);
/// Pays one of them.
Prize pay(Account& account, const std::string& drop, const Settings& settings);
/// Gold, and experience for the player and all that the team wears.
void payVictory(Account& account, const TollgateRow& row);

JsonText levelRecord(const Account& account, int id, int64_t now);
std::vector<JsonText> eventRecords(const Account& account, int64_t now);
/// All levels, as the login tells them.
JsonText stageSection(const Account& account, int64_t now);
/// The three best accounts.
std::vector<JsonText> levelRanking(Realm& realm, int id);
