#include "server/Orders.h"

#include "base/Digest.h"
#include "server/Sections.h"
#include "server/Shop.h"

namespace {
constexpr int MOST_ORDERS = 50; ///< a day; most are never paid

/// The price of something that is sold for money; nothing when it is not, or sold out.
std::optional<int> priceOf(const ServerCall& call, const std::string& id) {
    if (const TreasureRow* draw = tables().Treasure.find(id); draw && draw->CostType == DrawPrice::Money)
        return draw->CostCount;
    const GoodsRow* const goods = findGoods(id);
    if (!goods || goods->UseType != PriceType::Money) return {};
    if (!stockOf(call.realm, call.account, *goods).value_or(0)) return {};
    return goods->UseNumber;
}

Refusal getBillno(ServerCall& call, const std::string& id) {
    const std::optional<int> price = priceOf(call, id);
    if (!price) return "HintNotAllowPurchase";
    if (++call.account.orders > MOST_ORDERS) return "HintNoPuchaseChance";
    const std::string number = randomToken();
    call.realm.orders.add(call.account.uin, {number, id});
    call.reply.add("bill_no", number, "price", *price, "call_back", "", "urlparam", "");
    return nullptr;
}

void tellDelivery(ServerCall& call, const Prizes& prizes) {
    call.reply.add("drop_list", dropList(prizes), "lottery", object("single", call.account.draws));
    call.reply.add("shop", shopSection(call.realm, call.account));
}

Refusal queryOrder(ServerCall& call, const std::string& number) {
    auto& [realm, account, reply, deeds] = call;
    std::optional<Orders::Order> order = realm.orders.find(account.uin, number);
    if (!order) return "HintOrderFailed";
    if (!order->delivered && (order->paid || realm.settings.testPlatform))
        if (const auto prizes = deliver(call, order->goods)) {
            realm.orders.setDelivered(number, *prizes);
            order->delivered = true;
        }
    reply.add("state", order->delivered ? 0 : 1);
    if (order->delivered) tellDelivery(call, realm.orders.delivered(number));
    return nullptr;
}

/// A receipt names a product, which is a price. It pays the goods that the player has chosen if they have
/// that price and can be bought, else the first that do. When all are sold out by now, they are handed over
/// once more, since the money is gone.
std::string goodsFor(const ServerCall& call, const std::string& product, const std::string& chosen) {
    const std::string point = product.substr(product.rfind('.') + 1);
    std::string soldOut;
    const auto isMeant = [&](const std::string& id) {
        const ChargePointRow* const row = tables().ChargePointCsv.find(id);
        if (!row || row->Point != point) return false;
        if (soldOut.empty()) soldOut = id;
        return priceOf(call, id).has_value();
    };
    if (isMeant(chosen)) return chosen;
    for (const auto* shop : {&tables().SalesShop, &tables().NormalShop, &tables().GiftPackCsv})
        for (const GoodsRow& goods : *shop)
            if (isMeant(goods.ID)) return goods.ID;
    for (const TreasureRow& draw : tables().Treasure)
        if (isMeant(draw.ID)) return draw.ID;
    return soldOut;
}

struct Receipt {
    std::string transaction = field("transaction"), product = field("product");
};

std::optional<Receipt> readReceipt(const std::string& text) {
    try {
        return read<Receipt>(parseJson(text).value());
    } catch (const std::exception&) { return {}; }
}

Refusal iapBuy(ServerCall& call, const std::string& text, const std::string& chosen) {
    // There is no store that could confirm it. The game keeps the purchase open until there is.
    if (!call.realm.settings.testPlatform) return "HintOrderFailed";
    const std::optional<Receipt> receipt = readReceipt(text);
    if (!receipt) return "HintInvalidPurchase";
    const std::string number = "receipt " + receipt->transaction;
    if (call.realm.orders.exists(number)) return "HintAlreadyDelivery";
    const std::string id = goodsFor(call, receipt->product, chosen);
    if (id.empty()) return "HintInvalidPurchase";
    const std::optional<Prizes> prizes = deliver(call, id);
    if (!prizes) return "HintOrderFailed";
    call.realm.orders.add(call.account.uin, {number, id, true, true});
    tellDelivery(call, *prizes);
    return nullptr;
}
}

std::vector<Endpoint> orderEndpoints() {
    return {
        {"get_billno",
         Tells::Nothing,
         getBillno,
         {"goods_id", "goods_name", "plat", "chargepoint", "openid", "openkey", "pay_token", "pf", "pfkey"}},
        {"query_order", Tells::Changes, queryOrder, {"bill_no", "plat"}, Counter::Optional},
        {"iap_buy", Tells::Changes, iapBuy, {"receipt", "commodity_id"}},
    };
}
