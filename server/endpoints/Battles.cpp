/*
 * Opens battles and settles them when the game reports their end. enterTollgate and getEndlessGerm
 * draw the germ and the thief, and for a level also the drops, and keep them in the account as an
 * OpenBattle. gameEnd accepts a report only if level and germ match that record, and empties it,
 * so that a battle pays once. Reported kills, buildings, skills and points pass through
 * BattleLimits before they count. Then win pays a level and endEndless the waves of an endless
 * run. The endless run has a record of its own, so entering a level does not end it.
 */
#include "base/Log.h"
#include "server/BattleLimits.h"
#include "server/Levels.h"
#include "server/Turns.h"
#include "server/endpoints/Endpoint.h"
#include "tables/Lessons.h"
#include "tables/Species.h"
#include "tables/Unlocks.h"

#include <bit>

namespace {
constexpr int64_t MOST_SCORE = 1'000'000'000;
constexpr int64_t SHORTEST_WAVE = 10;     ///< seconds that an endless wave takes at least
constexpr int64_t MOST_WAVES = 1000;      ///< of an endless run, whatever the clock says
// It is sent to the game as rand_val, and endEndless starts from it too; otherwise the two would
// find different chests.
constexpr uint64_t FIRST_CHEST_VALUE = 1; ///< of the sequence that decides about the chests

/// A treasure thief comes in some battles, once a kill streak is long enough.
std::string drawThief(Realm& realm) {
    // One battle in thiefEvery has a thief on average: with 5, a number from 1 to 5 is drawn and
    // only 1 goes on. With 1 there is a thief each time.
    if (realm.random.range(1, realm.settings.thiefEvery) > 1) return "";
    const std::vector<std::string> thieves = treasureThieves();
    // The range includes both ends, so 1 is subtracted: for three thieves, 1 to 3 becomes index 0
    // to 2. The list must not be empty.
    return thieves[size_t(realm.random.range(1, int64_t(thieves.size()))) - 1];
}

// Coin and gem thieves leave a fixed prize; the others leave one drawn from the tools.
Prize thiefPrize(Realm& realm, const std::string& thief) {
    switch (speciesOf(thief).loot) {
    case Loot::Coin: return realm.settings.thiefGold;
    case Loot::Gem: return realm.settings.thiefDiamonds;
    case Loot::Box:
    case Loot::None: break;
    }
    return draw(realm.settings.thiefTools, realm.random);
}

// Checks the level, takes the stamina and draws what the battle will yield. The new record
// replaces an open battle, which can then no longer be reported as finished.
Refusal enterTollgate(ServerCall& call, int id) {
    auto& [realm, account, reply, deeds] = call;
    const TollgateRow* const row = tables().TollgateScv.find(id);
    if (!isPlayed(id)) return "HintTollgateDataError";
    if (!isUnlocked(account, *row) || !isOpen(id, realm.now)) return "HintTollgateNotOpen";

    const int stars = starsOf(account, id);
    LevelProgress& level = account.levels[id];
    // A new player has nowhere else to go than to level 1.
    if (id > 1 || stars > 0) {
        // Ordinary tries go first, and extra ones are touched only when no ordinary try is left.
        // The cost can depend on how many remain.
        const TriesLeft left = triesLeft(account, *row);
        if (!left.ordinary && !left.extra) return "HintTollgateNoTimes";
        const int cost = left.ordinary ? getCost(*row, left.ordinary) : getExtraCost(*row, left.extra);
        if (const Refusal refusal = take(account, {"strength", cost})) return refusal;
        // Tries are counted only for a level that already has a star. Until the first victory, an
        // attempt costs stamina but no try.
        if (stars) ++(left.ordinary ? level.tries : level.extraTries);
    }
    const bool isEscort = row->Classification == TollgateType::CastleAndOniongrid;
    // The drops are fixed now, from a draw that knows whether a victory would be the first. The
    // start time is kept for the limits applied to the report.
    account.battle = {id, realm.random.range(1, INT32_MAX), isEscort ? "" : drawThief(realm),
                      drawDrops(*row, !stars, realm.random), realm.now};
    // The game learns only the number of drops; win tells what they are.
    reply.add("germ", account.battle.germ, "cnt", account.battle.drops.size(), "bt", account.battle.thief);
    return nullptr;
}

// Level 0 marks an empty record. While a run is open, the same germ and thief are told again and
// its start time stays, so gameEnd is what makes room for a new run.
Refusal getEndlessGerm(ServerCall& call) {
    auto& [realm, account, reply, deeds] = call;
    if (!isUnlocked(account, tables().TollgateScv.at(OPENS_ENDLESS))) return "HintTollgateNotOpen";
    OpenBattle& run = account.endlessRun;
    // The request has no counter: one that arrives again, perhaps minutes later, must not end a run.
    if (!run.level) run = {ENDLESS_LEVEL, realm.random.range(1, INT32_MAX), drawThief(realm), {}, realm.now};
    reply.add("germ", run.germ, "rand_val", FIRST_CHEST_VALUE, "count", realm.settings.endlessChests, "bt",
              run.thief);
    return nullptr;
}

struct Count {
    std::string id = field("id");
    unsigned num = field("num");
};

/// What the towers of one id did; "ZD" stands for traps and bombs.
struct TowerReport {
    std::string tower_id = field("tower_id");
    unsigned use_skill = field("use_skill", 0u), build_count = field("build_count", 0u);
    unsigned kill_obstacle = field("kill_obstacle", 0u);
    // The list in which a kill comes decides nothing: countFight takes the type of the monster
    // from the table.
    std::array<std::vector<Count>, 3> kills{field("normal_monster"), field("elite_monster"),
                                            field("boss_monster")};
};

// Level, germ, used tools and statistics must be sent, and the rest has defaults. The default of
// the two flag lists is 1, which means nothing earned.
struct BattleData {
    int tollgate_id = field("tollgate_id");
    int64_t germ = field("germ");
    std::vector<Count> use_props = field("use_props");
    std::vector<TowerReport> data_statistics = field("data_statistics");
    unsigned con_kill = field("con_kill", 0u);
    int remain_hp = field("remain_hp", 0);
    std::vector<int> gain_star = field("gain_star", std::vector{1, 1, 1}); ///< 0 is earned
    std::vector<int> addition = field("addition", std::vector{1, 1, 1});
    int64_t gain_score = field("gain_score", int64_t(0));
    unsigned enddless_tollgate_count = field("enddless_tollgate_count", 0u); ///< wave that was reached
    std::string bear = field("bear", "");                                    ///< thief that was killed
};

// The numbers are those of the report: -1, 0, 1 and 2. Lost and Finished count for the score and
// only Finished pays prizes; after Quit or Restarted the battle is closed too, and its deeds still
// count.
enum class Outcome { Lost = -1, Finished, Quit, Restarted };

struct BattleReport {
    Outcome success = field("success");
    BattleData data = field("data");
};

/// Adds to the sum and to one of its parts.
void add(FlatMap<int, int64_t>& counts, int type, int64_t count) {
    // Index 0 holds the sum, so type 0 must not be added a second time. Three buildings of type 2
    // add 3 at index 0 and 3 at index 2.
    counts[0] += count;
    if (type) counts[type] += count;
}

/// 113 for "M00113".
int monsterNumber(const std::string& id) { return id.empty() ? 0 : atoi(&id[1]); }

// Turns the report into deeds, as far as the limits allow. One BattleLimits object must serve the
// whole battle, because it also gathers what was refused, which gameEnd logs.
void countFight(Deeds& deeds, const BattleData& data, BattleLimits& limits) {
    deeds.streak = limits.takeStreak(data.con_kill);
    for (const TowerReport& report : data.data_statistics) {
        const TowerRow* const tower = tables().TowerCsv.find(report.tower_id);
        // Type 0 stands for an id that is no tower, as "ZD": its counts go into the sums only, and
        // its kills also into trapKills.
        const int type = tower ? tower->Type : 0;
        add(deeds.built, type, limits.takeBuilt(report.build_count));
        add(deeds.skills, type, limits.takeSkills(report.use_skill));
        deeds.obstacles += limits.takeObstacles(report.kill_obstacle);
        for (const std::vector<Count>& list : report.kills)
            for (const Count& kill : list) {
                const int64_t count = limits.takeKills(kill.id, kill.num);
                // Without this, a refused kill would still be looked up in the table and leave
                // entries of 0.
                if (!count) continue;
                deeds.kills[size_t(tables().MonsterCsv.at(kill.id).Type)] += count;
                deeds.monsters[monsterNumber(kill.id)] += count;
                add(deeds.killsBy, type, count);
                if (!tower) deeds.trapKills += count;
            }
    }
}

/// The game sends 0 for what was earned.
int earned(const std::vector<int>& flags) {
    // Bit i stands for flag i: {0, 1, 0} gives 0b101. Flags that are missing count as not earned,
    // and those after the third are ignored.
    int bits = 0;
    for (size_t i = 0; i < 3 && i < flags.size(); ++i) bits |= !flags[i] << i;
    return bits;
}

// Bit i belongs to the bonus in place i, so 0b101 pays the first and the third. A place whose id
// is not in the table pays nothing.
void payBonuses(Account& account, const TollgateRow& row, int bonuses) {
    for (size_t i = 0; i < 3; ++i) {
        const BonusRow* const bonus = tables().BonusCsv.find(row.Bonuses[i]);
        if (!bonus || !(bonuses & 1 << i)) continue;
        grant(account, prizeOf(*bonus));
    }
}

/// The answer tells only the drops: the game knows the rest from the tables.
Prizes win(ServerCall& call, const OpenBattle& battle, const BattleData& data) {
    auto& [realm, account, reply, deeds] = call;
    const TollgateRow& row = tables().TollgateScv.at(battle.level);
    LevelProgress& level = account.levels[battle.level];
    // Only what the level did not have yet is new: 0b011 earned with 0b001 stored leaves 0b010. So
    // a bonus is paid once, however often the level is won.
    const int stars = earned(data.gain_star), newStars = stars & ~level.stars;
    const int newBonuses = earned(data.addition) & ~level.bonuses;

    deeds.won = &row;
    deeds.lifeLeft = data.remain_hp;
    deeds.stars = std::popcount(unsigned(stars));
    // Stars of event levels are stored below like others, but do not count as new ones for the
    // deeds.
    if (!isEventLevel(row.ID)) {
        deeds.newStars = std::popcount(unsigned(newStars));
        deeds.firstStar = newStars && !level.stars;
        deeds.allStars = newStars && (level.stars | newStars) == 0b111;
    }
    // Must follow the deeds above, which compare with the stars held before this victory.
    level.stars |= newStars;
    level.bonuses |= newBonuses;

    payVictory(account, row);
    payBonuses(account, row, newBonuses);
    Prizes drops;
    // A drop that cannot be paid is left out, so fewer may be shown than were announced at the
    // start.
    for (const std::string& drop : battle.drops)
        if (canPay(drop)) drops.push_back(pay(account, drop, realm.settings));

    if (battle.level == 1) account.steps[Lessons::keyOf(1)] = 1;
    if (battle.level == Lessons::READIES_FOR_ENDLESS) account.steps[Lessons::READY_FOR_ENDLESS] = 1;
    return drops;
}

/// Each wave that ended pays gold and perhaps a chest, which the game found by the same sequence of numbers.
Prizes endEndless(ServerCall& call, const OpenBattle& battle, int64_t reached) {
    auto& [realm, account, reply, deeds] = call;
    const int64_t seconds = realm.now - battle.begun;
    // A run of 95 seconds can have reached wave 10 at most, 1 + 95 / 10, and is paid for nine. If
    // the clock went back, only MOST_WAVES limits it.
    if (seconds >= 0) reached = std::min(reached, 1 + seconds / SHORTEST_WAVE); // the clock may be set back
    reached = std::min(reached, MOST_WAVES);
    Prizes prizes;
    int64_t gold = 0;
    uint64_t value = FIRST_CHEST_VALUE;
    // The wave that was reached has not ended, so it is not paid; reaching wave 1 yields nothing.
    for (int wave = 1, chests = 0; wave < reached; ++wave) {
        const EndlessConfigRow& row = endlessPay(wave);
        gold += row.Money;
        // Such waves use up no number of the sequence. The game must skip the same ones, or the
        // two would disagree about later chests.
        if (!row.Prob || chests == realm.settings.endlessChests) continue;
        // The number is used up whether or not a chest follows.
        if (sharedRandom(uint64_t(battle.germ), value++) >= row.Prob) continue;
        ++chests;
        // The sequence decides only that there is a chest. Its content comes from the server's own
        // random numbers, and the game learns it from the reply.
        const Prize prize = draw(realm.settings.endlessPrizes.at(row.ChestID), realm.random);
        const auto same = std::ranges::find(prizes, prize.id, &Prize::id);
        if (same == prizes.end())
            prizes.push_back(prize);
        else
            same->count += prize.count;
    }
    if (gold) prizes.insert(prizes.begin(), {"gold", gold});
    grant(account, prizes);
    return prizes;
}

/// Keeps the best score, of the account and of all.
void score(ServerCall& call, const OpenBattle& battle, int64_t points) {
    auto& [realm, account, reply, deeds] = call;
    const bool isEndless = isEndlessLevel(battle.level);
    deeds.score = points;
    // A reference, so that the assignment below reaches the right record, of the endless runs or
    // of this level.
    int64_t& best = isEndless ? account.endlessScore : account.levels[battle.level].score;
    if (points > best) {
        best = points;
        realm.levelRanking.add(battle.level, account.uin, points);
    }
    if (!isEndless) return;
    deeds.endlessScore = points;
    const int64_t week = weekNumber(realm, realm.now);
    // The week gets the points even if they are below the best of the account, which may come from
    // an earlier week.
    realm.endlessRanking.add(week, account.uin, points);
    // The place is asked for after the points were added, so that it takes this run into account.
    deeds.endlessPercent = realm.endlessRanking.place(week, account.uin).percent();
}

JsonText shown(const Prize& prize) {
    return object("drop_id", prize.id, "count", prize.count, "type", codeOf(prize.id, &PrizeCodes::drop));
}

bool isMapLevel(int id) { return isNormalLevel(id) || isHardLevel(id); }

// The template argument ties a request name to its kind of level: an endless run sent as game_end
// is not accepted. The unnamed number is the field "ts", which is not used but keeps its place in
// the order.
template <bool (*isKind)(int)> Refusal gameEnd(ServerCall& call, int64_t, const BattleReport& report) {
    auto& [realm, account, reply, deeds] = call;
    const BattleData& data = report.data;
    const bool isOver = report.success == Outcome::Finished || report.success == Outcome::Lost;
    OpenBattle& open = isEndlessLevel(data.tollgate_id) ? account.endlessRun : account.battle;
    if (!open.level || open.level != data.tollgate_id || open.germ != data.germ || !isKind(data.tollgate_id))
        return isOver ? "HintTollgateDataError" : nullptr; // who leaves an endless battle may say so twice
    if (data.gain_score < 0 || data.gain_score > MOST_SCORE) return "HintInvalidParam";
    const bool isWon = report.success == Outcome::Finished && !isEndlessLevel(data.tollgate_id);
    if (isWon && !earned(data.gain_star)) return "HintInvalidParam"; // the victory itself earns one

    // From here on the record in the account is empty and the copy is used. A second report of
    // this battle finds no open level and pays nothing.
    const OpenBattle battle = std::exchange(open, {});
    const int64_t gold = account.gold;
    for (const Count& tool : data.use_props) {
        // Takes no more than the account holds: of 5 reported with 3 held, 3 are taken and
        // counted. Only tools are taken, so the list cannot name gold or diamonds.
        const int64_t used = std::min<int64_t>(tool.num, held(account, tool.id));
        if (kindOf(tool.id) == PrizeKind::Tool && !take(account, {tool.id, used})) deeds.toolsUsed += used;
    }
    BattleLimits limits(account, battle, realm.now);
    countFight(deeds, data, limits);
    if (isOver) score(call, battle, limits.takeScore(data.gain_score));
    // Excess does not refuse the report: what the limits allowed still counts, and the rest is
    // only logged.
    if (limits.refused) logLine(TOO_MUCH, account.uin, battle.level, limits.refused);

    std::vector<JsonText> drops;
    if (report.success == Outcome::Finished) {
        for (const Prize& prize : isEndlessLevel(battle.level)
                                      ? endEndless(call, battle, data.enddless_tollgate_count)
                                      : win(call, battle, data))
            drops.push_back(shown(prize));
        // The killed thief must be the one drawn at the start. It pays only in a battle that was
        // finished.
        if (!battle.thief.empty() && data.bear == battle.thief) {
            const Prize prize = thiefPrize(realm, battle.thief);
            grant(account, prize);
            drops.push_back(shown(prize).add("effect", 0)); // without a chest
        }
    }
    // The net gain of the whole battle: 200 before and 350 now give 150, whatever paid it.
    deeds.gold = account.gold - gold;

    if (isEndlessLevel(battle.level))
        reply.add("endless_tollgate", object("max_score", account.endlessScore));
    deeds.level = battle.level;
    // Read after score has run, so that a new best result can already appear in it.
    reply.add("tollgate_rank", levelRanking(realm, battle.level), "drop_list", drops);
    return nullptr;
}
}

// Three request names share gameEnd and differ only in the levels they accept.
std::vector<Endpoint> battleEndpoints() {
    const std::vector<const char*> report{"ts", "game_data"};
    return {
        {"enter_tollgate", Tells::Changes, enterTollgate, {"tollgate_id"}},
        {"get_endless_germ", Tells::Nothing, getEndlessGerm},
        {"game_end", Tells::Bonds, gameEnd<isMapLevel>, report},
        {"activity_game_end", Tells::Bonds, gameEnd<isEventLevel>, report},
        {"endless_game_end", Tells::Bonds, gameEnd<isEndlessLevel>, report},
    };
}
