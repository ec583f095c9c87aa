#include "src/battle/extras/SerialKill.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/Signals.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/common/CCBResource.h"
#include "tables/Tables.h"

namespace {
constexpr int MOST = 9999;
}

SerialKill::SerialKill(Battle& battle) : mBattle(battle), mDrops(battle) {
    const GameBattleMain::Display& display = *battle.hud->display;
    const auto bar = load(CCBResource::UI::BAR_STREAK);
    bar->setAnchor({0.5f, 0.5f});
    display.KillBarNode.add(bar);
    mBar = &bar->get<ProgressTimer>(1);
    display.KillNode.setVisible(false);
    display.KillTitle.setVisible(true);
    engine().frames.load("ui/killnumber.plist");
    battle.every(0.1, [this](double seconds) { decay(seconds); });
}

const SerialKillRow& SerialKill::row() const { return stageRow(tables().SerialKillCsv, mStage); }

void SerialKill::killMonsterJudge() {
    mNumber = std::min(mNumber + 1, MOST);
    if (mNumber >= 3) engine().events.send(MSG_STREAK);
    mBattle.hud->display->KillNode.setVisible(true);
    showNumber();
    askThief();
    mBattle.mission->judgeSerialKillComplete(mNumber);
    account().game.con_kill = std::max(account().game.con_kill, mNumber);
    mDrops.addKillMonster();
    if (mNumber >= row().MonsterNumber && mStage < int(tables().SerialKillCsv.size())) {
        ++mStage;
        mBattle.hud->showSerialKillBonus(bonus(), [this] { askThief(); });
    }
    mLeft = toUnits(row().Time);
    mBar->setPercentage(100);
}

void SerialKill::decay(double seconds) {
    if (!mNumber || !mBattle.isPlaying()) return;
    mLeft -= toUnits(seconds);
    mBar->setPercentage(float(100 * toSeconds(mLeft) / row().Time));
    if (mLeft <= 0) reset();
}

void SerialKill::reset() {
    mNumber = 0;
    mStage = 1;
    mDrops.reset();
    mBattle.hud->display->KillNode.setVisible(false);
}

void SerialKill::askThief() {
    // He does not hear of kills that a banner hides.
    if (mNumber && mBattle.hud->display->KillCount.visible()) mBattle.monsters->spawnRandBoss(mNumber);
}

void SerialKill::showNumber() {
    const std::string digits = text(mNumber);
    for (size_t place = 1; place <= 4; ++place) {
        Node& node = mBattle.hud->display->get<Node>(text("ChainNode", place));
        node.removeChildren();
        // Short numbers stand in the middle.
        const size_t digit = place - (mNumber < 100 ? 2 : 1);
        if (digit < digits.size()) node.add(make<Sprite>(text("lianshashuzi_", digits[digit], ".png")));
    }
}
