#pragma once
#include "server/Realm.h"

/// The armies of an account in PVP battles. Every tower leads one, and five of them fight.

/// What a player sends to choose five towers.
struct TeamOrder {
    std::vector<std::string> team = field("team");
};
bool isTeamOfFive(const Account& account, std::vector<std::string> team);

/// The towers that fight, in order. Until the player has chosen them it is the team.
std::vector<const OwnedTower*> legionOf(const Account& account);
int corpsLevel(const Account& account, const OwnedTower& tower);
int64_t might(const Account& account);

/// What decides battles: besides the might that players see also the lords and what they wear.
int64_t trueMight(const Account& account);
/// Whether a legion can win against that other one at all.
bool canBeat(const Account& legion, const Account& other);

JsonText lordRecord(const Account& account, const OwnedTower& tower);
/// The five lords that fight.
std::vector<JsonText> formation(const Account& account);
/// One side of a battle.
JsonText battleSide(const Account& account, int64_t rank, int64_t lastRank);
