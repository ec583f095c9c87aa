#include "tools/defender/Legions.h"

#include "base/Json.h"
#include "server/Armies.h"
#include "server/Computers.h"

PVPData computerBattle(int own, int enemy, uint64_t seed) {
    const auto side = [](int number) {
        return battleSide(computerPlayer(number, COMPUTERS, "EN"), number, COMPUTERS);
    };
    PVPData data(Json::parse(object("self", side(own), "enemy", side(enemy)).text));
    data.seed = seed;
    return data;
}
