#include "src/battle/towers/TowerSelect.h"

#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/Formula.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"

namespace {
constexpr float AWAY = CELL + 20; ///< from the middle of the chosen cell to that of the menu
}

TowerSelect::TowerSelect(Battle& battle) : chooseEff(load(CCBResource::Effect::CHOOSE)), mBattle(battle) {
    const auto team = account().player.getMainTowerTeam();
    mRow = load(CCBResource::UI::TOWERBUILD(std::max<size_t>(team.size(), 1)));
    mRow->setAnchor({0.5f, 0.5f});
    for (size_t i = 0; i < team.size(); ++i) addIcon(*team[i], mRow->get<Node>(text("TowerBuild", i + 1)));
    mMenu->add(mRow);
    mMenu->setVisible(false);
    mMenu->onUpdate([this](double) {
        if (mGrid && mGold != mBattle.gold) showPrices();
    });
    chooseEff->setVisible(false);
    battle.top->add(chooseEff, -1);
    battle.top->add(mMenu, 101); // above the bars and all marks
}

void TowerSelect::addIcon(const TowerRecord& tower, Node& slot) {
    const auto icon =
        load<TowerIcon>(CCBResource::UI::Tower,
                        {{"clickmage", [this, number = towerIcon.size()] { build(*towerIcon[number]); }}});
    icon->tower = &tower;
    icon->get<Node>(tower.csv->BackColor).setVisible(true);
    const auto figure = createArmature(tower);
    figure->setScale(0.62f);
    icon->Figure.add(figure);
    const bool physical = tower.csv->AtkType == AttackType::Physical;
    playLoop(physical ? icon->PhysicalType : icon->MageType,
             physical ? "eff_ui_Placeality_Prompt" : "eff_ui_Placeality_Prompt02");
    showLimit(*icon);
    icon->every(0.1, [this, shown = icon.get()](double seconds) {
        if (shown->coolDown > 0 && !mBattle.isPause()) coolDown(*shown, seconds);
    });
    slot.add(icon);
    towerIcon.push_back(icon);
}

// --- Opening and closing ---

void TowerSelect::showTowerSelect(Grid& grid) {
    if (hideTowerSelect() || towerIcon.empty()) return;
    engine().audio.playEffect("music/Game_S_Focus.mp3");
    hideCanSelectGrid(*mBattle.top, grid.getID());
    mGrid = &grid;
    const Point at = grid.getPosition().inWindow();
    chooseEff->setPosition(at);
    chooseEff->setVisible(true);
    chooseEff->playAnimation("Default Timeline");

    // Above the cell, or below it where there is no room, and not beyond the edges.
    const float half = mRow->size().width / 2, right = engine().window().width - half;
    mMenu->setPosition(std::clamp(at.x, half, right), at.y + (grid.gridY >= 10 ? -AWAY : AWAY));
    mMenu->setVisible(true);
    mMenu->setScale(0.7f);
    mMenu->run(easeBackOut(scaleTo(0.15, 1)));
    showSquare();
    showPrices();
}

bool TowerSelect::hideTowerSelect() {
    if (!std::exchange(mGrid, nullptr)) return false;
    engine().audio.playEffect("music/Game_S_Quit.mp3");
    mMenu->setVisible(false);
    chooseEff->setVisible(false);
    return true;
}

int TowerSelect::price(const TowerIcon& icon) const {
    return TowerMng::priceOn(*mGrid, icon.tower->csv->NormalPrice);
}

void TowerSelect::showSquare() {
    const RoadGrid* square = mGrid->getRoadGrid();
    const auto suits = [&](AttackType attack) {
        return square && (square->csv.Type > RoadGridType::MAttack || int(square->csv.Type) == int(attack));
    };
    for (const auto& icon : towerIcon) {
        const AttackType attack = icon->tower->csv->AtkType;
        icon->PhysicalType.setVisible(attack == AttackType::Physical && suits(attack));
        icon->MageType.setVisible(attack == AttackType::Magic && suits(attack));
    }
}

void TowerSelect::showPrices() {
    mGold = mBattle.gold;
    for (const auto& icon : towerIcon) {
        const bool payable = price(*icon) <= mGold;
        for (Label* label : {&icon->Price1, &icon->Price2}) label->setText(text(price(*icon)));
        icon->Price1.setVisible(payable);
        icon->Price2.setVisible(!payable);
        icon->Mask.setVisible(!payable || icon->coolDown > 0);
    }
}

void TowerSelect::showLimit(TowerIcon& icon) const {
    const std::optional<int> left = mBattle.mission->buildsLeft(icon.tower->csv->Prototype);
    icon.TipBG.setVisible(left && *left >= 0);
    icon.TipNumberZero.setVisible(left && *left > 0);
    icon.TipNumberZero.setText(text(left.value_or(0)));
    icon.Tipgantanhao.setVisible(left && *left == 0);
    icon.Tipposui.setVisible(left && *left < 0);
}

// --- Building ---

void TowerSelect::build(TowerIcon& icon) {
    if (!mGrid) return;
    Grid& grid = *mGrid;
    if (grid.type != GridType::Build) return void(hideTowerSelect()); // someone has come there meanwhile
    const int cost = price(icon);
    if (mBattle.gold < cost || icon.coolDown > 0) {
        engine().audio.playEffect("sound/Common_S_Error.mp3");
        return icon.Disable.add(loadEffect(CCBResource::Effect::BUYTOWERDISABLE));
    }
    mBattle.gold -= cost;
    account().game.jelly_consume_count += cost;
    mBattle.towers->createTower(*icon.tower, grid);
    mBattle.mission->judgeTowerUseComplete(icon.tower->csv->Prototype);
    hideTowerSelect();
    showLimit(icon);
    icon.coolDown = icon.tower->csv->TowerCD;
    coolDown(icon, 0);
}

void TowerSelect::coolDown(TowerIcon& icon, double seconds) {
    icon.coolDown -= seconds;
    icon.CoolDown.setPercentage(float(100 * icon.coolDown / icon.tower->csv->TowerCD));
    icon.Seconds.setText(icon.coolDown > 0 ? text(std::ceil(icon.coolDown)) : "");
    if (icon.coolDown > 0) return;
    if (mGrid) showPrices();
    icon.MageIcon.add(createCCSEffect("eff_CD_Refresh", {}, removeAtEnd));
}

void TowerSelect::clickNextWave(double percent) {
    for (const auto& icon : towerIcon)
        if (icon->coolDown > 0) coolDown(*icon, Formula::getNextWaveTowerCD(percent));
}

void TowerSelect::endCoolDowns() {
    for (const auto& icon : towerIcon)
        if (icon->coolDown > 0) coolDown(*icon, icon->coolDown);
}
