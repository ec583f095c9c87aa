/*
 * Lets players fight each other for places on a ladder, pays them by their rank of the last
 * evening, and sells goods for merit. Asking for the main page puts a player on the ladder;
 * drawing opponents, starting a battle and claiming the reward refuse whoever has no rank.
 * startBattle stores the enemy, its rank and the time in account.challenge, and pvpResult works
 * from that record, so the report itself says no more than who won. The ladder, the reward and the
 * merit shop all count their days from EVENING.
 */
#include "server/Armies.h"

#include "server/Levels.h"
#include "server/Shop.h"
#include "server/Turns.h"
#include "tables/Lessons.h"
#include "tables/Prizes.h"
#include "tables/Unlocks.h"

#include <set>

namespace {
constexpr int64_t SHORTEST_BATTLE = 4; ///< seconds; count-down and end alone take that long at double speed
constexpr int64_t LONGEST_BATTLE = 86400; ///< some put the game away for hours

/// As players know it: all beyond the last rank that is paid share that one.
int64_t shownRank(int64_t rank) { return std::min<int64_t>(rank, lastPvpRank()); }

JsonText pvpUser(Realm& realm, int64_t uin) {
    const Account& player = *realm.accounts.find(uin);
    return object("uin", uin, "rank", shownRank(realm.ladder.rank(uin)), "dis_name", player.name, "pvp_atk",
                  might(player), "avtar", player.avatar, "icon", player.icon, "formation", formation(player));
}

/// The first and the last rank that a player of this rank may challenge.
std::pair<int64_t, int64_t> reachOf(Realm& realm, int64_t own) {
    // The reach grows with the rank. Rank 100 gives 70 - 3 = 67 up to 99. Rank 2 gives 1 - 3 = -2,
    // raised to 1, and the end becomes 4 instead of 1, so that there are still three others to
    // fight. At the top the player's own rank therefore lies inside the range, and callers have to
    // leave it out. The end never passes the last rank of the ladder.
    const int64_t first = std::max<int64_t>(1, own * 7 / 10 - 3);
    return {first, std::min(realm.ladder.last(), std::max(own - 1, first + 3))};
}

/// Three others, with better ranks where there are any; the weakest comes last.
std::vector<JsonText> opponents(Realm& realm, int64_t uin) {
    const int64_t own = realm.ladder.rank(uin);
    const auto [first, last] = reachOf(realm, own);
    // The range holds last - first + 1 ranks, less one when the own rank is among them. For rank 2
    // with the range 1 to 4 that is 3, for rank 100 with 67 to 99 it is 33. The loop below needs
    // this number: it draws until it has enough different ranks, and would not end if it waited
    // for more than there are. Alone on the ladder it is 0 and nothing is drawn.
    const size_t others = size_t(last - first + (own < first || own > last));
    std::set<int64_t> ranks;
    while (ranks.size() < std::min<size_t>(3, others))
        if (const int64_t rank = realm.random.range(first, last); rank != own) ranks.insert(rank);

    std::vector<int64_t> players;
    for (const int64_t rank : ranks) players.push_back(realm.ladder.at(rank));
    std::ranges::sort(players, std::greater(),
                      [&](int64_t player) { return might(*realm.accounts.find(player)); });
    std::vector<JsonText> users;
    for (const int64_t player : players) users.push_back(pvpUser(realm, player));
    return users;
}

/// The rank of the last evening that was not paid yet; 0 for none.
Ladder::Evening unpaidEvening(ServerCall& call) {
    const Ladder::Evening evening =
        call.realm.ladder.lastEvening(call.account.uin, dayNumber(call.realm.now, EVENING));
    // A claimed evening keeps its number and loses its rank, so callers test the rank alone and
    // need not know whether it was paid or never reached.
    return call.account.rankClaim.contains(evening.number) ? Ladder::Evening{evening.number, 0} : evening;
}

Refusal mainPvpInfo(ServerCall& call, int) {
    auto& [realm, account, reply, deeds] = call;
    if (!isUnlocked(account, tables().TollgateScv.at(OPENS_LEGION))) return "HintPVPLocked";
    if (account.towers.size() < 5) return "HintCompetitiveHeroNotEnough";
    // Rank 0 means that the player is not on the ladder yet. Entering has to come before the lines
    // below, which look up the own rank and the opponents.
    if (!realm.ladder.rank(account.uin)) realm.ladder.enter(account.uin, dayNumber(realm.now, EVENING));
    const int64_t unpaid = shownRank(unpaidEvening(call).rank);

    JsonText own = pvpUser(realm, account.uin);
    // The account counts challenges used, while the game is told how many are left.
    own.add("merit_point", account.merit, "daily_times", realm.settings.challenges - account.challenges,
            "is_reward_ready", unpaid > 0);
    std::vector<JsonText> lords, best;
    for (const OwnedTower& tower : account.towers) lords.push_back(lordRecord(account, tower));
    for (int64_t rank = 1; rank <= std::min<int64_t>(3, realm.ladder.last()); ++rank)
        best.push_back(pvpUser(realm, realm.ladder.at(rank)));
    reply.add("self_pvp_user_data", own, "self_pvp_mgr_user_data", lords);
    // While a reward waits, this is the rank it will be paid for, not the present one, which may
    // have changed since that evening.
    reply.add("daily_pvp_rank", unpaid ? unpaid : shownRank(realm.ladder.rank(account.uin)));
    reply.add("ranklist_pvp_user_data_list", best, "enemy_pvp_user_data_list", opponents(realm, account.uin));
    return nullptr;
}

Refusal getPvpEnemy(ServerCall& call) {
    if (!call.realm.ladder.rank(call.account.uin)) return "HintCompetitiveHeroNotEnough";
    call.reply.add("pvp_user_data_list", opponents(call.realm, call.account.uin));
    return nullptr;
}

Refusal startBattle(ServerCall& call, int, int64_t enemy, int64_t enemyRank, int64_t ownRank) {
    auto& [realm, account, reply, deeds] = call;
    const int64_t rank = realm.ladder.rank(account.uin);
    const Account* const opponent = realm.accounts.find(enemy);
    if (!rank || !opponent || enemy == account.uin) return "HintInvalidOperation";
    const auto [first, last] = reachOf(realm, rank);
    // Other players move on the ladder between the list and the battle. Both ranks must still be
    // the ones that the game has shown, and the enemy must be within reach of the present rank.
    if (rank != ownRank || realm.ladder.rank(enemy) != enemyRank || enemyRank < first || enemyRank > last)
        return "HintEnemyRankChange";
    if (legionOf(account).size() < 5 || legionOf(*opponent).size() < 5) return "HintCompetitiveHeroNotEnough";
    if (account.challenges >= realm.settings.challenges) return "HintRunOutOfDailyTimes";
    // The try is used up at the start, so a battle that is never reported costs one as well.
    ++account.challenges;
    // The first one is a lesson, in which the own legion is stronger than it is.
    const bool isHopeless =
        account.steps.get(Lessons::keyOf(Lessons::PvpBattle)) && !canBeat(account, *opponent);
    // This replaces a battle that is still open. Whether it is hopeless is settled now, because
    // both legions can change before the result arrives.
    account.challenge = {enemy, enemyRank, realm.now, isHopeless};
    reply.add("self", battleSide(account, rank, realm.ladder.last()));
    reply.add("enemy", battleSide(*opponent, enemyRank, realm.ladder.last()));
    return nullptr;
}

struct Result {
    bool win = field("win");
};
Refusal pvpResult(ServerCall& call, int, const Result& result) {
    auto& [realm, account, reply, deeds] = call;
    const auto [enemy, enemyRank, begun, isHopeless] = account.challenge;
    // Enemy 0 stands for no open battle: none was started, or its result has been counted already.
    if (!enemy) return "HintBattleDataError";
    // A refusal leaves the battle open. Should the clock be to blame for an early report, it counts when it
    // is sent again.
    const int64_t seconds = realm.now - begun;
    // A win after 3 seconds is early, one after 4 is not. A negative time, from a clock that was
    // set back, does not count as early. Losses are accepted at any time.
    const bool isEarly = seconds >= 0 && seconds < SHORTEST_BATTLE;
    if (result.win && (isEarly || isHopeless)) return "HintBattleDataError";
    // Closed before anything is paid, so the same result cannot be counted twice.
    account.challenge = {};
    // Who had this rank may have another one by now.
    if (result.win && seconds <= LONGEST_BATTLE && realm.ladder.rank(enemy) == enemyRank
        && enemyRank < realm.ladder.rank(account.uin))
        realm.ladder.swap(account.uin, enemy, dayNumber(realm.now, EVENING));
    // The payment does not depend on the swap above. A win over someone with a worse rank, a win
    // reported after more than a day, or one over an enemy who has moved meanwhile leaves the
    // ladder alone and still brings merit and gold.
    const int merit = result.win ? realm.settings.winMerit : 0;
    const int gold = result.win ? realm.settings.winGold : realm.settings.lossGold;
    grant(account, {{"merit", merit}, {"gold", gold}});
    // Set by a loss too. From here on startBattle no longer makes the exception for the lesson.
    account.steps[Lessons::keyOf(Lessons::PvpBattle)] = 1;
    reply.add("gain_score", merit, "gain_money", gold, "self_rank", realm.ladder.rank(account.uin),
              "enemy_rank", realm.ladder.rank(enemy));
    return nullptr;
}

/// The request has no counter: when it comes again it is a success that pays nothing.
Refusal getPvpReward(ServerCall& call) {
    auto& [realm, account, reply, deeds] = call;
    if (!realm.ladder.rank(account.uin)) return "HintRewardNotAllowDraw";
    const Ladder::Evening evening = unpaidEvening(call);
    if (evening.rank) {
        grant(account, prizesOf(pvpRankBand(int(shownRank(evening.rank)))));
        // The number of the evening is what makes the next call find rank 0 and pay nothing.
        account.rankClaim.add(evening.number);
    }
    reply.add("merit_point", account.merit);
    return nullptr;
}

Refusal updateBattleTeam(ServerCall& call, const TeamOrder& order) {
    if (!isTeamOfFive(call.account, order.team)) return "HintTowerPosError";
    call.account.legion = order.team;
    call.reply.add("update_battle_team_data", formation(call.account));
    return nullptr;
}

Refusal upgradeCorps(ServerCall& call, const std::map<std::string, int>& targets) {
    auto& [realm, account, reply, deeds] = call;
    int64_t cost = 0;
    std::map<std::string, int> levels;
    for (const auto& [id, target] : targets) {
        const OwnedTower* const tower = account.tower(id);
        if (!tower) return "HintCorpsNotExist";
        // A corps can't be raised above the level of its tower.
        if (target > tower->lvl) return "HintCharacterUpgrade";
        int level = corpsLevel(account, *tower);
        // Each step costs the LevelExp of the level it leaves: from 2 to 4 the rows 2 and 3 are
        // added up. A target at or below the present level costs nothing and leaves the level as
        // it is. The sum runs over all towers of the request and is taken in one payment.
        for (; level < target; ++level) cost += tables().CorpsExp.at(level).LevelExp;
        levels[id] = account.corps[id] = level;
    }
    if (const Refusal refusal = take(account, {"gold", cost})) return refusal;
    account.steps[Lessons::keyOf(Lessons::PvpCorps)] = 1;
    reply.add("upgrade_corps", levels);
    return nullptr;
}

std::vector<DailyOffer> meritOffers(const ServerCall& call) {
    const int64_t evening = dayNumber(call.realm.now, EVENING);
    // The number passed on changes with the evening and with each refresh: evening 20000 after 3
    // refreshes gives 20000003. The factor keeps the numbers of two evenings apart as long as
    // there are fewer than 1000 refreshes.
    return dailyOffers(call.realm.settings.meritShop, call.account,
                       evening * 1000 + call.account.meritRefreshes, call.account.meritBought);
}

void tellMeritShop(ServerCall& call) {
    std::vector<JsonText> list;
    for (const auto& [type_id, type, offer, sold] : meritOffers(call))
        list.push_back(object("type_id", type_id, "type", text(type), "id", offer.goods.id, "price",
                              offer.price.count, "count", sold ? 0 : offer.goods.count));
    call.reply.add("corps_shop", list);
}

Refusal getCorpsShopItem(ServerCall& call, int useCard) {
    if (useCard) {
        // The card is paid first, so without one the present offers and the marks of what was
        // bought stay. With the new offers those marks no longer apply and are cleared.
        if (const Refusal refusal = take(call.account, {REFRESH_CARD})) return refusal;
        ++call.account.meritRefreshes;
        call.account.meritBought.clear();
    }
    tellMeritShop(call);
    return nullptr;
}

Refusal buyCorpsShopItem(ServerCall& call, const std::string& type_id, int count) {
    if (count != 1) return "HintInvalidParam";
    // The offers are worked out again here, not remembered from the last list, so the purchase is
    // checked against those of this moment.
    if (const Refusal refusal = buyOffer(call.account, meritOffers(call), type_id, call.account.meritBought))
        return refusal;
    tellMeritShop(call);
    call.reply.add("merit_point", call.account.merit);
    return nullptr;
}
}

std::vector<Endpoint> legionEndpoints() {
    // The names in braces are the request fields in the order of the handler's parameters. "erk"
    // and "srk" have the same type, so swapping them would compile and mix up the two ranks. A
    // name beyond the last parameter, such as "gs" of buy_corps_shop_item, reaches no handler
    // argument.
    return {
        {"main_pvp_info", Tells::Changes, mainPvpInfo, {"gs"}},
        {"get_pvp_enemy", Tells::Nothing, getPvpEnemy},
        {"start_battle", Tells::Nothing, startBattle, {"gs", "eid", "erk", "srk"}},
        {"pvp_result", Tells::Changes, pvpResult, {"gs", "result"}},
        {"get_pvp_reward", Tells::Bonds, getPvpReward},
        {"update_battle_team", Tells::Changes, updateBattleTeam, {"battle_team"}},
        {"upgrade_corps", Tells::Changes, upgradeCorps, {"corps_data"}},
        {"get_corps_shop_item", Tells::Changes, getCorpsShopItem, {"use_refresh_card"}},
        {"buy_corps_shop_item", Tells::Bonds, buyCorpsShopItem, {"type_id", "count", "gs"}},
    };
}
