#include "src/battle/pvp/PVPScene.h"

void PVPScene::start(const Json&) { leaveBattle(); }
