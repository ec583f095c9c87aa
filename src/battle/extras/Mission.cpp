/*
 * Builds the objectives from the level's tables and the player's record, and moves their flags as
 * the battle reports events. Counted objectives go through advance(), which achieves them at their
 * target, while those that start as Holding can only be broken during play. Neither advance() nor
 * achieve() looks at the flag, so callers must pass over final items first. At a victory the stars
 * are settled before the bonuses, because one bonus depends on them. The report then counts
 * Achieved and Holding alike as earned.
 */
#include "src/battle/extras/Mission.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/towers/TowerMng.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
MissionFlag firstFlag(MissionType type) {
    using enum MissionType;
    // These are met from the start and can only be broken by what happens later.
    for (const MissionType holding :
         {FullLife, MaxTowers, MaxTowersOf, OnlyTowers, NotTower, NeitherTower, LifeLeft, TimeLeft})
        if (type == holding) return MissionFlag::Holding;
    return MissionFlag::Open;
}

int firstProgress(const TollgateRow& level, MissionType type) {
    // Life and time run down from the level's full value; all else is counted up from 0.
    return type == MissionType::LifeLeft ? level.runOut : type == MissionType::TimeLeft ? level.TimeOut : 0;
}

std::vector<int> reported(const auto& objectives) {
    // Starts with three times unearned, so that a level without objectives still reports three
    // flags.
    std::vector<int> flags{1, 1, 1};
    for (size_t i = 0; i < objectives.size(); ++i) flags[i] = objectives[i].isEarned() ? 0 : 1;
    return flags;
}
}

Mission::Mission(Battle& battle, const TollgateRow& level) : mBattle(battle) {
    // Both lists stay empty without stars, so the judging methods find nothing to do.
    if (!battle.hasStars()) return;
    const TollgateRecord* const record = account().tollgate.find(level.ID);
    for (size_t i = 0; i < 3; ++i) {
        const MissionRow& csv = tables().MissionCsv.at(level.Mission[i]);
        const std::string &prop1 = level.MissionProp1[i], &prop2 = level.MissionProp2[i];
        // The number is the last of the two; where both name towers, none is needed.
        const int target = int(toNumber(prop2.empty() ? prop1 : prop2).value_or(0));
        // In the record, too, 0 means earned. Such an objective starts as Achieved and is
        // therefore neither judged nor announced again.
        const bool earned = record && record->star_seq.at(i) == 0;
        mMissions.push_back({{prop1, prop2, csv.picture, getObjectiveText(csv.ID, prop1, prop2),
                              earned ? MissionFlag::Achieved : firstFlag(csv.type)},
                             csv,
                             firstProgress(level, csv.type),
                             target});
    }
    for (size_t i = 0; i < 3; ++i) {
        const BonusRow& csv = tables().BonusCsv.at(level.Bonuses[i]);
        const std::string &prop1 = level.BonusesProp1[i], &prop2 = level.BonusesProp2[i];
        const bool earned = record && record->addition.at(i) == 0;
        mBonuses.push_back({{prop1, prop2, csv.picture, getObjectiveText(csv.ID, prop1, prop2),
                             earned                               ? MissionFlag::Achieved
                             : csv.type == BonusType::MaxTowersOf ? MissionFlag::Holding
                                                                  : MissionFlag::Open},
                            csv,
                            int(toNumber(prop2).value_or(0))});
    }
    // The score is polled, as no event reports it. Polling stops once the battle is over, which is
    // why judgeTollgateComplete() looks at it once more.
    battle.root->onUpdate([this](double) {
        if (!mBattle.isOver()) judgeScoreComplete();
    });
}

void Mission::achieve(Objective& item) {
    mBattle.hud->showNotice(item.words, item.picture);
    item.flag = MissionFlag::Achieved;
}

void Mission::advance(MissionItem& item, int progress) {
    item.progress = progress;
    if (progress >= item.target) achieve(item);
}

// --- What happens in the battle ---

void Mission::judgeTowerUseComplete(const std::string& prototype) {
    for (MissionItem& item : mMissions) {
        if (item.isFinal()) continue;
        const bool isFirst = prototype == item.prop1, isSecond = prototype == item.prop2;
        bool broken = false;
        switch (item.csv.type) {
        // The count is raised before it is compared: with a target of 3, the fourth tower breaks
        // it.
        case MissionType::MaxTowers: broken = ++item.progress > item.target; break;
        // Only towers of the named prototype are counted, since the count is not reached for
        // others.
        case MissionType::MaxTowersOf: broken = isFirst && ++item.progress > item.target; break;
        case MissionType::OnlyTowers: broken = !isFirst && !isSecond; break;
        case MissionType::NotTower: broken = isFirst; break;
        case MissionType::NeitherTower: broken = isFirst || isSecond; break;
        default: break;
        }
        if (broken) item.flag = MissionFlag::Failed;
    }
    // Builds are counted down even when the bonus is final, because the flag is checked last, and
    // buildsLeft() reports that number. A limit of 2 goes to 1, 0 and then -1, where the bonus
    // fails.
    for (BonusItem& item : mBonuses)
        if (item.csv.type == BonusType::MaxTowersOf && item.prop1 == prototype && --item.buildsLeft < 0
            && !item.isFinal())
            item.flag = MissionFlag::Failed;
}

std::optional<int> Mission::buildsLeft(const std::string& prototype) const {
    for (const BonusItem& item : mBonuses)
        if (item.csv.type == BonusType::MaxTowersOf && item.prop1 == prototype) return item.buildsLeft;
    return {};
}

void Mission::judgeTowerLevelUpComplete(const std::string& towerId) {
    judgeUseComplete(MissionType::UpgradeTowers);
    // Counted afresh from the towers that stand, so the progress is their present number and not a
    // sum of upgrades.
    for (MissionItem& item : mMissions)
        if (item.csv.type == MissionType::TowersAtTop && !item.isFinal() && item.prop1 == towerId)
            advance(item, int(std::ranges::count_if(mBattle.towers->towers, [&](const Ref<Tower>& tower) {
                        return tower->csv().ID == towerId && tower->isFullyRaised();
                    })));
}

void Mission::judgeUseComplete(MissionType type, int count) {
    for (MissionItem& item : mMissions)
        if (item.csv.type == type && !item.isFinal()) advance(item, item.progress + count);
}

void Mission::judgeBlockCleanUpComplete() {
    for (MissionItem& item : mMissions)
        if (item.csv.type == MissionType::ClearBlocks && !item.isFinal()) achieve(item);
    for (BonusItem& item : mBonuses)
        if (item.csv.type == BonusType::ClearBlocks && !item.isFinal()) achieve(item);
}

void Mission::judgeSerialKillComplete(int streak) {
    for (MissionItem& item : mMissions) {
        if (item.isFinal()) continue;
        // The progress is the present streak, so it falls back when a new one begins.
        if (item.csv.type == MissionType::SerialKill) advance(item, streak);
        if (item.csv.type != MissionType::KillsInTime) continue;
        const double now = engine().clock.now(), window = toNumber(item.prop1).value_or(0);
        // Keeps only kills within the window before this one. With a window of 5 seconds and kills
        // at 1, 4 and 7, the last drops the first, which is 6 old, and the progress is 2.
        std::erase_if(item.kills, [&](double time) { return now - time > window; });
        item.kills.push_back(now);
        advance(item, int(item.kills.size()));
    }
}

void Mission::judgeScoreComplete() {
    for (MissionItem& item : mMissions)
        if (item.csv.type == MissionType::Score && !item.isFinal()) advance(item, mBattle.score);
}

void Mission::judgeTerminalHpHurt() {
    const int life = mBattle.terminal->HP;
    for (MissionItem& item : mMissions) {
        if (item.isFinal()) continue;
        if (item.csv.type == MissionType::LifeLeft) {
            item.progress = life;
            // Reaching the target already fails: with a target of 5, at least 6 life must be left.
            if (life <= item.target) item.flag = MissionFlag::Failed;
        }
        if (item.csv.type == MissionType::FullLife && life < mBattle.level.runOut)
            item.flag = MissionFlag::Failed;
    }
}

void Mission::judgeDieCountRemainComplete() {
    const int seconds = mBattle.clock->count;
    for (MissionItem& item : mMissions) {
        if (item.csv.type != MissionType::TimeLeft || item.isFinal()) continue;
        item.progress = seconds;
        // Unlike with life, the target itself is still enough: 30 seconds hold a target of 30, and
        // 29 fail it.
        if (seconds < item.target) item.flag = MissionFlag::Failed;
    }
}

// --- The end ---

void Mission::judgeTollgateComplete() {
    judgeScoreComplete();
    // Only what can be settled by winning is achieved here. Limits on towers stay Holding without
    // a notice, and counted objectives that fell short stay Open.
    for (MissionItem& item : mMissions) {
        if (item.isFinal()) continue;
        switch (item.csv.type) {
        case MissionType::ClearInTime:
            if (mBattle.isDieCountDown()) achieve(item);
            break;
        case MissionType::ClearCastle:
            if (mBattle.isCastle()) achieve(item);
            break;
        case MissionType::Clear:
        case MissionType::FullLife:
        case MissionType::LifeLeft:
        case MissionType::TimeLeft: achieve(item); break;
        default: break;
        }
    }
    // Has to follow the stars, since the AllStars bonus counts the flags that were just set.
    for (BonusItem& item : mBonuses) {
        const bool reached =
            (item.csv.type == BonusType::AllStars && isAllComplete())
            || (item.csv.type == BonusType::FullLife && mBattle.terminal->HP == mBattle.level.runOut)
            || (item.csv.type == BonusType::TimeLeft && mBattle.isDieCountDown()
                && mBattle.clock->count >= toNumber(item.prop1).value_or(0));
        if (reached && !item.isFinal()) achieve(item);
    }
}

void Mission::failClear() {
    // Takes back Achieved and Holding as well, so that no star is reported. The bonuses keep their
    // flags.
    for (MissionItem& item : mMissions) item.flag = MissionFlag::Open;
}

std::vector<int> Mission::judgeMissionStar() const { return reported(mMissions); }
std::vector<int> Mission::judgeBonusStar() const { return reported(mBonuses); }

int Mission::getMissionStar() const {
    // Without stars the report would hold three unearned flags, so the count is not taken from it.
    return mBattle.hasStars() ? int(std::ranges::count(judgeMissionStar(), 0)) : 3;
}
