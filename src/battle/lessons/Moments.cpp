#include "src/battle/GameBattleMain.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/SerialKill.h"
#include "src/battle/gifts/ItemBlock.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "src/battle/lessons/Lessons.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/Global.h"

/// Lessons that stop a running battle when their moment has come.

namespace {
/// The next wave can be called early, and what that brings burns in a fever.
class Haste : public Lesson {
public:
    explicit Haste(Battle& itsBattle) : Lesson(itsBattle) {
        GameBattleMain& hud = *battle.hud;
        stopWhen([this, &hud] {
            const bool onFoot = hud.mNextWaveActivate[0]->visible();
            return onFoot && battle.waves->state().share > 0 && !battle.towers->towers.empty()
                   && battle.monsters->mNormalNumber <= FEW;
        });
        then([this, &hud] {
            point(hud.display->NextWave);
            say("HintGuideNextWave");
        });
        hear("GuildMessageClickNext");
        goOn();

        stopWhen([this] { return battle.fever->number() > 0 && !battle.fever->isRunning(); });
        read({"fever", {"HintGuideZoppy01", "HintGuideZoppy02", "HintGuideZoppy03"}, "", true});
        then([this, &hud] { point(hud.display->FeverButton); });
        hear("GuildMessageFeverClick");
        goOn();
    }

private:
    static constexpr int FEW = 4; ///< monsters that let a player think of more
};

/// Kill streaks bring gifts.
class Streak : public Lesson {
public:
    explicit Streak(Battle& itsBattle) : Lesson(itsBattle) {
        stopWhen([this] { return battle.streak->number() >= 3; });
        read({"streak", {"HintGuildInfo16", "HintGuildInfo17"}, "", true});
        then([this] {
            battle.gifts->createItemBlockById("DragZoppy01")->carryTo(FLIGHT, low.getPosition().inWindow());
        });
        wait(FLIGHT);
        then([this] {
            battle.gifts->setTouched(false); // also while the battle stands still
            point(over(low, high));
            say("HintGuildInfo14");
            say("HintGuildInfo15");
        });
        hear("UserToolsFinish");
        then([this] { battle.gifts->setTouched(true); });
        goOn();
    }

private:
    static constexpr double FLIGHT = 2;
    Grid &low = cell(74), &high = cell(84);
};
}

Ref<Lesson> teachHaste(Battle& battle) { return make<Haste>(battle); }
Ref<Lesson> teachStreak(Battle& battle) { return make<Streak>(battle); }
