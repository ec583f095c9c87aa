#include "src/frame/TowerFigure.h"

#include "engine/Engine.h"
#include "src/frame/Effects.h"
#include "src/tables/Tables.h"

void wearEquip(Armature& tower, const EquipRow& equip) {
    engine().frames.load(text("tower/", towerID(equip.Class, 1), "/equip.plist"));
    tower.bone(mSlotName[size_t(equip.Slot) - 1]).setSkin(0, equip.ModelID);
}

Ref<Armature> showTowerIconWithoutFrame(std::string_view towerId, float scale) {
    const TowerRow& row = tables().TowerCsv.at(towerId);
    const auto tower = loadArmature(row.ModelFile);
    for (const std::string& equip : row.BaseEquip) wearEquip(*tower, tables().EquipCsv.at(equip));
    tower->setScale(scale);
    return tower;
}
