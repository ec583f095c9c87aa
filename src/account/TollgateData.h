#pragma once
#include "base/Record.h"
#include "tables/LevelTables.h"

/// How far the player has come with a level. Of the flags, 0 means earned.
struct TollgateRecord {
    int id = field("id");
    int max_score = field("max_score"), max_star = field("max_star");
    std::vector<int> star_seq = field("star_seq");
    std::vector<int> addition = field("addition", std::vector{1, 1, 1}); ///< bonus objectives
    int remain_times = field("remain_times");                            ///< tries left today,
    int addition_times = field("addition_times");                        ///< and extra ones
    bool is_open = field("is_open", false);  ///< event levels: whether today is their day,
    int count_down = field("count_down", 0); ///< and seconds until that changes
};

/// Progress in the levels, and the current level, on which map, dialogs, battle and results all work.
class TollgateData {
public:
    // --- All levels ------------------------------------------------------------------------------------

    /// What the server has reported; null for a level that was never entered.
    const TollgateRecord* find(int id) const;
    int getScore(int id) const;
    int getStar(int id) const;
    bool isBonusComplete(int id) const;
    int getTotalStar() const { return mTotalStar; }
    int getInfinityManScore() const { return mInfinityScore; } ///< best score of the endless mode

    struct Tries {
        int left, extra;
    };
    Tries getRemainTimes(int id) const;

    /// Whether all levels before it are cleared. Event levels are the other way round: true while the level
    /// before is not.
    bool isUnlock(int id) const;
    /// Whether an event level can be played once its day has come.
    bool isEventUnlocked(int id) const { return tablesKnow(id) && !isUnlock(id); }
    /// The level of the obstacles on it.
    static int getTollgateBlockLevel(const TollgateRow& level);

    /// The last levels that are open.
    int getLastUnlock() const { return mLastUnlock; }
    int getLastUnlockHard() const;
    /// Whether the mode shown has got as far as this number.
    bool isOpen(int index) const {
        return getSimpleTid(index) <= (mHardMode ? getLastUnlockHard() : mLastUnlock);
    }

    // --- The level that has just got its first star ----------------------------------------------------

    /// Whether this is the next one, whose opening is still to be shown.
    bool isToUnlock(int id) const { return mJustStarred && id == mJustStarred + 1; }
    /// The number of the world that it ended, 0 when inside one. Only the first call knows.
    int isJustFinishLevel();
    /// The number of the world that the player has just reached, 0 when inside one.
    int needDownloadNewWorld() const;

    // --- The current level -----------------------------------------------------------------------------

    /// Shows the hard or the normal levels when it is one of them.
    void setTollgate(int id);
    int getCurrentID() const { return getCurrentCsv().ID; }
    const TollgateRow& getCurrentCsv() const;

    bool isHardMode() const { return mHardMode; }
    /// Changes between normal and hard levels and goes to the last open one.
    void switchMode();
    /// Goes to the last open level of the mode unless the current one belongs to it.
    void resetSimpleTollgate();
    /// The id that a number has in this mode.
    int getSimpleTid(int index) const { return mHardMode ? index + 2000 : index; }
    /// Whether a level belongs to this mode.
    bool isVisible(int id) const { return isHardLevel(id) == mHardMode; }

    /// Its three stars and bonus objectives; 0 is earned.
    std::vector<int> getMission() const;
    std::vector<int> getBonus() const;
    bool canSweep() const { return getStar(getCurrentID()) == 3; }
    /// What is left of the damage of a team that is too weak: 0.5 to 1.
    double getHurtFactor(double might) const;

    // --- Sections of replies ---------------------------------------------------------------------------

    void init(const Json& stage);
    void update(const Json& list);
    /// The list names all event levels that there are.
    void updateEvents(const Json& list);
    void updateInfinity(const Json& section);

private:
    static bool tablesKnow(int id);
    void take(TollgateRecord record);

    std::map<int, TollgateRecord> mRecords;
    int mTotalStar = 0, mInfinityScore = 0;
    int mLastUnlock = 1, mNextHard = 2001; ///< after the highest levels with a star
    int mJustStarred = 0;
    bool mHardMode = false;
    const TollgateRow* mCurrent = nullptr;
};
