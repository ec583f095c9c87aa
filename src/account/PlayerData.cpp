#include "src/account/PlayerData.h"

#include "engine/Engine.h"
#include "src/frame/GameEvents.h"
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
    mPointTime = now - (STAMINA_SECONDS - record.strength_cd);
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
    engine().events.send(MSG_PLAYER);
}

void PlayerData::updateStrength() {
    if (mStrength >= ENOUGH_STAMINA) return;
    const int64_t now = engine().clock.seconds();
    const int64_t passed = std::max<int64_t>(0, now - mPointTime);
    mStrength = int(regainedStamina(mStrength, passed));
    mPointTime = now - passed % STAMINA_SECONDS;
    const int64_t left = STAMINA_SECONDS - passed % STAMINA_SECONDS;
    mLifeCountDownStr = text(left / 60, ':', padded(int(left % 60), 2));
}
