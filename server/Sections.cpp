/*
 * Turns an account into the JSON sections that the game knows, either whole or as the difference
 * between the account before and after a request. addChanges() leads: it compares both states,
 * adds the sections that the account is owed, and calls the builders for those. A builder that
 * takes the earlier account leaves out what is unchanged, and one that gets a null pointer for it
 * tells everything. Bonds are worked out anew from the towers and what they wear.
 */
#include "server/Sections.h"

#include "server/Deeds.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/Shop.h"
#include "server/Turns.h"

#include <set>

namespace {
std::vector<JsonText> items(const Account& account, PrizeKind kind, auto isTold) {
    std::vector<JsonText> maps;
    for (const auto& [id, count] : account.items)
        if (kindOf(id) == kind && isTold(id, count)) maps.push_back(object(id, count));
    return maps;
}

// The three lists are there even when they are empty, and the filter is the same for each.
JsonText itemSections(const Account& account, auto isTold) {
    return object("property", items(account, PrizeKind::Tool, isTold), "tower_piece",
                  items(account, PrizeKind::TowerPieces, isTold), "material",
                  items(account, PrizeKind::Material, isTold));
}

/// What the bag has gained and lost, or with all that it holds. A piece that has changed is gained under its
/// old uuid.
JsonText bagChanges(const Account& account, const Account& before, bool all) {
    // Goes through the items of the present account, so one that was used up is told as 0 while
    // its entry is still there.
    JsonText bag = itemSections(
        account, [&](const std::string& id, int64_t count) { return all || held(before, id) != count; });
    // The keys are views of the uuids in the earlier account, which stays untouched meanwhile.
    std::map<std::string_view, const OwnedPiece*> old;
    for (const OwnedPiece& piece : before.equipment) old[piece.uuid] = &piece;
    std::vector<OwnedPiece> added;
    for (const OwnedPiece& piece : account.equipment) {
        const auto same = old.find(piece.uuid);
        if (all || same == old.end() || *same->second != piece) added.push_back(piece);
        // Whatever is still in the map after the loop is gone from the bag. With a and b before,
        // and a and c now, c is added and b is left over as removed.
        if (same != old.end()) old.erase(same);
    }
    std::vector<std::string_view> removed;
    for (const auto& [uuid, piece] : old) removed.push_back(uuid);
    // The "equipment" part is left out when no piece has come, gone or changed.
    if (!added.empty() || !removed.empty()) bag.add("equipment", object("add", added, "del", removed));
    return bag;
}
}

// Gives one bit for each section that differs. Several members may stand for one section, and a
// single difference among them is enough. A new member of Account that the game must hear about
// needs a place here.
unsigned changedSections(const Account& before, const Account& account) {
    unsigned changed = 0;
    const auto compare = [&](unsigned section, auto... members) {
        if (((before.*members != account.*members) || ...)) changed |= section;
    };
    compare(Section::Levels, &Account::levels);
    compare(Section::Bag, &Account::items, &Account::equipment);
    compare(Section::Tasks, &Account::tasks, &Account::chests);
    compare(Section::Achievements, &Account::achievements);
    compare(Section::Stock, &Account::bought);
    compare(Section::Towers, &Account::towers, &Account::team);
    compare(Section::StaminaBought, &Account::strengthBought);
    compare(Section::LoginReward, &Account::loginTimes, &Account::loginRewards);
    compare(Section::Legion, &Account::challenges);
    return changed;
}

// The time until the gift changes is kept between 1 and INT_MAX: a moment that has passed gives 1,
// and one far away still fits an int.
JsonText playerSection(const Account& account, int64_t now) {
    const StaminaGift gift = staminaGift(account, now);
    return object("gold", account.gold, "gem", account.gem, "strength", account.strength, "strength_cd",
                  secondsToStamina(account, now), "exp", account.exp, "energy_status", gift.ready,
                  "energy_time", std::clamp<int64_t>(gift.change - now, 1, INT_MAX), "dis_name", account.name,
                  "icon", account.icon, "uname", account.uname);
}

std::vector<JsonText> teamSection(const Account& account) {
    std::vector<JsonText> team;
    // The size is read before the entry is added, hence the + 1: the first place is 1.
    for (const std::string& id : account.team) team.push_back(object("pos", team.size() + 1, "id", id));
    return team;
}

std::vector<JsonText> missionList(const Account& account, int64_t day, const Account* before) {
    std::vector<JsonText> list;
    for (const TaskRow& row : tables().TaskCsv) {
        const TaskProgress& task = account.tasks.get(row.TaskID);
        // A task that is not on today is left out even when the whole list is wanted.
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
        // The table holds the points as text, and the number serves both as the id of the chest
        // and to look up its status. A text that is no number throws.
        const int points = std::stoi(row.ActivePoint);
        chests.push_back(object("id", points, "status", chestStatus(account, points)));
    }
    return object("activity_value", activityPoints(account), "reward_list", chests);
}

// The rows of a group must stand together and begin with level 1. That row opens the object, and
// the following levels are added to the last one opened.
std::vector<JsonText> achievementSection(const Account& account, const Account* before) {
    std::vector<JsonText> groups;
    for (const AchievementRow& row : tables().AchievementCsv) {
        const AchievementProgress& group = account.achievements.get(row.GroupID);
        // Compares the whole group, so its rows are either all skipped or all told, and no level
        // is left without its opening row.
        if (before && group == before->achievements.get(row.GroupID)) continue;
        if (row.Level == 1) groups.push_back(object("group_id", row.GroupID));
        // Levels count from 1 and the counts from 0; at() throws if the group has fewer counts
        // than the table has levels.
        const int count = group.counts.at(size_t(row.Level) - 1);
        groups.back().add(text(row.Level), object(row.AchievementID, std::tuple(count, row.Condition1, count,
                                                                                statusOf(account, row))));
    }
    return groups;
}

// Goods for which stockOf() gives nothing are left out; those with 0 left are told.
std::vector<JsonText> shopSection(const Realm& realm, const Account& account) {
    std::vector<JsonText> stock;
    for (const auto* shop : {&tables().NormalShop, &tables().SalesShop, &tables().GiftPackCsv})
        for (const GoodsRow& row : *shop)
            if (const auto left = stockOf(realm, account, row))
                stock.push_back(object("id", row.ID, "remain_count", *left));
    return stock;
}

JsonText loginSection(const Account& account) {
    return object("login_times", account.loginTimes, "reward_list", account.loginRewards);
}

// Unlike bagChanges(), this leaves out items with a count of 0, since there is no earlier state to
// correct.
JsonText backpackSection(const Account& account) {
    return itemSections(account, [](const std::string&, int64_t count) { return count > 0; })
        .add("equipment", account.equipment);
}

// Expects the account as it was before the request and as it is after it. What is owed is only
// read here, so clearing it is up to the caller.
void addChanges(JsonText& reply, const Realm& realm, const Account& before, const Account& account,
                const Deeds& deeds) {
    // Sent with each reply, since stamina and its countdown depend on the time even when nothing
    // was done.
    reply.add("player", playerSection(account, realm.now));
    // A section is told when it changed or is owed. Owed ones are told whole, because the game may
    // not have the state that a difference builds on.
    const unsigned news = changedSections(before, account) | account.owed;
    const auto isOwed = [&](unsigned section) { return (account.owed & section) != 0; };

    std::vector<JsonText> levels, events;
    // The level just played is told even if its record stayed the same. Levels that the table does
    // not have are passed over, and event levels go into a list of their own.
    for (const auto& [id, progress] : account.levels)
        if ((isOwed(Section::Levels) || id == deeds.level || progress != before.levels.get(id))
            && tables().TollgateScv.find(id))
            (isEventLevel(id) ? events : levels).push_back(levelRecord(account, id, realm.now));
    if (!levels.empty()) reply.add("update_tollgate", levels);
    if (!events.empty()) reply.add("update_ac_tollgate", events);
    if (news & Section::Bag) reply.add("update_backpack", bagChanges(account, before, isOwed(Section::Bag)));
    // Progress and activity go together, as both tasks and chests count for this section.
    if (news & Section::Tasks)
        reply.add("update_mission",
                  object("mission_list",
                         missionList(account, realm.today, isOwed(Section::Tasks) ? nullptr : &before),
                         "activity", activitySection(account)));
    if (news & Section::Achievements)
        reply.add("update_achievement",
                  achievementSection(account, isOwed(Section::Achievements) ? nullptr : &before));
    if (news & Section::Stock) reply.add("update_shop", shopSection(realm, account));
    if (news & Section::Towers) {
        // A tower is compared with what it wears, so a change of equipment sends the whole tower
        // again.
        std::vector<OwnedTower> changed;
        for (const OwnedTower& tower : account.towers)
            if (isOwed(Section::Towers) || std::ranges::find(before.towers, tower) == before.towers.end())
                changed.push_back(tower);
        // Who takes something off may end a bond, which "update_fate" cannot tell.
        reply.add("update_tower", changed, "update_tower_team", teamSection(account), "fate",
                  completeBonds(account));
    }
    // The deed is asked for too, so the count is sent after a purchase even if it equals the
    // earlier one.
    if (news & Section::StaminaBought || deeds.staminaBought)
        reply.add("strength_buy_times", account.strengthBought);
    if (news & Section::LoginReward) reply.add("login_reward", loginSection(account));
    // The account counts the challenges used, the game is told those left: with 5 allowed and 2
    // used it gets 3.
    if (news & Section::Legion) reply.add("daily_times", realm.settings.challenges - account.challenges);
}

std::vector<std::string> completeBonds(const Account& account) {
    // A piece fits one character only, so it does not matter who wears it.
    std::set<std::string_view> owned{""};
    for (const OwnedTower& tower : account.towers) {
        owned.insert(tower.row().Prototype);
        // Only pieces that a tower wears count; those lying in the bag do not complete a bond.
        for (const OwnedPiece& piece : tower.equipment) owned.insert(piece.row().EquipProto);
    }
    const auto isOwned = [&](const std::string& prototype) { return owned.contains(prototype); };
    std::vector<std::string> bonds;
    // A bond needs each of its towers and each of its pieces, and the result follows the order of
    // the table.
    for (const FateRow& bond : tables().fateCsv)
        if (std::ranges::all_of(bond.Tower, isOwned) && std::ranges::all_of(bond.Equip, isOwned))
            bonds.push_back(bond.ID);
    return bonds;
}

// Tells the bonds that the account has not recorded yet; the list is sent even when it is empty.
// They are recorded only if the reply arrives, otherwise the next call finds them new again. A
// recorded bond stays recorded when it is broken later, so completing it once more is no news.
void addBonds(JsonText& reply, Account& account, bool arrives) {
    std::vector<std::string> news;
    for (std::string& bond : completeBonds(account))
        if (std::ranges::find(account.bonds, bond) == account.bonds.end()) news.push_back(std::move(bond));
    reply.add("update_fate", news);
    if (arrives) account.bonds.insert(account.bonds.end(), news.begin(), news.end());
}
