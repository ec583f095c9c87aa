#pragma once
#include "src/battle/Battle.h"

/// A final flag, Achieved or Failed, never changes again. Holding is reached unless it is broken before the
/// end.
enum class MissionFlag { Open, Achieved, Failed, Holding };

/// Something that a level asks for.
struct Objective {
    const std::string &prop1, &prop2; ///< of the level: numbers or towers
    const std::string& picture;
    std::string words;
    MissionFlag flag;

    bool isFinal() const { return flag == MissionFlag::Achieved || flag == MissionFlag::Failed; }
    /// Whether it counts if the battle is won now.
    bool isEarned() const { return flag == MissionFlag::Achieved || flag == MissionFlag::Holding; }
};

/// It gives a star.
struct MissionItem : Objective {
    const MissionRow& csv;
    int progress, target;
    std::vector<double> kills = {}; ///< when they happened, as far as they may still count

    /// "2/3", or nothing for what is not counted.
    std::string getShowPercent() const { return csv.Progress ? text(progress, "/", target) : ""; }
};

/// It gives a reward, once.
struct BonusItem : Objective {
    const BonusRow& csv;
    int buildsLeft; ///< of the tower that it limits; below 0 when it is lost
};

/// The objectives of a battle: three for stars and three for bonuses. The battle tells what happens; what is
/// reached shows a notice. Endless and event levels have none.
class Mission {
public:
    Mission(Battle& battle, const TollgateRow& level);

    const std::vector<MissionItem>& missions() const { return mMissions; }
    const std::vector<BonusItem>& bonuses() const { return mBonuses; }

    /// The player has built a tower of this prototype.
    void judgeTowerUseComplete(const std::string& prototype);
    /// The player has raised a tower with this id.
    void judgeTowerLevelUpComplete(const std::string& towerId);
    /// Something was done that is only counted: UseFever, UseBlocks, NextWaveGold or UseTowerSkills.
    void judgeUseComplete(MissionType type, int count = 1);
    /// No plain obstacle is left.
    void judgeBlockCleanUpComplete();
    /// A kill has made a streak as long as this.
    void judgeSerialKillComplete(int streak);
    /// The goal has lost life.
    void judgeTerminalHpHurt();
    /// The clock has run on.
    void judgeDieCountRemainComplete();
    /// The battle is won.
    void judgeTollgateComplete();
    /// It has ended in another way, which gives no star.
    void failClear();

    /// How many more towers of this prototype a bonus allows, below 0 when it is lost; nothing where none
    /// asks for it.
    std::optional<int> buildsLeft(const std::string& prototype) const;

    /// Flags of the stars and of the bonuses as they are reported: 0 is earned.
    std::vector<int> judgeMissionStar() const;
    std::vector<int> judgeBonusStar() const;
    /// How many are earned; all three on levels that are not played for stars.
    int getMissionStar() const;
    bool isAllComplete() const { return getMissionStar() == 3; }

private:
    void judgeScoreComplete();
    /// Notes how far an objective has come, which may be far enough.
    void advance(MissionItem& item, int progress);
    void achieve(Objective& item);

    Battle& mBattle;
    std::vector<MissionItem> mMissions;
    std::vector<BonusItem> mBonuses;
};
