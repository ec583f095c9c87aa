#include "tools/defender/Legions.h"

#include "base/Json.h"
#include "server/Computers.h"
#include "server/Legion.h"
#include "src/battle/kinds/TowerKind.h"

PVPData computerBattle(int own, int enemy, uint64_t seed) {
    const auto side = [](int number) {
        Account player = computerPlayer(number, COMPUTERS);
        for (OwnedTower& tower : player.towers) // until all can fight
            if (const int type = tower.row().Type; !TowerKind::exists(type)) {
                const int other = type % 8 + 1;
                tower.no = towerID(other, tower.row().TypeLevel);
                for (int slot = 1; slot <= 3; ++slot)
                    tower.equipment[size_t(slot) - 1].id =
                        equipID(other, slot, tower.row().TypeLevel, 1 + number % 2);
            }
        return battleSide(player, number, COMPUTERS);
    };
    PVPData data(Json::parse(object("self", side(own), "enemy", side(enemy)).text));
    data.seed = seed;
    return data;
}
