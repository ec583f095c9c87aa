#include "server/Sections.h"

#include "server/Deeds.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/Shop.h"
#include "server/Turns.h"

#include <set>

namespace {
std::vector<JsonText> items(const Account& account, const Account* before, PrizeKind kind) {
    std::vector<JsonText> maps;
    for (const auto& [id, count] : account.items)
        if ((before ? held(*before, id) != count : count > 0) && kindOf(id) == kind)
            maps.push_back(object(id, count));
    return maps;
}

/// What the bag has gained and lost. A piece that has changed is gained under its old uuid.
JsonText equipmentChanges(const Account& account, const Account& before) {
    std::map<std::string_view, const OwnedPiece*> old;
    for (const OwnedPiece& piece : before.equipment) old[piece.uuid] = &piece;
    std::vector<OwnedPiece> added;
    for (const OwnedPiece& piece : account.equipment) {
        const auto same = old.find(piece.uuid);
        if (same == old.end() || *same->second != piece) added.push_back(piece);
        if (same != old.end()) old.erase(same);
    }
    std::vector<std::string_view> removed;
    for (const auto& [uuid, piece] : old) removed.push_back(uuid);
    return object("add", added, "del", removed);
}
}

JsonText playerSection(const Account& account, int64_t now) {
    const StaminaGift gift = staminaGift(account, now);
    return object("gold", account.gold, "gem", account.gem, "strength", account.strength, "strength_cd",
                  secondsToStamina(account, now), "exp", account.exp, "energy_status", gift.ready,
                  "energy_time", std::clamp<int64_t>(gift.change - now, 1, INT_MAX), "dis_name", account.name,
                  "icon", account.icon, "uname", account.uname);
}

std::vector<JsonText> teamSection(const Account& account) {
    std::vector<JsonText> team;
    for (const std::string& id : account.team) team.push_back(object("pos", team.size() + 1, "id", id));
    return team;
}

std::vector<JsonText> missionList(const Account& account, int64_t day, const Account* before) {
    std::vector<JsonText> list;
    for (const TaskRow& row : tables().TaskCsv) {
        const TaskProgress& task = account.tasks.get(row.TaskID);
        if ((before && task == before->tasks.get(row.TaskID)) || !isOn(row, day)) continue;
        list.push_back(
            object(text(row.TaskID), std::tuple(task.progress, row.TaskSystem, statusOf(account, row),
                                                task.progress >= row.Condition1)));
    }
    return list;
}

JsonText activitySection(const Account& account) {
    std::vector<JsonText> chests;
    for (const ActiveRewardRow& row : tables().ActiveRewardCsv) {
        const int points = std::stoi(row.ActivePoint);
        chests.push_back(object("id", points, "status", chestStatus(account, points)));
    }
    return object("activity_value", activityPoints(account), "reward_list", chests);
}

std::vector<JsonText> achievementSection(const Account& account, const Account* before) {
    std::vector<JsonText> groups;
    for (const AchievementRow& row : tables().AchievementCsv) {
        const AchievementProgress& group = account.achievements.get(row.GroupID);
        if (before && group == before->achievements.get(row.GroupID)) continue;
        if (row.Level == 1) groups.push_back(object("group_id", row.GroupID));
        const int count = group.counts.at(size_t(row.Level) - 1);
        groups.back().add(text(row.Level), object(row.AchievementID, std::tuple(count, row.Condition1, count,
                                                                                statusOf(account, row))));
    }
    return groups;
}

std::vector<JsonText> shopSection(const Realm& realm, const Account& account) {
    std::vector<JsonText> stock;
    for (const auto* shop : {&tables().NormalShop, &tables().SalesShop, &tables().GiftPackCsv})
        for (const GoodsRow& row : *shop)
            if (const auto left = stockOf(realm, account, row))
                stock.push_back(object("id", row.ID, "remain_count", *left));
    return stock;
}

JsonText backpackSection(const Account& account, const Account* before) {
    JsonText bag = object("property", items(account, before, PrizeKind::Tool), "tower_piece",
                          items(account, before, PrizeKind::TowerPieces), "material",
                          items(account, before, PrizeKind::Material));
    if (!before)
        bag.add("equipment", account.equipment);
    else if (account.equipment != before->equipment)
        bag.add("equipment", equipmentChanges(account, *before));
    return bag;
}

void addChanges(JsonText& reply, const Realm& realm, const Account& before, Account& account, int level) {
    reply.add("player", playerSection(account, realm.now));
    // A new day changes what nobody has touched.
    const int64_t day = dayNumber(realm.now, MORNING);
    const bool isNewDay = std::exchange(account.toldDay, day) != day;
    std::vector<JsonText> levels, events;
    for (const auto& [id, progress] : account.levels)
        if ((isNewDay || id == level || progress != before.levels.get(id)) && tables().TollgateScv.find(id))
            (isEventLevel(id) ? events : levels).push_back(levelRecord(account, id, realm.now));
    if (!levels.empty()) reply.add("update_tollgate", levels);
    if (!events.empty()) reply.add("update_ac_tollgate", events);
    if (account.items != before.items || account.equipment != before.equipment)
        reply.add("update_backpack", backpackSection(account, &before));
    if (isNewDay || account.tasks != before.tasks || account.chests != before.chests)
        reply.add("update_mission",
                  object("mission_list", missionList(account, realm.today, isNewDay ? nullptr : &before),
                         "activity", activitySection(account)));
    if (account.achievements != before.achievements)
        reply.add("update_achievement", achievementSection(account, &before));
    if (account.bought != before.bought) reply.add("update_shop", shopSection(realm, account));
    if (account.towers != before.towers || account.team != before.team) {
        std::vector<OwnedTower> changed;
        for (const OwnedTower& tower : account.towers)
            if (std::ranges::find(before.towers, tower) == before.towers.end()) changed.push_back(tower);
        reply.add("update_tower", changed, "update_tower_team", teamSection(account));
    }
}

std::vector<std::string> completeBonds(const Account& account) {
    // A piece fits one character only, so it does not matter who wears it.
    std::set<std::string_view> owned{""};
    for (const OwnedTower& tower : account.towers) {
        owned.insert(tower.row().Prototype);
        for (const OwnedPiece& piece : tower.equipment) owned.insert(piece.row().EquipProto);
    }
    const auto isOwned = [&](const std::string& prototype) { return owned.contains(prototype); };
    std::vector<std::string> bonds;
    for (const FateRow& bond : tables().fateCsv)
        if (std::ranges::all_of(bond.Tower, isOwned) && std::ranges::all_of(bond.Equip, isOwned))
            bonds.push_back(bond.ID);
    return bonds;
}

void addBonds(JsonText& reply, Account& account) {
    std::vector<std::string> news;
    for (std::string& bond : completeBonds(account))
        if (std::ranges::find(account.bonds, bond) == account.bonds.end()) news.push_back(std::move(bond));
    account.bonds.insert(account.bonds.end(), news.begin(), news.end());
    reply.add("update_fate", news);
}
