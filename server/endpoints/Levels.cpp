/*
 * Wins finished levels again without a battle, and answers the rankings of levels and of the
 * weekly endless mode as well as the records of event levels. Only the sweep changes what the
 * player owns: it checks stars and tries, takes cards and strength for all runs together, and then
 * draws the prizes run by run. What it did goes into call.deeds at the end.
 */
#include "server/Levels.h"

#include "server/Shop.h"
#include "server/Turns.h"
#include "tables/Prizes.h"

namespace {
/// Wins a level at once that was won with all stars before.
Refusal tollgateSweep(ServerCall& call, int id, int count) {
    auto& [realm, account, reply, deeds] = call;
    const TollgateRow* const row = tables().TollgateScv.find(id);
    if (!row || isEventLevel(id)) return "HintTollgateDataError";
    if (starsOf(account, id) < 3) return "HintNothreeStar";
    if (count < 1) return "HintInvalidParam";
    const int left = triesLeft(account, *row).ordinary;
    if (count > left) return "HintTollgateNoTimes";
    int cost = 0;
    // The price can depend on how many tries are left, so each run is priced by itself: with 5
    // left, two runs ask for the cost at 5 and at 4.
    for (int i = 0; i < count; ++i) cost += getCost(*row, left - i, true);
    if (const Refusal refusal = take(account, {SWEEP_CARD, count})) return refusal;
    if (const Refusal refusal = take(account, {"strength", cost})) return refusal;
    account.levels[id].tries += count;
    // Noted after the payments and before the first prize, so the difference at the end is the
    // gold that the runs brought in.
    const int64_t gold = account.gold;

    std::vector<std::vector<JsonText>> runs;
    for (int i = 0; i < count; ++i) {
        payVictory(account, *row);
        Prizes prizes;
        for (const std::string& drop : drawDrops(*row, false, realm.random))
            prizes.push_back(pay(account, drop, realm.settings));
        // Chances are in ten-thousandths, and each item is rolled for separately. With a chance of
        // 2500 the rolls 1 to 2500 win, one in four; 0 never wins and 10000 always does. One run
        // can bring several of these items or none.
        for (const TollgateRow::SweepItem& item : row->sweepItems())
            if (realm.random.range(1, 10000) <= item.chance) {
                prizes.push_back({item.tool, item.count});
                grant(account, prizes.back());
            }
        runs.push_back(dropList(prizes));
    }
    reply.add("drop_list", runs);
    deeds.level = id;
    deeds.sweeps = count;
    deeds.gold = account.gold - gold;
    return nullptr;
}

Refusal getTollgateRank(ServerCall& call, int id) {
    auto& [realm, account, reply, deeds] = call;
    if (!isPlayed(id)) return "HintTollgateDataError";
    reply.add("tollgate",
              object("max_star", starsOf(account, id), "max_score", account.levels.get(id).score));
    reply.add("tollgate_rank_with_atk", levelRanking(realm, id));
    return nullptr;
}

Refusal getServerEndlessRank(ServerCall& call) {
    auto& [realm, account, reply, deeds] = call;
    const int64_t week = weekNumber(realm, realm.now);
    std::vector<JsonText> best;
    for (const RankedScore& place : realm.endlessRanking.best(week, ENDLESS_BEST)) {
        const Account& player = *realm.accounts.find(place.uin);
        // The rank is the position in the list: best is still without this entry when its size is
        // read, so the first one gets 1.
        best.push_back(object("uin", place.uin, "score", place.score, "rank", best.size() + 1, "icon",
                              player.icon, "avtar", player.avatar, "dis_name", player.name));
    }
    // Looked up separately, since the player may be outside the best that are listed.
    const EndlessRanking::Place own = realm.endlessRanking.place(week, account.uin);
    reply.add("top20", best);
    reply.add("self", object("score", own.score, "rank", own.rank, "total_number", own.total));
    return nullptr;
}

Refusal getActivityTollgate(ServerCall& call) {
    call.reply.add("activity_tollgate", eventRecords(call.account, call.realm.now));
    return nullptr;
}
}

std::vector<Endpoint> levelEndpoints() {
    return {
        {"tollgate_sweep", Tells::Bonds, tollgateSweep, {"tid", "count"}},
        {"get_tollgate_rank", Tells::Changes, getTollgateRank, {"tollgate_id"}},
        {"get_server_endless_rank", Tells::Nothing, getServerEndlessRank},
        {"get_activity_tollgate", Tells::Changes, getActivityTollgate},
    };
}
