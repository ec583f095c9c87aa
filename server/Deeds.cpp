#include "server/Deeds.h"

#include "server/Turns.h"

namespace {
/// Codes of TaskCsv.
enum class Goal {
    NormalKills = 10001,
    EliteKills,
    BossKills,
    KillsByTower,
    TrapKills,
    Victories = 20004,
    EventVictories,
    NormalVictories = 20007,
    HardVictories = 20009,
    ToolsUsed = 30004,
    Score = 40001,
    EndlessScore,
    LevelsBought = 50001,
    Draws = 60002,
    ToolsBought = 60004,
    StaminaBought,
    MoneySpent,
    ThreeStars = 80001,
    Obstacles,
    Gold,
    Streak = 90001,
    Escorts = 100002,
    Sweeps = 110001
};

/// Codes of AchievementCsv.
enum class Feat {
    NormalKills = 10001,
    EliteKills,
    BossKills,
    KillsByTower,
    LevelsStarred = 20001,
    NormalVictories,
    Stars,
    Obstacles,
    HardVictories,
    BossLevels = 20008,
    PerfectVictories,
    TowersBuilt = 30001,
    SkillsUsed = 40001,
    Advances = 50002,
    LevelsBought,
    EndlessScore = 80002,
    EndlessPercent,
    Streak = 90001
};

int64_t amount(const Deeds& deeds, const TaskRow& task) {
    const int id = deeds.won ? deeds.won->ID : 0, monster = task.TaskType3;
    switch (Goal(task.TaskType1)) {
    case Goal::NormalKills: return monster ? deeds.monsters.get(monster) : deeds.kills[0];
    case Goal::EliteKills: return monster ? deeds.monsters.get(monster) : deeds.kills[1];
    case Goal::BossKills: return monster ? deeds.monsters.get(monster) : deeds.kills[2];
    case Goal::KillsByTower: return deeds.killsBy.get(task.TaskType3);
    case Goal::TrapKills: return deeds.trapKills;
    case Goal::Victories: return id > 0;
    case Goal::EventVictories: return isEventLevel(id);
    case Goal::NormalVictories: return id > 0 && isNormalLevel(id);
    case Goal::HardVictories: return isHardLevel(id);
    case Goal::ToolsUsed: return deeds.toolsUsed;
    case Goal::Score: return deeds.score;
    case Goal::EndlessScore: return deeds.endlessScore;
    case Goal::LevelsBought: return deeds.levelsBought;
    case Goal::Draws:
        return (task.TaskType2 != 2 ? deeds.singleDraws : 0) + (task.TaskType2 != 1 ? deeds.tenDraws : 0);
    case Goal::ToolsBought: return deeds.toolsBought;
    case Goal::StaminaBought: return deeds.staminaBought;
    case Goal::MoneySpent: return deeds.moneySpent;
    case Goal::ThreeStars: return deeds.stars == 3 && (!task.TaskType3 || task.TaskType3 == id);
    case Goal::Obstacles: return deeds.obstacles;
    case Goal::Gold: return deeds.gold;
    case Goal::Streak: return deeds.streak;
    case Goal::Escorts:
        return id && deeds.won->Classification == TollgateType::CastleAndOniongrid
               && deeds.lifeLeft == task.Condition2;
    case Goal::Sweeps: return deeds.sweeps;
    }
    return 0;
}

int64_t amount(const Deeds& deeds, const AchievementRow& row) {
    const int id = deeds.won ? deeds.won->ID : 0;
    switch (Feat(row.TaskType1)) {
    case Feat::NormalKills: return deeds.kills[0];
    case Feat::EliteKills: return deeds.kills[1];
    case Feat::BossKills: // each group has bosses of its own
        return row.GroupID == 1003   ? deeds.monsters.get(113) + deeds.monsters.get(114)
               : row.GroupID == 1004 ? deeds.monsters.get(217) + deeds.monsters.get(219)
                                     : deeds.monsters.get(314);
    case Feat::KillsByTower: return deeds.killsBy.get(row.AchievementType3);
    case Feat::LevelsStarred: return deeds.firstStar;
    case Feat::NormalVictories: return id > 0 && isNormalLevel(id);
    case Feat::Stars: return deeds.newStars;
    case Feat::Obstacles: return deeds.obstacles;
    case Feat::HardVictories: return isHardLevel(id);
    case Feat::BossLevels: return deeds.allStars && hasBoss(id);
    case Feat::PerfectVictories: // on levels of a kind
        return deeds.stars == 3 && int(deeds.won->Classification) == row.AchievementType2;
    case Feat::TowersBuilt: { // the groups from 1011 on are for all towers and for these types
        static constexpr std::array TYPES{0, 1, 2, 4, 3, 5};
        return deeds.built.get(TYPES.at(size_t(row.GroupID - 1011)));
    }
    case Feat::SkillsUsed: return deeds.skills.get(row.AchievementType3);
    case Feat::Advances: return deeds.advances;
    case Feat::LevelsBought: return deeds.levelsBought;
    case Feat::EndlessScore: return deeds.endlessScore;
    case Feat::EndlessPercent: // a smaller one is better
        return deeds.endlessPercent && deeds.endlessPercent <= row.Condition1 ? row.Condition1 : 0;
    case Feat::Streak: return deeds.streak;
    }
    return 0;
}

int next(int before, int64_t amount, bool addsUp, int target) {
    return int(std::min<int64_t>(target, addsUp ? before + amount : std::max<int64_t>(before, amount)));
}
}

void count(Account& account, const Deeds& deeds, int64_t day) {
    for (const TaskRow& row : tables().TaskCsv)
        if (const int64_t done = amount(deeds, row); done > 0 && isOn(row, day)) {
            int& progress = account.tasks[row.TaskID].progress;
            progress = next(progress, done, Goal(row.TaskType1) != Goal::Streak, row.Condition1);
        }
    for (const AchievementRow& row : tables().AchievementCsv)
        if (const int64_t done = amount(deeds, row); done > 0) {
            int& progress = account.achievements[row.GroupID].counts.at(size_t(row.Level) - 1);
            progress = next(progress, done, Feat(row.TaskType1) != Feat::Streak, row.Condition1);
        }
}

bool isOn(const TaskRow& task, int64_t day) { return isBetween(task.Start, task.Over, day); }

RewardState statusOf(const Account& account, const TaskRow& row) {
    const TaskProgress& task = account.tasks.get(row.TaskID);
    if (task.progress < row.Condition1) return RewardState::InProgress;
    const bool isPaid = task.claimed || row.TaskSystem == TaskKind::Activity;
    return isPaid ? RewardState::Claimed : RewardState::Claimable;
}

int activityPoints(const Account& account) {
    int points = 0;
    for (const TaskRow& row : tables().TaskCsv)
        if (row.TaskSystem == TaskKind::Activity && statusOf(account, row) == RewardState::Claimed)
            points += row.reward.count;
    return points;
}

RewardState chestStatus(const Account& account, int points) {
    if (std::ranges::find(account.chests, points) != account.chests.end()) return RewardState::Claimed;
    return activityPoints(account) < points ? RewardState::InProgress : RewardState::Claimable;
}

RewardState statusOf(const Account& account, const AchievementRow& row) {
    const AchievementProgress& group = account.achievements.get(row.GroupID);
    if (row.Level <= group.claimed) return RewardState::Claimed;
    const bool isDone = group.counts.at(size_t(row.Level) - 1) >= row.Condition1;
    return isDone ? RewardState::Claimable : RewardState::InProgress;
}
