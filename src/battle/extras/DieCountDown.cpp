/*
 * Counts a time limit down once a second while the battle is being played, and shows it in place
 * of the wave number. Levels without a limit keep a count of 0 and get no timer.
 */
#include "src/battle/extras/DieCountDown.h"

#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/Mission.h"

namespace {
constexpr int LAST_SECONDS = 5; ///< which are heard
}

DieCountDown::DieCountDown(Battle& battle) : mBattle(battle) {
    if (!battle.isDieCountDown()) return;
    count = battle.level.TimeOut;
    battle.hud->display->gameWave.setVisible(false);
    battle.hud->display->gameClock.setVisible(true);
    show();
    battle.every(1, [this](double) { tick(); });
}

void DieCountDown::tick() {
    if (!mBattle.isPlaying()) return;
    --count;
    show();
    // Judged before the battle may end in the next step, so the mission sees the last second too.
    mBattle.mission->judgeDieCountRemainComplete();
    if (count <= 0)
        mBattle.gameOver(false);
    else if (count <= LAST_SECONDS)
        engine().audio.playEffect("music/Countdown_S_Hint01.mp3");
}

void DieCountDown::show() {
    // 125 seconds give 2 minutes and a rest of 5, padded to two places.
    mBattle.hud->display->Wave.setText(text(count / 60, ':', padded(count % 60, 2)));
}
