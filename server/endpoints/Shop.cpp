/*
 * Sells goods for gold or diamonds, offers a limited shop that changes at MIDNIGHT, and runs the
 * draws that are paid with items. Payment comes before the goods are handed over, and a refused
 * payment ends the call. The limited offers are worked out anew for listing and for buying, with
 * limitedBought telling which are gone.
 */
#include "server/Shop.h"

#include "server/Turns.h"
#include "tables/Lessons.h"

namespace {
Refusal buyGoods(ServerCall& call, const std::string& id) {
    auto& [realm, account, reply, deeds] = call;
    const GoodsRow* const goods = findGoods(id);
    // What costs money needs an order.
    if (!goods || goods->UseType == PriceType::Money || !stockOf(realm, account, *goods).value_or(0))
        return "HintNotAllowPurchase";
    // Money was ruled out above, so whatever is not priced in gold is paid in diamonds.
    const char* const currency = goods->UseType == PriceType::Gold ? "gold" : "Diamonds";
    if (const Refusal refusal = take(account, {currency, goods->UseNumber})) return refusal;
    handOver(call, *goods);
    return nullptr;
}

std::vector<DailyOffer> limitedOffers(const ServerCall& call) {
    return dailyOffers(call.realm.settings.limitedShop, call.account, dayNumber(call.realm.now, MIDNIGHT),
                       call.account.limitedBought);
}

Refusal getLimitShop(ServerCall& call) {
    std::vector<JsonText> list;
    for (const auto& [type_id, type, offer, sold] : limitedOffers(call)) {
        const auto& [goods, price] = offer;
        // A sold offer stays in the list with its count negated, 5 becoming -5, and with a false
        // flag.
        list.push_back(object("type_id", type_id, "type", type, "id", goods.id, "count",
                              sold ? -goods.count : goods.count, "price_type", price.id == "gold" ? 1 : 2,
                              "price", price.count, "flag", !sold, "desc", ""));
    }
    call.reply.add("limit_shop", list);
    return nullptr;
}

Refusal buyLimitShopItem(ServerCall& call, const std::string& type_id) {
    return buyOffer(call.account, limitedOffers(call), type_id, call.account.limitedBought);
}

/// The first draw costs nothing and brings the fifth tower, which the lessons after it need.
Refusal lottery(ServerCall& call, const std::string& id) {
    auto& [realm, account, reply, deeds] = call;
    const TreasureRow* const row = tables().Treasure.find(id);
    if (!row || row->CostType != DrawPrice::Item) return "HintNotAllowPurchase";
    // Only single draws are counted in account.draws, so a draw of another type made earlier does
    // not use up the free one.
    const bool isSingle = row->Type == 1, isFirst = isSingle && !account.draws;
    if (!isFirst)
        if (const Refusal refusal = take(account, {row->CostID, row->CostCount})) return refusal;

    Prizes prizes;
    if (const std::vector<std::string> missing = missingTowers(account); isFirst && !missing.empty()) {
        // T0501 is preferred; a player who has it already gets the first tower that is missing.
        // When none is missing, the draw is an ordinary one from the row, but still free.
        prizes = {{std::ranges::count(missing, "T0501") ? "T0501" : missing[0]}};
        grant(account, prizes);
        // This branch goes around handOver, so the draw is entered in the deeds here.
        ++deeds.singleDraws;
    } else {
        prizes = handOver(call, *row);
    }
    if (isSingle) {
        // Ends the free draw: from now on isFirst is false and the cost is taken.
        ++account.draws;
        account.steps[Lessons::keyOf(Lessons::Treasure)] = 1;
    }
    reply.add("lottery", object("single", account.draws), "drop_list", dropList(prizes));
    return nullptr;
}
}

std::vector<Endpoint> shopEndpoints() {
    return {
        {"buy_goods", Tells::Bonds, buyGoods, {"commodity_id"}},
        {"get_limit_shop", Tells::Nothing, getLimitShop},
        {"buy_limit_shop_item", Tells::Bonds, buyLimitShopItem, {"id"}},
        {"lottery", Tells::Changes, lottery, {"id"}},
    };
}
