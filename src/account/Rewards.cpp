#include "src/account/Rewards.h"

#include "base/Json.h"
#include "tables/Tables.h"

int Rewards::getAchievementItemNumber() const {
    return int(std::ranges::count_if(mAchievement, [](const auto& group) {
        return std::ranges::any_of(
            group.second, [](const auto& level) { return level.second.status == RewardState::Claimable; });
    }));
}

int Rewards::getActivityItemNumber() const {
    return int(std::ranges::count_if(
        mActivity, [](const auto& chest) { return chest.second == RewardState::Claimable; }));
}

int Rewards::getTrophyItemNumber() const {
    return int(std::ranges::count_if(mMission, [](const auto& task) {
        return task.second.status == RewardState::Claimable && task.second.type != TaskKind::Activity;
    }));
}

int Rewards::getRewardNumber() const {
    return getAchievementItemNumber() + getActivityItemNumber() + getTrophyItemNumber()
           + getSignInItemNumber();
}

namespace {
struct MissionSection {
    std::map<int, std::vector<int>> mission_list = field("mission_list", std::map<int, std::vector<int>>());
    std::optional<Json> activity = field("activity", std::nullopt);
};

struct ActivitySection {
    struct Chest {
        int id = field("id");
        RewardState status = field("status");
    };
    int activity_value = field("activity_value");
    std::vector<Chest> reward_list = field("reward_list", std::vector<Chest>());
};

struct LoginSection {
    int login_times = field("login_times");
    std::vector<int> reward_list = field("reward_list");
};
}

void Rewards::updateMission(const Json& section) {
    const auto update = read<MissionSection>(section);
    for (const auto& [id, values] : update.mission_list)
        mMission[id] = {values.at(0), TaskKind(values.at(1)), RewardState(values.at(2))};
    if (!update.activity) return;
    const auto activity = read<ActivitySection>(*update.activity);
    activity_value = activity.activity_value;
    mActivity.clear();
    for (const auto& chest : activity.reward_list) mActivity[chest.id] = chest.status;
}

void Rewards::updateAchievement(const Json& groups) {
    for (const Json& entry : groups) {
        auto& group = mAchievement[read<int>(entry.at("group_id"))];
        group.clear();
        for (const auto& [key, level] : entry.items())
            if (const auto number = toNumber(key))
                for (const Json& record : level) {
                    const auto values = read<std::vector<int>>(record);
                    group[int(*number)] = {values.at(0), values.at(1), values.at(2),
                                           RewardState(values.at(3))};
                }
    }
}

void Rewards::initLoginReward(const Json& section) {
    const auto login = read<LoginSection>(section);
    mLoginTimes = std::min(login.login_times, int(tables().DailyRewardCsv.size()));
    mRewardList = {login.reward_list.begin(), login.reward_list.end()};
}

void Rewards::initLottery(const Json& record) { mSingleDraws = read<int>(record.at("single")); }
