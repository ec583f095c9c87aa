#include "engine/Sprite.h"
#include "src/battle/Signals.h"
#include "src/battle/gifts/ItemKinds.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSell.h"

namespace {
constexpr float REACH = 2 * CELL;
constexpr float PICTURE_RADIUS = 60;

bool isThere(const Tower& tower) { return !tower.isTaken() && !tower.getTransfiguration(); }
}

bool DragToTowerItem::began() {
    if (raises()) {
        mBattle.towers->showFreeUpgrades(true);
        mBattle.towerSell->hideTowerSell();
    }
    if (csvData.TargetType == "Circle") {
        mRange = make<Sprite>("skillSputtering.png");
        mRange->setScale(REACH / PICTURE_RADIUS);
        add(mRange, -1);
    }
    return ItemBlock::began();
}

std::vector<Ref<Tower>> DragToTowerItem::targets(const Grid* cell) const {
    const Tower* const aimed = cell ? cell->getTower() : nullptr;
    if (!aimed || !isThere(*aimed) || (raises() && aimed->isFullyRaised())) return {};
    std::vector<Ref<Tower>> found;
    for (const Ref<Tower>& tower : mBattle.towers->towers)
        if (tower.get() == aimed
            || (csvData.TargetType == "Circle" && isThere(*tower) && !(raises() && tower->isFullyRaised())
                && distance(tower->getPosition(), aimed->getPosition()) <= REACH))
            found.push_back(tower);
    return found;
}

void DragToTowerItem::tint(const std::vector<Ref<Tower>>& taken) const {
    for (const Ref<Tower>& tower : mBattle.towers->towers)
        std::ranges::count(taken, tower.get(), &Ref<Tower>::get) ? tower->beSkillSelected()
                                                                 : tower->resetColor();
}

void DragToTowerItem::moved(Point place, Grid* cell) {
    ItemBlock::moved(place, cell);
    tint(targets(cell));
}

void DragToTowerItem::ended(Grid* cell) {
    tint({});
    if (const auto range = std::exchange(mRange, nullptr)) range->remove();
    const bool overTower = cell && cell->getTower();
    ItemBlock::ended(cell);
    if (raises()) mBattle.towers->showFreeUpgrades(false);
    if (overTower) engine().events.send(MSG_GIFT_TO_TOWER);
}

bool DragToTowerItem::onUsed(Grid& cell) {
    const auto towers = targets(&cell);
    for (const Ref<Tower>& tower : towers)
        raises() ? tower->upGradeFree(int(csvData.EffectData)) : protect(*tower, csvData);
    return !towers.empty();
}
