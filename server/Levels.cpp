#include "server/Levels.h"

#include "base/Clock.h"
#include "server/Items.h"
#include "server/Turns.h"

#include <bit>

namespace {
/// Seconds until an event level opens, closes or gets new tries.
int64_t countDown(int level, int64_t now) {
    const int64_t midnight = dayStart(dayNumber(now, MIDNIGHT) + 1, MIDNIGHT);
    const int64_t morning = dayStart(dayNumber(now, MORNING) + 1, MORNING);
    const int64_t next =
        isOpen(level, now) == isOpen(level, midnight) ? morning : std::min(midnight, morning);
    return std::max<int64_t>(60, next - now); // the game asks again when it has run out
}

/// The game takes 0 for earned.
std::array<int, 3> flags(int earned) { return {!(earned & 1), !(earned & 2), !(earned & 4)}; }
}

TriesLeft triesLeft(const Account& account, const TollgateRow& row) {
    const LevelProgress& level = account.levels.get(row.ID);
    if (!level.stars) return {row.Restrictions, row.ExtraTimes};
    return {std::max(0, row.Restrictions - level.tries), std::max(0, row.ExtraTimes - level.extraTries)};
}

int starsOf(const Account& account, int id) { return std::popcount(unsigned(account.levels.get(id).stars)); }

bool isUnlocked(const Account& account, const TollgateRow& row) {
    return std::ranges::all_of(row.levelsToClear(), [&](int id) { return starsOf(account, id) > 0; });
}

bool isOpen(int id, int64_t now) {
    const int weekday = toCalendar(double(now)).weekday;
    return !isEventLevel(id) || id % 10 != 2 || weekday == 2 || weekday == 4 || weekday == 6;
}

std::vector<std::string> drawDrops(const TollgateRow& row, bool withTowers, Random& random) {
    std::vector<std::string> drops;
    for (size_t i = 0; i < 3; ++i) {
        const std::string& drop = row.NormalDrop[i];
        if (!drop.empty() && random.range(1, 10000) <= row.Probability[i]
            && (withTowers || !tables().TowerCsv.find(drop)))
            drops.push_back(drop);
    }
    return drops;
}

bool canPay(const std::string& drop) { return drop.starts_with("Gold") || kindOf(drop) != PrizeKind::None; }

Prize pay(Account& account, const std::string& drop, const Settings& settings) {
    Prize prize{drop};
    if (drop.starts_with("Gold"))
        prize = {"gold", settings.goldDrops.at(size_t(drop.back() - '1'))};
    else if (const PrizeKind kind = kindOf(drop);
             kind == PrizeKind::TowerPieces || kind == PrizeKind::Material)
        prize.count = settings.shardsInDrop;
    grant(account, prize);
    return prize;
}

void payVictory(Account& account, const TollgateRow& row) {
    account.gold += row.Money;
    account.exp = std::min<int64_t>(account.exp + row.RoleExp, mostExperience());
    for (const std::string& id : account.team) {
        OwnedTower& tower = *account.tower(id);
        for (OwnedPiece& piece : tower.equipment)
            piece.exp += std::min(row.EquipExp, experienceRoom(piece.exp, tower.lvl));
    }
}

JsonText levelRecord(const Account& account, int id, int64_t now) {
    const LevelProgress& level = account.levels.get(id);
    const TriesLeft left = triesLeft(account, tables().TollgateScv.at(id));
    JsonText record = object("id", id, "max_score", level.score, "max_star", starsOf(account, id), "star_seq",
                             flags(level.stars), "addition", flags(level.bonuses), "remain_times",
                             left.ordinary, "addition_times", left.extra);
    if (isEventLevel(id)) record.add("is_open", isOpen(id, now), "count_down", countDown(id, now));
    return record;
}

std::vector<JsonText> eventRecords(const Account& account, int64_t now) {
    std::vector<JsonText> records;
    for (const int id : EVENT_LEVELS) records.push_back(levelRecord(account, id, now));
    return records;
}

JsonText stageSection(const Account& account, int64_t now) {
    std::vector<JsonText> base, events;
    for (const auto& [id, level] : account.levels) {
        const TollgateRow* row = tables().TollgateScv.find(id);
        if (!row || isEventLevel(id)) continue;
        const TriesLeft left = triesLeft(account, *row);
        base.push_back(object(text(id), std::tuple(level.score, starsOf(account, id), flags(level.stars),
                                                   flags(level.bonuses), left.ordinary, left.extra)));
    }
    for (const int id : EVENT_LEVELS) {
        const LevelProgress& level = account.levels.get(id);
        const TriesLeft left = triesLeft(account, tables().TollgateScv.at(id));
        events.push_back(
            object(text(id), std::tuple(level.score, starsOf(account, id), flags(level.stars), left.ordinary,
                                        left.extra, isOpen(id, now), countDown(id, now))));
    }
    return object("base_tollgate", base, "activity_tollgate", events, "endless_tollgate",
                  object("max_score", account.endlessScore));
}

std::vector<JsonText> levelRanking(Realm& realm, int id) {
    std::vector<JsonText> best;
    for (const RankedScore& place : realm.levelRanking.best(id)) {
        const Account& player = *realm.accounts.find(place.uin);
        best.push_back(object("uin", place.uin, "score", place.score, "dis_name", player.name, "icon",
                              player.icon, "avtar", player.avatar));
    }
    return best;
}
