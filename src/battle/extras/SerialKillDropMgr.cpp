#include "src/battle/extras/SerialKillDropMgr.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "tables/Tables.h"

void SerialKillDropMgr::reset() {
    mStage = 1;
    mNumber = stageRow(tables().KillDropLevelCsv, mStage).StageKillNum;
}

void SerialKillDropMgr::addKillMonster() {
    if (--mNumber > 0) return;
    dropBonusItem(stageRow(tables().KillDropLevelCsv, mStage).drawQuality(mBattle.random.real()));
    mNumber = stageRow(tables().KillDropLevelCsv, ++mStage).StageKillNum;
}

void SerialKillDropMgr::dropBonusItem(int quality) {
    const TollgateData& levels = account().tollgate;
    auto open = openKillProps(
        quality, getTollgateIndex(levels.isHardMode() ? levels.getLastUnlockHard() : levels.getLastUnlock()));
    std::string& last = account().lastGift;
    if (open.size() > 1) std::erase_if(open, [&](const KillPropRow* row) { return row->ID == last; });
    if (open.empty()) return;
    const KillPropRow& row = *open[size_t(mBattle.random.range(0, int64_t(open.size()) - 1))];
    last = row.ID;
    mBattle.gifts->createItemBlock(row);
}
