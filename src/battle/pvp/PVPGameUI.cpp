#include "src/battle/pvp/PVPGameUI.h"

#include "src/account/HeadData.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Sounds.h"

namespace {
/// Members for the opponent end so.
std::string ending(PvpSide side) { return side == PvpSide::Player ? "" : "Rt"; }
}

PVPGameUI::PVPGameUI(const PVPControl& battle)
    : layer(load(CCBResource::UI::PVPPANEL, {{"onClickEvolveButton3",
                                              [this] {
                                                  playButtonSound();
                                                  setSpeed(2);
                                              }},
                                             {"onClickEvolveButton2",
                                              [this] {
                                                  playButtonSound();
                                                  setSpeed(1);
                                              }}})),
      mBattle(battle) {
    setSpeed(1);
    layer->get<Node>("ImageNodeLeft").add(HeadData::showIcon());
    layer->get<Node>("ImageNodeRight").add(HeadData::showIcon("", battle.data.enemy.icon));
    layer->get<Label>("CCLabelTTF6").setText(account().player.playerName);
    layer->get<Label>("CCLabelTTF7").setText(battle.data.enemy.dis_name);
    showSide(battle.player);
    showSide(battle.enemy);
}

void PVPGameUI::showSide(const PVPPlayerMng& side) {
    for (int army = 1; army <= 5; ++army)
        layer->get<Node>(text("TowerNode", army, ending(side.side)))
            .add(createArmature(side.legion.formation[size_t(army) - 1].lord()));

    const int number = int(side.side);
    const auto widget = load(CCBResource::UI::PVPHPBAR);
    widget->child(3 - number)->setVisible(false);
    layer->get<Node>(text("BarCCNode", number)).add(widget);

    layer->every(0.1, [this, &side, &bar = widget->get<ProgressTimer>(number)](double) {
        bar.setPercentage(float(100 * side.getHp()));
        for (int army = 1; army <= 5; ++army)
            layer->get<Node>(text("Mask", ending(side.side), army)).setVisible(side.hasLostLord(army));
    });
}

MapPoint PVPGameUI::place(PvpSide side, int army) const {
    const char* const name = side == PvpSide::Player ? "Player" : "Other";
    return MapPoint::fromWindow(layer->get<Node>(text(name, army)).windowPosition());
}

void PVPGameUI::setSpeed(int speed) {
    layer->get<Node>("BeginButton3").setVisible(speed == 1);
    for (const char* const name : {"BeginButton", "PvpNumber"}) layer->get<Node>(name).setVisible(speed == 2);
    engine().director.setTimeScale(speed);
}
