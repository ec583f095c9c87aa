#include "src/screens/Arrival.h"

#include "engine/Layout.h"
#include "src/account/Account.h"
#include "src/frame/Global.h"
#include "src/frame/LoadingScene.h"
#include "src/frame/TowerFigure.h"
#include "src/screens/WorldMap.h"
#include "src/tables/Messages.h"

namespace {
struct Arrival : Layout {
    Node &Portrait = member("Portrait"), &Team = member("Team");
    Label &Name = member("Name"), &Level = member("Level"), &Gold = member("Gold"), &Gem = member("Gem"),
          &Strength = member("Strength");
};
}

void showArrival() {
    const auto scene = makeLayer();
    const auto layout = load<Arrival>("ccbUI/arrival", {{"onClickPlay", [] {
                                                             TollgateData& levels = account().tollgate;
                                                             levels.setTollgate(levels.getLastUnlock());
                                                             WorldMap::show();
                                                         }}});
    layout->setPosition(Global::centerPoint());
    scene->add(layout);

    const PlayerData& player = account().player;
    layout->Portrait.add(account().head.showIcon());
    layout->Name.setText(player.playerName);
    layout->Level.setText(fillText(getMessage("HintTollgate"), account().tollgate.getLastUnlock()));
    layout->Gold.setText(text(player.mGold));
    layout->Gem.setText(text(player.mGem));
    layout->Strength.setText(text(player.mStrength));

    const auto team = account().player.getMainTowerTeam();
    for (size_t i = 0; i < team.size(); ++i) {
        const auto hero = showTowerIconWithoutFrame(team[i]->csv->ID, 1.8f);
        hero->setPosition((float(i) - float(team.size() - 1) / 2) * 150, 0);
        hero->play("Idle");
        layout->Team.add(hero);
    }
    LoadingScene::start(scene);
}
