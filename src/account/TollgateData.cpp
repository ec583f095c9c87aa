#include "src/account/TollgateData.h"

#include "base/Json.h"
#include "base/Require.h"
#include "src/account/PlayerAccount.h"
#include "src/common/Config.h"
#include "src/net/TryReading.h"
#include "tables/Tables.h"

namespace {
constexpr int MOST_TRIES = 1000; ///< of a level: a sweep adds up what each costs

/// Levels come at the login as maps from an id to a list of these values.
TollgateRecord recordFrom(const std::string& id, const Json& values, const std::vector<const char*>& names) {
    Json record{{"id", id}};
    for (size_t i = 0; i < names.size(); ++i) record[names[i]] = values.at(i);
    return read<TollgateRecord>(record);
}
}

const TollgateRecord* TollgateData::find(int id) const {
    const auto record = mRecords.find(id);
    return record == mRecords.end() ? nullptr : &record->second;
}

int TollgateData::getScore(int id) const {
    const TollgateRecord* record = find(id);
    return record ? record->max_score : 0;
}

int TollgateData::getStar(int id) const {
    const TollgateRecord* record = find(id);
    return record ? record->max_star : 0;
}

bool TollgateData::isBonusComplete(int id) const {
    const TollgateRecord* record = find(id);
    return record && std::ranges::all_of(record->addition, [](int flag) { return flag == 0; });
}

TollgateData::Tries TollgateData::getRemainTimes(int id) const {
    if (const TollgateRecord* record = find(id)) return {record->remain_times, record->addition_times};
    const TollgateRow& row = tables().TollgateScv.at(id);
    return {row.Restrictions, row.ExtraTimes};
}

bool TollgateData::tablesKnow(int id) { return tables().TollgateScv.find(id); }

bool TollgateData::isUnlock(int id) const {
    if (!tablesKnow(id)) return false;
    const bool cleared = std::ranges::all_of(tables().TollgateScv.at(id).levelsToClear(),
                                             [&](int level) { return getStar(level) > 0; });
    return cleared != isEventLevel(id);
}

int TollgateData::getTollgateBlockLevel(const TollgateRow& level) {
    if (isNormalLevel(level.ID) || isHardLevel(level.ID)) return getTollgateIndex(level.ID);
    return int(toNumber(level.Unlock).value_or(0)); // as strong as on the level that opens it
}

int TollgateData::getLastUnlockHard() const {
    // It may also wait for a normal level.
    return isUnlock(mNextHard) || !tablesKnow(mNextHard - 1) ? mNextHard : mNextHard - 1;
}

int TollgateData::isJustFinishLevel() {
    const int level = std::exchange(mJustStarred, 0);
    return isNormalLevel(level) && level % LEVELS_OF_A_WORLD == 0 ? level / LEVELS_OF_A_WORLD : 0;
}

int TollgateData::needDownloadNewWorld() const {
    return mLastUnlock <= config().UnlockTollgate && beginsWorld(mLastUnlock) ? worldOf(mLastUnlock) : 0;
}

void TollgateData::setTollgate(int id) {
    mCurrent = &tables().TollgateScv.at(id);
    if (isHardLevel(id)) mHardMode = true;
    if (isNormalLevel(id)) mHardMode = false;
}

const TollgateRow& TollgateData::getCurrentCsv() const {
    require(mCurrent, "no level is chosen");
    return *mCurrent;
}

void TollgateData::switchMode() { setTollgate(mHardMode ? mLastUnlock : getLastUnlockHard()); }

void TollgateData::resetSimpleTollgate() {
    const bool belongs = mCurrent && (mHardMode ? isHardLevel(mCurrent->ID) : isNormalLevel(mCurrent->ID));
    if (!belongs) setTollgate(mHardMode ? getLastUnlockHard() : mLastUnlock);
}

std::vector<int> TollgateData::getMission() const {
    const TollgateRecord* record = find(getCurrentID());
    return record ? record->star_seq : std::vector{1, 1, 1};
}

std::vector<int> TollgateData::getBonus() const {
    const TollgateRecord* record = find(getCurrentID());
    return record ? record->addition : std::vector{1, 1, 1};
}

double TollgateData::getHurtFactor(double might) const {
    const double expected = getCurrentCsv().ExpectationsCombat;
    if (expected <= 0) return 1;
    const double share = might / expected;
    return std::clamp(share * share, 0.5, 1.);
}

void TollgateData::init(const Json& stage) {
    *this = {};
    // A record that does not fit costs one level, and not all that the player has reached.
    const auto takeAll = [&](const char* kind, const std::vector<const char*>& names) {
        for (const auto& [id, values] : read<std::map<std::string, Json>>(stage.at(kind)))
            tryReading(kind, [&] { take(recordFrom(id, values, names)); });
    };
    takeAll("base_tollgate",
            {"max_score", "max_star", "star_seq", "addition", "remain_times", "addition_times"});
    mJustStarred = 0;
    takeAll("activity_tollgate",
            {"max_score", "max_star", "star_seq", "remain_times", "addition_times", "is_open", "count_down"});
    updateInfinity(stage.at("endless_tollgate"));
}

void TollgateData::update(const Json& list) {
    for (const Json& record : list) tryReading("tollgate", [&] { take(read<TollgateRecord>(record)); });
}

void TollgateData::updateEvents(const Json& list) {
    std::erase_if(mRecords, [](const auto& level) { return isEventLevel(level.first); });
    update(list);
}

void TollgateData::take(TollgateRecord record) {
    const int id = record.id, stars = record.max_star;
    for (auto* flags : {&record.star_seq, &record.addition}) flags->resize(3, 1);
    record.remain_times = std::min(record.remain_times, MOST_TRIES);
    if (isNormalLevel(id) || isHardLevel(id)) {
        const int before = getStar(id);
        if (isVisible(id) && !before && stars) mJustStarred = id;
        mTotalStar += stars - before;
        int& last = isHardLevel(id) ? mNextHard : mLastUnlock;
        if (stars && id >= last && tablesKnow(id + 1)) last = id + 1;
    }
    mRecords.insert_or_assign(id, std::move(record));
}

void TollgateData::updateInfinity(const Json& section) {
    mInfinityScore = read<int>(section.at("max_score"));
}
