#include "src/battle/PauseMenu.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/GameScene.h"
#include "src/common/CCBResource.h"
#include "src/common/Global.h"
#include "src/common/Sounds.h"
#include "tables/Messages.h"

namespace {
struct Menu : Layout {
    Label& TollgateName = member("TollgateName");
    Node& NormalLevel = member("NormalLevel");
    Label& Level = member("Level");
    Label& LevelNumber = member("LevelNumber");
    Node& Price = member("Price");
    Label& Cost = member("Cost"); ///< of a restart
};

/// Energy that the level takes when it is entered once more.
int priceOf(const Battle& battle) {
    const int level = battle.level.ID;
    if (!battle.hasStars()) return battle.level.CostStrength;
    if (level == 1 && !account().tollgate.getStar(level)) return 0;
    const auto [left, extra] = account().tollgate.getRemainTimes(level);
    return left ? getCost(battle.level, left) : getExtraCost(battle.level, extra);
}
}

PauseMenu::PauseMenu(GameScene& scene) : mScene(scene) {
    const auto choice = [this](std::function<void()> function) {
        return [=, this] {
            playButtonSound();
            close();
            function();
        };
    };
    const auto menu = load<Menu>(CCBResource::UI::BATTLEMENU,
                                 {{"onClickContinue", choice([this] { mScene.battle()->gameResume(); })},
                                  {"onClickReStart", choice([this] { mScene.flow.restart(); })},
                                  {"onClickExit", choice([this] { mScene.flow.quit(); })}});
    const Battle& battle = *scene.battle();
    const bool named = !battle.hasStars();
    menu->TollgateName.setVisible(named);
    menu->NormalLevel.setVisible(!named);
    menu->TollgateName.setText(
        getMessage(battle.isSpecial() ? text("TollgateName_", battle.level.ID) : "HintInfinity"));
    menu->Level.setText(getMessage("HintLevel"));
    menu->LevelNumber.setText(text(getTollgateIndex(battle.level.ID)));
    const int price = priceOf(battle);
    menu->Price.setVisible(price);
    menu->Cost.setText(text(price));
    menu->setPosition(Global::centerPoint());
    menu->setVisible(false);
    battle.ui->add(menu, 10);
    mMenu = menu;
}

void PauseMenu::open() {
    if (!mScene.battle()->gamePause()) return;
    mMenu->setVisible(true);
    engine().director.pause();
    engine().audio.pauseEffects();
}

void PauseMenu::close() {
    mMenu->setVisible(false);
    engine().director.resume();
    engine().audio.resumeEffects();
}
