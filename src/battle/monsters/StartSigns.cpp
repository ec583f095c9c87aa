#include "src/battle/monsters/StartSigns.h"

#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/common/Global.h"
#include "tables/MonsterTables.h"

StartSigns::StartSigns(Battle& battle) {
    for (int path = 1; path <= battle.map->getPathCount(); ++path) {
        if (battle.map->isPathLoop(path)) continue;
        const auto sign = loadArmature("Wujian/Level_T_Start/Level_T_Start_Act.ExportJson");
        sign->setPosition(battle.map->getPathGrid(path, 1)->getPosition().inMapLayer());
        sign->play("Start");
        battle.under->add(sign, double(Global::UNDER_ZORDER_TOWER) - 0.5); // behind the towers
        mSigns[path] = sign;
    }
}

void StartSigns::playStartAnim(int path, const MonsterRow& monster) {
    const auto sign = mSigns.find(path);
    if (sign == mSigns.end()) return;
    sign->second->play(monster.Type == MonsterType::Boss         ? "NormalStart"
                       : monster.IsFlight == FlightType::Flying  ? "FlightStart"
                       : monster.IsFlight == FlightType::Stealth ? "StealthStart"
                                                                 : "Start");
}
