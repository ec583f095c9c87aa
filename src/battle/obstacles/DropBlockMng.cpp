#include "src/battle/obstacles/DropBlockMng.h"

#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/obstacles/Traps.h"

void DropBlockMng::beginStep() {
    mArmed.clear();
    for (const Ref<Block>& block : mBattle.blocks->blockList)
        if (auto* const trap = dynamic_cast<DropBlock*>(block.get()); trap && trap->isArmed())
            mArmed.emplace_back(trap);
}

void DropBlockMng::stopMonster(Monster& monster, double seconds) {
    for (const Ref<DropBlock>& trap : mArmed)
        if (trap->isArmed() && monster.alive()) trap->meet(monster, seconds);
}

void DropBlockMng::checkBombAllBlock() {
    const auto blocks = mBattle.blocks->blockList; // obstacles go meanwhile, and others come
    for (const Ref<Block>& block : blocks)
        if (auto* const bomb = dynamic_cast<Bomb*>(block.get()); bomb && bomb->isArmed()) bomb->explode();
}

bool DropBlockMng::isReserved(const Grid& cell) const {
    GameMap& map = *mBattle.map;
    for (int path = 1; path <= map.getPathCount(); ++path)
        if (&cell == map.getPathGrid(path, 1) || &cell == &map.getEndGrid(path)) return true;
    for (const auto& [number, rail] : map.rails())
        if (std::ranges::count(rail, cell.getID())) return true;
    return std::ranges::any_of(mBattle.blocks->blockList, [&](const Ref<Block>& block) {
        const auto* const trap = dynamic_cast<const DropBlock*>(block.get());
        return trap && trap->grid == &cell;
    });
}

std::vector<Grid*> DropBlockMng::blast(const DropBlock& trap) const {
    constexpr int SQUARE[] = {-11, -10, -9, -1, 0, 1, 9, 10, 11},
                  CROSS[] = {-20, -10, -2, -1, 0, 1, 2, 10, 20};
    std::vector<Grid*> cells;
    for (int step : trap.csv.DamageGrid == 2 ? SQUARE : CROSS)
        if (Grid* const cell = mBattle.map->getGrid(trap.grid->getID() + step)) cells.push_back(cell);
    return cells;
}

void DropBlockMng::reach(const DropBlock& trap, const std::function<void(Monster&)>& call) const {
    const std::vector<Grid*> cells = blast(trap);
    for (Monster& monster : *mBattle.monsters)
        if (monster.alive() && std::ranges::count(cells, mBattle.map->getGrid(monster.getPosition())))
            call(monster);
}
