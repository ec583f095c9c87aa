#include "src/battle/monsters/WaveDelegate.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/FortressWave.h"
#include "src/battle/monsters/InfiniteWave.h"
#include "src/battle/monsters/MonsterWave.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/obstacles/BlockMng.h"
#include "tables/Tables.h"

std::unique_ptr<WaveDelegate> WaveDelegate::create(Battle& battle) {
    if (battle.isInfinite()) return std::make_unique<InfiniteWave>(battle);
    if (tables().WaveCsv.find(battle.level.ID).empty())
        throw std::runtime_error(text("level ", battle.level.ID, " has no waves"));
    if (battle.hasFortresses()) return std::make_unique<FortressWave>(battle);
    return std::make_unique<MonsterWave>(battle);
}

int WaveDelegate::getBlockLevel() const { return TollgateData::getTollgateBlockLevel(mBattle.level); }

void WaveDelegate::createFortress(int path) {
    const auto fortress = make<Fortress>(mBattle, path);
    fortresses.push_back(fortress);
    mBattle.blocks->blockList.push_back(fortress);
    if (EscortWalk* const escort = mBattle.terminal->escort.get())
        escort->stops.push_back(
            {fortress->cells().front()->getID(), [woken = fortress.get()] { woken->wake(); }});
}
