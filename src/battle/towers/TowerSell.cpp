#include "src/battle/towers/TowerSell.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/CCBResource.h"
#include "src/common/Global.h"
#include "src/common/GuildClipLayer.h"
#include "src/common/Sounds.h"

TowerSell::TowerSell(Battle& battle)
    : upBtn(load<UpgradeButton>(
        CCBResource::UI::TOWERUPBTN,
        {{"onClickTowerUpgradeButton", [this] { use([](Tower& chosen) { chosen.upGrade(); }); }}})),
      mBattle(battle),
      mSellButton(load<SellButton>(CCBResource::UI::TOWERSELLBTN,
                                   {{"sell",
                                     [this] {
                                         playButtonSound();
                                         askToSell(true);
                                     }},
                                    {"sellyes", [this] { use([](Tower& chosen) { chosen.sell(); }); }}})),
      mRings(load(CCBResource::UI::TOWERSELL)), mBar(load(CCBResource::UI::BAR_POWER)) {
    mBar->setAnchor({0.5f, 0.5f});
    mBar->setPosition(0, CELL / 2);
    mMenu->add(mBar);
    mMenu->add(mRings);
    mMenu->setVisible(false);
    mMenu->onUpdate([this](double) {
        if (isOpened()) refresh();
    });
    battle.ui->add(mMenu);
}

Tower* TowerSell::tower() const {
    Tower* const tower = isOpened() ? mTower.get() : nullptr;
    return tower && !tower->isTaken() ? tower : nullptr;
}

void TowerSell::askToSell(bool ask) {
    mSellButton->TowerSell.setVisible(!ask);
    mSellButton->TowerSellYes.setVisible(ask);
}

void TowerSell::use(const std::function<void(Tower&)>& action) {
    Tower* const chosen = tower();
    hideTowerSell();
    if (chosen) action(*chosen);
}

void TowerSell::showTowerSell(Tower& chosen) {
    const bool again = tower() == &chosen;
    hideTowerSell();
    if (again || !chosen.beSelected()) return;
    mTower = &chosen;
    const MapPoint place = chosen.getPosition();
    mMenu->setPosition(place.inWindow());
    mMenu->setVisible(true);
    mMenu->setScale(0.7f);
    mMenu->run(easeBackOut(scaleTo(0.15, 1)));
    placeButtons(int(place.x / CELL) + 1, int(place.y / CELL) + 1);

    showDrag(place.x < Global::winSize.width / 2 ? 1 : -1);
    askToSell(false);
    // Lessons need every tower, also until the first level has a star.
    mSellButton->TowerSell.setEnabled(mBattle.isShowMonster && account().tollgate.getStar(1) > 0);
    const TowerSkill& attack = chosen.skill(AttackKind::Basic);
    mRings->get<Node>("ATTRange").setScale(float(attack.getRange() / 125));
    mRings->get<Node>("ATTRange2").setScale(float(attack.getBlindRange() / 85));
    refresh();
}

void TowerSell::showDrag(float inwards) {
    if (const auto old = std::exchange(mDrag, nullptr)) old->remove();
    if (mTower->isReadyToCast())
        mDrag = showDraggingFinger(*mMenu, {{}, {inwards * 1.4f * CELL, 0.6f * CELL}});
}

void TowerSell::placeButtons(int column, int row) {
    const char* const inwards = column <= 4 ? "RightNode" : "LeftNode";
    mRings->get<Node>(row >= 10 ? inwards : "TopNode").add(upBtn);
    mRings->get<Node>(row <= 3 ? inwards : "BottomNode").add(mSellButton);
}

void TowerSell::refresh() {
    Tower* const shown = tower();
    if (!shown) return hideTowerSell();
    const bool last = shown->isFullyRaised();
    upBtn->TowerUpgradeButton.setVisible(!last);
    upBtn->TowerUpgradeButton.setEnabled(mBattle.gold >= shown->getUpgradePrice());
    upBtn->TowerUpgradeNode.setVisible(!last);
    upBtn->TowerUpgradePrice.setText(text(shown->getUpgradePrice()));
    upBtn->Topgrade.setVisible(last);
    mSellButton->TowerSellPrice.setText(text(shown->getSellPrice()));
    mBar->setVisible(last); // only then it gathers power
    mBar->get<ProgressTimer>(1).setPercentage(float(shown->getNowPower()));
}
