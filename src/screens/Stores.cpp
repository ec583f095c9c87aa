#include "src/screens/Stores.h"

#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/common/MessageBox.h"
#include "src/common/Timer.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"
#include "tables/Rules.h"
#include "tables/Tables.h"

namespace {
constexpr int QUERIES = 6; ///< for an order, until it has been paid

struct Order {
    std::string bill_no = field("bill_no");
    double price = field("price");
    std::string call_back = field("call_back", ""), urlparam = field("urlparam", "");
};

const std::string& channel() { return engine().device.AppChannel(); }

std::string nameOf(const std::string& goods) { return getMessage("ShopItemName_" + goods); }

std::string chargePoint(const std::string& goods) {
    const ChargePointRow* const row = tables().ChargePointCsv.find(goods);
    return row ? row->Point : "";
}

void deliver(const Json& reply, const Delivered& delivered) {
    account().apply(reply);
    delivered(reply);
}

void openOrder(const std::string& goods, const std::string& point, std::function<void(const Order&)> goOn) {
    const auto hear = [goOn = std::move(goOn)](const Reply& reply) {
        reply ? goOn(read<Order>(reply.data)) : showMessageConfirm(reply.error);
    };
    server().getOrder(goods, point, {nobody, hear});
}

/// How an order is asked for: after so many seconds, then every so many, as long as it is in these states.
struct Patience {
    double first, next;
    std::set<int> pending;
};

int stateOf(const Json& order) {
    struct State {
        int state = field("state", -1);
    };
    return read<State>(order).state;
}

void waitFor(const std::string& order, const Patience& patience, std::function<void(const Json&)> decided,
             int queries = QUERIES) {
    const auto hear = [=](const Reply& reply) {
        if (!reply) return showMessageConfirm(reply.error);
        if (!patience.pending.contains(stateOf(reply.data))) return decided(reply.data);
        if (queries > 1)
            waitFor(order, {patience.next, patience.next, patience.pending}, decided, queries - 1);
    };
    server().queryOrder(patience.first, order, {nobody, hear});
}

// --- Android -------------------------------------------------------------------------------------------

/// What the stores want to know, each something else.
struct Bill {
    std::string goods;
    Order order;
    std::string title = nameOf(goods), point = chargePoint(goods);

    std::string cents() const { return text(std::llround(order.price * 100)); }
    int number() const {
        const GoodsRow* const row = findGoods(goods);
        return row ? row->BuyNumber : 1;
    }
    Json payment() const {
        const ChargePointRow* const row = tables().ChargePointCsv.find(goods);
        return row ? Json(row->Payment) : Json("");
    }
};

Json chargedBill(const Bill& bill) { return {{"chargepoint", bill.point}, {"order", bill.order.bill_no}}; }
Json countedBill(const Bill& bill) { return {{"url", bill.order.urlparam}, {"number", bill.number()}}; }
Json paymentBill(const Bill& bill) {
    return {{"count", 1},
            {"order", bill.order.bill_no},
            {"payment", bill.payment()},
            {"chargepoint", bill.point}};
}
Json titledBill(const Bill& bill, const Json& amount) {
    return {{"amount", amount}, {"title", bill.title}, {"order", bill.order.bill_no}, {"remark", ""}};
}

const std::map<std::string, Json (*)(const Bill&)> BILLS{
    {"360",
     [](const Bill& bill) {
         return Json{{"qid", server().thirdParty.uid},
                     {"amount", bill.cents()},
                     {"title", bill.title},
                     {"pid", bill.goods},
                     {"uname", server().getDisplayName()},
                     {"uid", text(server().Uin)},
                     {"order", bill.order.bill_no},
                     {"url", bill.order.call_back},
                     {"chargepoint", bill.point}};
     }},
    {"android_dj",
     [](const Bill& bill) {
         return Json{{"amount", bill.order.price}, {"title", bill.title}, {"order", bill.order.bill_no}};
     }},
    {"android_91", [](const Bill& bill) { return titledBill(bill, bill.cents()); }},
    {"android_ct", [](const Bill& bill) { return titledBill(bill, text(bill.order.price)); }},
    {"android_4399",
     [](const Bill& bill) {
         return Json{{"chargepoint", bill.point}, {"order", bill.order.bill_no}, {"productName", bill.title}};
     }},
    {"android_cu", chargedBill},
    {"android_cm", chargedBill},
    {"android_qq", countedBill},
    {"android_wx", countedBill},
    {"mi", paymentBill},
    {"pps", paymentBill},
};

// --- iOS -----------------------------------------------------------------------------------------------

const std::set<int> IOS_PENDING{1, 10};

std::string productName(const std::string& goods) {
    const GoodsRow* const row = tables().NormalShop.find(goods);
    if (!row) return nameOf(goods);
    static const std::map<GoodsType, const char*> KINDS{
        {GoodsType::Gold, "金币"}, {GoodsType::ToolPack, "道具"}, {GoodsType::Tool, "时间延缓"}};
    const auto kind = KINDS.find(row->BuyType);
    return fillText(nameOf(goods), kind == KINDS.end() ? "钻石" : kind->second, row->BuyNumber);
}

void payOnIos(const std::string& goods, void (*follow)(const std::string& order)) {
    openOrder(goods, "", [=](const Order& order) {
        engine().device.iapPurchase(order.price, order.bill_no, productName(goods), server().thirdParty.uid,
                                    [=](int code) {
                                        if (code != -1) follow(order.bill_no);
                                    });
    });
}

/// Asks after 3, 6, 9, 12 and 15 seconds.
void askSilently(const std::string& order, int seconds) {
    if (seconds > 15) return;
    const auto hear = [=](const Reply& reply) {
        if (!reply || IOS_PENDING.contains(stateOf(reply.data))) return askSilently(order, seconds + 3);
        deliver(reply.data, {});
    };
    Timer::addTimer(order, seconds, {nobody, [=] { server().queryOrderSilently(order, {nobody, hear}); }});
}

// --- App Store -----------------------------------------------------------------------------------------

/// What the player waits for.
struct Waiting {
    std::set<std::string> products; ///< each with an overlay
    Delivered delivered;            ///< of the latest purchase
};
Waiting& waiting() { return engine().own<Waiting>(); }

std::string productOf(const std::string& goods) {
    return text(engine().device.AppBundleID(), '.', chargePoint(goods));
}

/// Goods of one price are one product, so the store cannot tell which of them was meant. The game notes it by
/// the product, and from the store's answer on by the transaction, which may end in a later run.
class Chosen {
public:
    void choose(const std::string& product, const std::string& goods) {
        mGoods[product] = goods;
        keep();
    }
    std::string by(const std::string& transaction, const std::string& product) {
        if (!mGoods.contains(transaction)) {
            mGoods[transaction] = mGoods.value(product, "");
            mGoods.erase(product);
            keep();
        }
        return mGoods.at(transaction);
    }
    void forget(const std::string& transaction) {
        mGoods.erase(transaction);
        keep();
    }

private:
    static constexpr auto KEY = "ChosenGoods";
    void keep() const {
        engine().store.set(KEY, mGoods.dump());
        engine().store.flush();
    }
    Json mGoods = parseJson(engine().store.getText(KEY)).value_or(Json::object());
};

/// Everything that costs money.
std::set<std::string> allProducts() {
    std::set<std::string> products;
    for (const auto* shop : {&tables().NormalShop, &tables().SalesShop, &tables().GiftPackCsv})
        for (const GoodsRow& goods : *shop)
            if (goods.UseType == PriceType::Money) products.insert(productOf(goods.ID));
    for (const TreasureRow& draw : tables().Treasure)
        if (draw.CostType == DrawPrice::Money) products.insert(productOf(draw.ID));
    return products;
}

void handIn(const std::string& transaction, const std::string& product, const std::string& receipt) {
    const auto hear = [transaction](const Reply& reply) {
        // Another refusal leaves it open: the store tells of it again.
        if (!reply && reply.error != "HintInvalidPurchase" && reply.error != "HintAlreadyDelivery") return;
        engine().device.iapFinishTransaction(transaction);
        Chosen().forget(transaction);
        if (reply) deliver(reply.data, std::exchange(waiting().delivered, {}));
    };
    server().buyEnd(receipt, Chosen().by(transaction, product), {nobody, hear});
}
}

void payAndroid(const std::string& goods, Delivered delivered) {
    const auto bill = BILLS.find(channel());
    if (bill == BILLS.end()) return showMessageConfirm("HintOrderFailed");
    openOrder(goods, chargePoint(goods), [=, write = bill->second](const Order& order) {
        const auto decided = [delivered](const Json& reply) {
            stateOf(reply) == 0 ? deliver(reply, delivered) : showMessageConfirm("HintTopUpFail");
        };
        engine().device.iapPurchase(write({goods, order}).dump(), [=](bool paid) {
            if (paid) waitFor(order.bill_no, {10, 5, {1}}, decided);
        });
    });
}

void payIosSync(const std::string& goods) {
    payOnIos(goods, [](const std::string& order) {
        waitFor(order, {10, 10, IOS_PENDING}, [](const Json& reply) { deliver(reply, {}); });
    });
}

void payIosAsync(const std::string& goods) {
    payOnIos(goods, [](const std::string& order) { askSilently(order, 3); });
}

void payAppStore(const std::string& goods, Delivered delivered) {
    const std::string product = productOf(goods);
    if (waiting().products.insert(product).second) server().showConnecting();
    waiting().delivered = std::move(delivered);
    Chosen().choose(product, goods);
    engine().device.iapPurchase(product);
}

void openAppStore() {
    waiting() = {}; // with the last player
    const auto products = allProducts();
    engine().device.iapValidateProducts({products.begin(), products.end()}, [] {});
    engine().device.iapRegisterScriptHandler(
        [](int code, const std::string& transaction, const std::string& product, const std::string& receipt) {
            if (waiting().products.erase(product)) server().removeConnecting();
            if (code == -2) showMessageConfirm("HintNetRequestError");
            if (code == 0) handIn(transaction, product, receipt);
        });
}
