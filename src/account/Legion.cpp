#include "src/account/Legion.h"

#include "base/Json.h"
#include "engine/Engine.h"
#include "tables/Rules.h"

int secondsToEvening() {
    constexpr int DAY = 24 * 3600;
    const Calendar now = engine().clock.calendar();
    const int left = (EVENING - now.hour) * 3600 - now.minute * 60 - now.second;
    return left > 0 ? left : left + DAY;
}

std::vector<const LordRecord*> Legion::getMainLordTeam() const {
    std::vector<const LordRecord*> team;
    for (const std::string& id : mLordTeam) team.push_back(&lords.at(id));
    return team;
}

std::vector<Legion::CorpsInfo> Legion::getMainCorps() const {
    if (mLordTeam.empty()) return mPvpEnemyInfo;
    std::vector<CorpsInfo> team;
    for (const LordRecord* lord : getMainLordTeam())
        team.push_back({lord->lord_id, lord->lord_no, lord->corps_level});
    return team;
}

void Legion::initPvpPlayerData(const Json& reply) {
    // All is read before any of it counts: a team never has lords who are not there.
    const Json& self = reply.at("self_pvp_user_data");
    const Json& team = self.at("formation");
    const auto own = read<PvpUserRecord>(self);
    const int rank = read<int>(reply.at("daily_pvp_rank"));
    const auto all = readLords(reply.at("self_pvp_mgr_user_data"));
    mPvpPlayerData = own;
    mDaily_pvp_rank = rank;
    lords.clear();
    for (const LordRecord& lord : all) lords.emplace(lord.lord_id, lord);
    updateLords(team);
    mUpdateFlag = false;
}

void Legion::initPvpTop3Data(const Json& list) {
    for (const auto& user : read<std::vector<PvpUserRecord>>(list))
        mPvpTop3Data.insert_or_assign(user.rank, user);
}

void Legion::initPvpEnemyInfo(const Json& section) {
    if (section.contains("corps")) mPvpEnemyInfo = read<std::vector<CorpsInfo>>(section["corps"]);
}

void Legion::updateLords(const Json& list) {
    auto team = readLords(list);
    std::ranges::sort(team, {}, &LordRecord::pos);
    mLordTeam.clear();
    for (const LordRecord& lord : team) {
        mLordTeam.push_back(lord.lord_id);
        lords.insert_or_assign(lord.lord_id, lord);
    }
    mUpdateFlag = true;
}

void Legion::updateLordStatus(const Json& levels) {
    for (const auto& [id, level] : read<std::map<std::string, Level>>(levels))
        if (const auto lord = lords.find(id); lord != lords.end()) lord->second.corps_level = level;
    mUpdateFlag = true;
}

void Legion::updateCorpsShop(const Json& list) {
    constexpr size_t PLACES = 8;
    mMeritOffers = read<std::vector<MeritOffer>>(list);
    if (mMeritOffers.size() > PLACES) mMeritOffers.erase(mMeritOffers.begin() + PLACES, mMeritOffers.end());
    mOffersEnd = engine().clock.seconds() + secondsToEvening();
}

void Legion::updateChallenges(const Json& left) {
    mPvpPlayerData.daily_times = read<int>(left);
    mUpdateFlag = true;
}

bool Legion::areOffersOld() const {
    const double left = mOffersEnd - engine().clock.seconds();
    return mMeritOffers.empty() || left <= 0 || left > 24 * 3600; // the clock may be set back
}

void Legion::initPvpEnemyData(const Json& list) { mPvpEnemyData = read<std::vector<PvpUserRecord>>(list); }
