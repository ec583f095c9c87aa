/*
 * Hands out the rewards for missions, daily activity, achievements and logins. Each handler finds
 * the table row or the waiting entry, refuses what is unfinished or already drawn, records the
 * claim in the account and then grants the prizes. Missions, activity and achievements share
 * refusalOf, which turns a state into the fitting hint; login rewards need no state, because the
 * account lists the days that are still open.
 */
#include "server/Sections.h"
#include "server/endpoints/Endpoint.h"
#include "tables/Lessons.h"

namespace {
/// Null when it can be claimed.
Refusal refusalOf(RewardState status, Refusal unfinished, Refusal drawn) {
    return status == RewardState::Claimable ? nullptr : status == RewardState::Claimed ? drawn : unfinished;
}

Refusal getMissionReward(ServerCall& call, int id) {
    auto& [realm, account, reply, deeds] = call;
    const TaskRow* const row = tables().TaskCsv.find(id);
    if (!row || !isOn(*row, realm.today)) return "HintInvalidParam";
    if (const Refusal refusal = refusalOf(statusOf(account, *row), "HintMissionUnfinish", "HintMissionDrawn"))
        return refusal;
    // Has to come before the mission list is built below, or the reply would still show this
    // mission as claimable.
    account.tasks[id].claimed = true;
    grant(account, prizesOf(row->reward));
    // The game also takes the whole reply for a section.
    reply.add("mission_list", missionList(account, realm.today), "activity", activitySection(account));
    return nullptr;
}

Refusal getActivityReward(ServerCall& call, int points) {
    const ActiveRewardRow* const row = tables().ActiveRewardCsv.find(text(points));
    if (!row) return "HintInvalidParam";
    if (const Refusal refusal = refusalOf(chestStatus(call.account, points), "HintActivityRewardUnfinish",
                                          "HintActivityRewardDrawn"))
        return refusal;
    // The chest is recorded once, although its row can hold several rewards, which are all granted
    // together.
    call.account.chests.push_back(points);
    for (const Reward& reward : row->rewards) grant(call.account, prizesOf(reward));
    return nullptr;
}

Refusal getAchievementReward(ServerCall& call, int group, const std::string& id) {
    // The request names a group and an achievement, but not its level, so the levels of the group
    // are searched for the one with this id.
    for (int level = 1; level <= 3; ++level) {
        const AchievementRow* const row = tables().AchievementCsv.find({group, level});
        if (!row || row->AchievementID != id) continue;
        if (const Refusal refusal =
                refusalOf(statusOf(call.account, *row), "HintAchievementUnfinish", "HintAchievementDrawn"))
            return refusal;
        // Holds the highest level claimed in the group, 0 for none. With 1 claimed, level 3 is
        // refused because 1 is not 2; level 2 passes and sets it to 2.
        int& claimed = call.account.achievements[group].claimed;
        if (claimed != level - 1) return "HintRewardNotAllowDraw"; // one after the other
        claimed = level;
        grant(call.account, prizesOf(row->reward));
        return nullptr;
    }
    return "HintInvalidParam";
}

Refusal getLoginReward(ServerCall& call, int day) {
    auto& days = call.account.loginRewards;
    const auto found = std::ranges::find(days, day);
    if (found == days.end()) return "HintRewardNotAllowDraw";
    // Taking the day out of the list is the claim itself: a second request for it finds nothing
    // and is refused.
    days.erase(found);
    grant(call.account, prizesOf(tables().DailyRewardCsv.at(day).reward));
    if (day == 1) call.account.steps[Lessons::keyOf(Lessons::LoginReward)] = 1;
    return nullptr;
}
}

std::vector<Endpoint> rewardEndpoints() {
    return {
        {"get_mission_reward", Tells::Bonds, getMissionReward, {"mission_id"}},
        {"get_activity_reward", Tells::Bonds, getActivityReward, {"activity_id"}},
        {"get_achievement_reward", Tells::Bonds, getAchievementReward, {"group_id", "achievement_id"}},
        {"get_login_reward", Tells::Bonds, getLoginReward, {"login_times"}},
    };
}
