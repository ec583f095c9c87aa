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

std::string titleOf(const TollgateRow& event) {
    const std::string key = text("TollgateName_", event.ID), title = getMessage(key);
    return title == key ? event.Information : title;
}
}

PauseMenu::PauseMenu(GameScene& scene) : mScene(scene) {
    const auto choice = [](std::function<void()> function) {
        return [=] {
            playButtonSound();
            function();
        };
    };
    const auto resume = [this] {
        close();
        mScene.battle()->gameResume();
    };
    const auto restart = [this] {
        close();
        mScene.flow.restart();
    };
    const auto leave = [this] {
        close();
        mScene.flow.quit();
    };
    // The battle is only given up when there is another try.
    const auto askRestart = [=, this] { mScene.flow.offerTry({*mMenu, restart}); };
    const auto menu = load<Menu>(CCBResource::UI::BATTLEMENU, {{"onClickContinue", choice(resume)},
                                                               {"onClickReStart", choice(askRestart)},
                                                               {"onClickExit", choice(leave)}});
    const Battle& battle = *scene.battle();
    const bool named = !battle.hasStars();
    menu->TollgateName.setVisible(named);
    menu->NormalLevel.setVisible(!named);
    menu->TollgateName.setText(battle.isSpecial() ? titleOf(battle.level) : getMessage("HintInfinity"));
    menu->Level.setText(getMessage("HintLevel"));
    menu->LevelNumber.setText(text(getTollgateIndex(battle.level.ID)));
    const float longer = menu->Level.size().width - menu->LevelNumber.size().width;
    menu->NormalLevel.setPosition(menu->NormalLevel.position() + Point{longer / 2, 0}); // both in the middle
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
