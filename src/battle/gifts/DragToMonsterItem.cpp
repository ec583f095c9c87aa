#include "src/battle/Grid.h"
#include "src/battle/gifts/ItemKinds.h"
#include "src/battle/obstacles/BlockMng.h"

bool DragToMonsterItem::onUsed(Grid& cell) {
    if (cell.type != GridType::Road && cell.type != GridType::Build) return false;
    const char size = csvData.ID == "Bomb002" ? '2' : csvData.ID == "Bomb003" ? '3' : '1';
    mBattle.blocks->layTrap(text("KillProp_Bomb_", size, "ob"), cell).changeState(cell);
    return true;
}
