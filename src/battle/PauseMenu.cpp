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
}

PauseMenu::PauseMenu(GameScene& scene) : mScene(scene) {
    const auto choice = [this](std::function<void()> function) {
        return [=, this] {
            close();
            function();
        };
    };
    // The battle is only given up when there is another try.
    const auto restart = [this, begin = choice([this] { mScene.flow.restart(); })] {
        playButtonSound();
        mScene.flow.offerTry({*mMenu, begin});
    };
    const auto menu = load<Menu>(CCBResource::UI::BATTLEMENU, {{"onClickContinue", choice([this] {
                                                                    playButtonSound();
                                                                    mScene.battle()->gameResume();
                                                                })},
                                                               {"onClickReStart", restart},
                                                               {"onClickExit", choice([this] {
                                                                    playButtonSound();
                                                                    mScene.flow.quit();
                                                                })}});
    const Battle& battle = *scene.battle();
    const bool named = !battle.hasStars();
    menu->TollgateName.setVisible(named);
    menu->NormalLevel.setVisible(!named);
    menu->TollgateName.setText(battle.isSpecial() ? battle.level.Information : getMessage("HintInfinity"));
    menu->Level.setText(getMessage("HintLevel"));
    menu->LevelNumber.setText(text(getTollgateIndex(battle.level.ID)));
    const int price = scene.flow.priceOfTry().value_or(0);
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
