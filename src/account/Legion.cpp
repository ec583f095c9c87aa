#include "src/account/Legion.h"

#include "base/Json.h"
#include "src/account/Account.h"

std::string Legion::getPvpLvlIndex() const {
    for (const CorpsInfo& corps : mPvpEnemyInfo) {
        const TowerRecord* tower = account().player.getTowerDetail(corps.no);
        if (tower && corps.lvl < tower->upgradeLevel
            && tables().CorpsExp.at(corps.lvl).LevelExp <= account().player.mGold)
            return corps.id;
    }
    return "";
}

void Legion::initPvpPlayerData(const Json& reply) {
    const Json& own = reply.at("self_pvp_user_data");
    mPvpPlayerData = read<PvpUserRecord>(own);
    mDaily_pvp_rank = read<int>(reply.at("daily_pvp_rank"));
    lords.clear();
    for (auto& lord : read<std::vector<LordRecord>>(reply.at("self_pvp_mgr_user_data")))
        lords.emplace(lord.lord_id, lord);
    updateLords(own.at("formation"));
    for (const LordRecord& lord : mLordTeam)
        for (CorpsInfo& corps : mPvpEnemyInfo)
            if (corps.id == lord.lord_id) corps.lvl = lord.corps_level;
}

void Legion::initPvpTop3Data(const Json& list) {
    for (const auto& user : read<std::vector<PvpUserRecord>>(list))
        mPvpTop3Data.insert_or_assign(user.rank, user);
}

void Legion::initPvpEnemyInfo(const Json& section) {
    if (section.contains("corps")) mPvpEnemyInfo = read<std::vector<CorpsInfo>>(section["corps"]);
}

void Legion::updateLords(const Json& list) {
    mLordTeam = read<std::vector<LordRecord>>(list);
    std::ranges::sort(mLordTeam, {}, &LordRecord::pos);
}

void Legion::updateLordStatus(const Json& levels) {
    for (const auto& [id, level] : read<std::map<std::string, int>>(levels))
        for (LordRecord& lord : mLordTeam)
            if (lord.lord_id == id) lord.corps_level = level;
}

void Legion::initPvpEnemyData(const Json& list) { mPvpEnemyData = read<std::vector<PvpUserRecord>>(list); }
