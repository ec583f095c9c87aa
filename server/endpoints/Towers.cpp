/*
 * Changes the towers of a player: the team, levels, worn equipment, grade and new towers made from
 * material. Levels are bought through raise, which takes the gold and adds the levels but checks
 * no limit, so its callers compare with the player's level first. Other changes follow the same
 * order of check, payment and change.
 */
#include "server/Armies.h"
#include "server/endpoints/Endpoint.h"
#include "tables/Lessons.h"

namespace {
int levelOf(const Account& account) { return playerLevel(int(account.exp)).level; }

Refusal updateTowerTeam(ServerCall& call, const TeamOrder& order) {
    if (!isTeamOfFive(call.account, order.team)) return "HintTowerPosError";
    call.account.team = order.team;
    return nullptr;
}

/// Buys levels for gold, all of them or none.
Refusal raise(ServerCall& call, OwnedTower& tower, int levels) {
    int64_t cost = 0;
    // Each level is priced by the one it starts from: three levels from 10 cost the prices of 10,
    // 11 and 12. The sum is paid at once, which is why a lack of gold leaves the level untouched.
    for (int i = 0; i < levels; ++i) cost += getUpgradeCost(tower.lvl + i);
    if (const Refusal refusal = take(call.account, {"gold", cost})) return refusal;
    tower.lvl += levels;
    call.deeds.levelsBought += levels;
    return nullptr;
}

Refusal upgradeCharacter(ServerCall& call, const std::string& id, int count) {
    OwnedTower* const tower = call.account.tower(id);
    if (!tower) return "HintTowerNotExist";
    // Bounding the count first keeps the sums below small, however large the number in the request
    // is.
    if (count < 1 || count > highestLevel()) return "HintInvalidParam";
    if (tower->lvl + count > highestLevel()) return "HintCharacterFullLevel1";
    // A tower can't get ahead of the level that the player's own experience gives.
    if (tower->lvl + count > levelOf(call.account)) return "HintCharacterUpgrade";
    if (const Refusal refusal = raise(call, *tower, count)) return refusal;
    call.account.steps[Lessons::keyOf(Lessons::LevelUp)] = 1;
    return nullptr;
}

/// Puts on every better piece of the bag and then buys all levels that can be had.
Refusal autoOneCharacter(ServerCall& call, const std::string& id) {
    OwnedTower* const tower = call.account.tower(id);
    if (!tower) return "HintTowerNotExist";
    for (OwnedPiece& worn : tower->equipment)
        for (OwnedPiece& stored : call.account.equipment) {
            // Read again in each round, because a swap changes which piece is worn.
            const EquipRow &now = worn.row(), &other = stored.row();
            if (other.Class != now.Class || other.Slot != now.Slot) continue;
            // The swap puts the old piece into the place of the new one in the bag, so nothing is
            // lost. Going through the whole bag leaves the best piece of that class and slot on
            // the tower; at equal rank the worn one stays.
            if (other.rank(stored.level()) > now.rank(worn.level())) std::swap(worn, stored);
        }
    // Buys one level at a time until the player's level is reached or the gold runs out. That last
    // refusal is the normal end and is not reported.
    while (tower->lvl < levelOf(call.account) && !raise(call, *tower, 1)) {}
    return nullptr;
}

/// The tower stays the same one, with its level and equipment.
Refusal advanceCharacter(ServerCall& call, const std::string& id) {
    OwnedTower* const tower = call.account.tower(id);
    if (!tower) return "HintTowerNotExist";
    const TowerRow& row = tower->row();
    // The last grade names no tower that is in the table.
    if (!tables().TowerCsv.find(row.UpgradeTower)) return "HintCharacterFullGrade";
    if (const Refusal refusal = take(call.account, {row.UpgradeMaterial, row.UpgradeMaterialNumbers}))
        return refusal;
    tower->no = row.UpgradeTower;
    ++call.deeds.advances;
    return nullptr;
}

Refusal composeCharacter(ServerCall& call, const std::string& no) {
    const TowerRow* const row = tables().TowerCsv.find(no);
    // Only the basic form, which is its own prototype, can be made; higher grades are reached by
    // advancing.
    if (!row || row->Prototype != no) return "HintInvalidParam";
    if (call.account.hasHero(row->Type)) return "HintInvalidOperation";
    // Uses the same material as advancing, but in the amount of MadeUp.
    if (const Refusal refusal = take(call.account, {row->UpgradeMaterial, row->MadeUp})) return refusal;
    grant(call.account, {no});
    return nullptr;
}
}

std::vector<Endpoint> towerEndpoints() {
    return {
        {"update_tower_team", Tells::Changes, updateTowerTeam, {"tower_team"}},
        {"upgrade_character", Tells::Changes, upgradeCharacter, {"id", "count"}},
        {"auto_one_character", Tells::Changes, autoOneCharacter, {"id"}},
        {"advance_character", Tells::Changes, advanceCharacter, {"id"}},
        {"compose_character", Tells::Changes, composeCharacter, {"object_id"}},
    };
}
