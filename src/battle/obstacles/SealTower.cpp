#include "src/battle/obstacles/SealTower.h"

#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "tables/Tables.h"

namespace {
const ObstacleRow& rowOf(const Battle& battle) {
    return tables().BlockCsv.at(text("Level", battle.level.MapID, "_Tower"));
}

Ref<Node> ice(const Battle& battle) {
    const auto ice = createCCSEffect(rowOf(battle).ModelID, {}, {}, false);
    ice->setScale(1);
    ice->setPosition(0, 17); // around the body
    return ice;
}

double life(const Battle& battle) {
    return battle.level.ID == 1 ? 1 : rowOf(battle).hp(battle.blocks->level());
}
}

SealTower::SealTower(Battle& battle, Grid& cell, const MapTower& tower)
    : Block(battle, rowOf(battle), cell, life(battle), ice(battle)), mCell(cell),
      mRecord(tower.ID, account().player.getSealTowerLevel(),
              {Equip(tower.MainHand), Equip(tower.OffHand), Equip(tower.Head)}),
      mLevel(tower.Level) {
    const auto figure = createArmature(mRecord, mLevel);
    figure->setPosition(TowerDisplay::FEET);
    node->add(figure, -1);
    if (cell.gridX == 1) node->setScale(-1, 1); // into the field
}

bool SealTower::die() {
    mBattle.blocks->layer->add(createDieEff(getPosition().inMapLayer()));
    mBattle.towers->createTower(mRecord, mCell, mLevel);
    return true;
}
