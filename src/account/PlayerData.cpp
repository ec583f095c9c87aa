#include "src/account/PlayerData.h"

#include "base/Json.h"
#include "engine/Engine.h"
#include "src/common/GameEvents.h"
#include "src/net/Endpoints.h"

namespace {
struct PlayerRecord {
    int64_t gold = field("gold"), gem = field("gem");
    int strength = field("strength"), strength_cd = field("strength_cd");
    int exp = field("exp");
    bool energy_status = field("energy_status");
    int energy_time = field("energy_time");
    std::string dis_name = field("dis_name", ""), uname = field("uname", "");
    int icon = field("icon");
};
}

void PlayerData::initPlayer(const Json& json) {
    const auto record = read<PlayerRecord>(json);
    const int64_t now = engine().clock.seconds();
    mGold = record.gold;
    mGem = record.gem;
    mStrength = record.strength;
    leftTime = record.strength_cd;
    mSyncTime = now;
    mSyncTimeDailyEnergy = now + record.energy_time;

    const PlayerLevel level = playerLevel(record.exp);
    mLevel = level.level;
    mExp = level.inside;
    mExpPercent = 100. * level.inside / level.required;
    if (!mLevelCompose) mLevelCompose = mLevel;

    playerName = record.dis_name;
    playerIcon = record.icon;
    ThirdParty& platform = server().thirdParty;
    if (!record.dis_name.empty()) platform.displayName = record.dis_name;
    if (!record.uname.empty()) platform.uid = record.uname;

    if (std::exchange(mDailyEnergyFlag, record.energy_status) != record.energy_status)
        engine().events.send(MSG_ENERGY);
}

bool PlayerData::canComposeTower() const {
    return std::ranges::any_of(tables().TowerCsv, [&](const TowerRow& row) {
        return row.ID == row.Prototype && !hasCategoryOfTower(row.ID)
               && getTowerPieceCount(row.UpgradeMaterial) >= row.MadeUp;
    });
}

std::string PlayerData::getPvpLvlIndex() const {
    for (const CorpsInfo& corps : getMainCorps()) {
        const TowerRecord* const lord = getTowerDetail(corps.no);
        if (lord && corps.lvl < lord->upgradeLevel && tables().CorpsExp.at(corps.lvl).LevelExp <= mGold)
            return corps.id;
    }
    return "";
}

void PlayerData::updateStrength() {
    if (mStrength >= FULL_STAMINA) return;
    const int64_t now = engine().clock.seconds();
    const int64_t passed = std::max<int64_t>(0, now - std::exchange(mSyncTime, now)) - leftTime;
    if (passed >= 0) {
        mStrength = int(std::min<int64_t>(FULL_STAMINA, mStrength + passed / STAMINA_SECONDS + 1));
        leftTime = STAMINA_SECONDS - int(passed % STAMINA_SECONDS);
    } else {
        leftTime = int(-passed);
    }
    mLifeCountDownStr = text(leftTime / 60, ':', padded(leftTime % 60, 2));
}
