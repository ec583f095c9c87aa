#pragma once
#include "engine/Layout.h"
#include "src/battle/MonsterCard.h"
#include "src/battle/monsters/WaveDelegate.h"

/// The heads-up display of a battle: what the player has, which wave comes next, and the buttons around the
/// field. It shows what the battle knows; nothing depends on it.
///
/// Whoever has something of his own to show there puts it on the place that the layout keeps for him.
class GameBattleMain {
public:
    explicit GameBattleMain(Battle& battle);

    struct Display : Layout {
        Label &Gold = member("Gold"), &Diamond = member("Diamond"); ///< `Diamond` is the score
        Label &Wave = member("Wave"), &Box = member("Box");
        Node &gameWave = member("gameWave"), &gameClock = member("gameClock"); ///< what `Wave` counts
        Button& stop = member("stop");

        Button& NextWave = member("NextWave");
        Node &NextWaveActivated = member("NextWaveActivated"), &StartButton = member("StartButton");
        Node &NormalDisableNode = member("NormalDisableNode"), &FlyDisableNode = member("FlyDisableNode");
        Node &GhostDisableNode = member("GhostDisableNode"), &BossDisableNode = member("BossDisableNode");
        Node& DisableNextwaveTitle = member("DisableNextwaveTitle");
        Label& NextWaveGold = member("NextWaveGold"); ///< what calling it earns now
        Node& NewMonsterNode = member("NewMonsterNode");

        // Tools, whose buttons ToolManager finds by their numbers, and the fever
        Node &LeftButtonNode = member("LeftButtonNode"), &Disable1 = member("Disable1");
        Node &RightButtonNode = member("RightButtonNode"), &Disable2 = member("Disable2");
        Node& FeverNode = member("FeverNode");
        Button& FeverButton = member("FeverButton");

        // Kill streaks
        Node &KillNode = member("KillNode"), &KillBarNode = member("KillBarNode");
        Node& KillCount = member("KillCount");
        Node& KillTitle = member("KillTitle"); ///< in the count
        Node &BonusNode = member("BonusNode"), &LianSha = member("LianSha");

        Node &HintNode = member("HintNode"), &AttachMenu = member("AttachMenu");
        Node& StarConditionButtonNode = member("StarConditionButtonNode");
        Node& StarConditionMoveNode = member("StarConditionMoveNode");
    };
    const Ref<Display> display;

    /// The countdown is over.
    void startGame();

    /// A kill streak multiplies scores by more. The number hides the streak's count for a moment.
    void showSerialKillBonus(double factor, std::function<void()> done);

    /// Tells for 3 seconds that an objective has been reached; more than five at a time are not told.
    void showNotice(const std::string& words, const std::string& picture);

    /// By what comes next: something on the ground, flying, hidden, or a boss. Lessons point at them.
    std::array<Ref<Layout>, 4> mNextWaveActivate;

private:
    void showTip();
    void update();
    void showWave(const WaveState& now);
    void enableNextWave(const TollgateWave& wave);
    void disableNextWave(const TollgateWave* next);
    void showWaitingWave(const MonsterRow* first);
    void callNextWave();
    void showBossWarning();
    void setNewMonsters(std::vector<const MonsterRow*> monsters);

    Battle& mBattle;
    const bool mCallsWaves; ///< not all types of levels let the player do so
    const Ref<ProgressTimer> mActiveBar;
    MonsterCard mCard;
    WaveState mWaves; ///< as it is shown
    int mGold = -1, mScore = -1, mBoxes = -1, mCallGold = 0;
    std::vector<const MonsterRow*> mNewMonsters; ///< those that the card would tell of now
    std::vector<const MonsterRow*> mUnseen;      ///< those that no call of a wave has named yet
    std::vector<const MonsterRow*> mNewBosses;
};
