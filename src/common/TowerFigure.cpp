#include "src/common/TowerFigure.h"

#include "engine/Engine.h"
#include "src/common/Effects.h"
#include "tables/Tables.h"

void wearEquip(Armature& tower, const EquipRow& equip) {
    engine().frames.load(text("tower/", towerID(equip.Class, 1), "/equip.plist"));
    tower.bone(mSlotName[size_t(equip.Slot) - 1]).setSkin(0, equip.ModelID);
}

Color nameColor(const TowerRow& row) {
    const auto parts = splitList(row.Color); // "90;255;113;"
    const auto part = [&](size_t i) { return uint8_t(toNumber(parts.at(i)).value_or(255)); };
    return {part(0), part(1), part(2)};
}

Ref<Armature> showTowerIconWithoutFrame(std::string_view towerId, float scale) {
    const TowerRow& row = tables().TowerCsv.at(towerId);
    const auto tower = loadArmature(row.ModelFile);
    for (const std::string& equip : row.BaseEquip) wearEquip(*tower, tables().EquipCsv.at(equip));
    tower->setScale(scale);
    return tower;
}
