#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/Grid.h"
#include "src/battle/gifts/ItemKinds.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "src/battle/towers/TowerMng.h"
#include "tables/Tables.h"

namespace {
/// Of another type than the last one that fell.
TowerRecord drawTower(Battle& battle, double level) {
    Roster& roster = account().player;
    const std::string number = roster.getTowerIDToItemBlock(battle.random, battle.gifts->lastType);
    battle.gifts->lastType = tables().TowerCsv.at(number).Type;
    const TowerRecord tower(number, roster.getSealTowerLevel(),
                            roster.getEquipsToItemBlock(battle.random, number));
    return level <= 3 ? tower : TowerRecord(number, tower.upgradeLevel, tower.getSuperTowerEquips());
}
}

AddTowerItem::AddTowerItem(Battle& battle, const KillPropRow& row)
    : ItemBlock(battle, row), mTower(drawTower(battle, row.EffectData)) {
    const auto figure = createArmature(mTower, level());
    figure->setSpeed(0.5f);
    figure->play("Idle");
    mDepth = figure->size().height / 2;
    mParachute->bone("Bummy").setDisplay(0, figure);
}

bool AddTowerItem::onUsed(Grid& cell) {
    if (cell.type != GridType::Build) return false;
    mBattle.towers->createTower(mTower, cell, level());
    return true;
}
