#include "src/screens/AllScreens.h"

#include "engine/Engine.h"
#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/net/Reply.h"
#include "src/screens/Gains.h"
#include "src/screens/ItemView.h"
#include "src/screens/Offer.h"
#include "src/screens/Widgets.h"

namespace {
constexpr int IN_ROW = 3;
constexpr float ROW = 278;
constexpr int DAY = 24 * 60 * 60;

struct LimitedItem {
    std::string type_id = field("type_id"); ///< of the offer
    int type = field("type");
    std::string id = field("id", "");
    int64_t count = field("count"); ///< negative or 0 once it has been bought
    int price_type = field("price_type");
    int64_t price = field("price");
    bool flag = field("flag", false); ///< whether it is new
    std::string desc = field("desc", "");

    bool sold() const { return count <= 0; }
    Prize prize() const { return {idOf(&PrizeCodes::offer, type, id), std::abs(count)}; }
};

Offer offerOf(const LimitedItem& item) {
    const Prize prize = item.prize();
    const std::string name = getItemName(prize.id);
    return {.name = prize.count ? text(name, " x", prize.count) : name,
            .description = explainItem(prize.id),
            .picture = [prize] { return showGoods(prize); },
            .currency = item.price_type == 1   ? PriceType::Gold
                        : item.price_type == 2 ? PriceType::Diamonds
                                               : PriceType::Money,
            .price = item.price,
            .sold = item.sold()};
}

struct DailyShop : Layout {
    DailyShop();

private:
    Node& Size = member("Size");
    Label& time = member("time");

    void fetch();
    void fill(std::vector<LimitedItem> items);
    /// Tells how long the offers stay, and fetches those of the day.
    void countDown();
    Ref<Node> makeRow(size_t first);
    /// Shows an item in a place of its row, the first being 1.
    void show(const LimitedItem& item, const Layout& row, const std::string& number);
    void showDetails(const LimitedItem& item, Point place);
    void buy(const LimitedItem& item, Point place);

    std::vector<LimitedItem> mItems;
    Ref<ListView> mRows;
    std::array<int, 3> mDay{}; ///< year, month and day of the offers
};

DailyShop::DailyShop() {
    setCallbacks({{"onClickCancel", closing()}});
    countDown();
    every(1, [this](double) { countDown(); });
}

void DailyShop::fetch() {
    server().getLimitShop({*this, [this](const Reply& reply) {
                               if (!reply) {
                                   close(*this);
                                   return showMessageConfirm(reply.error);
                               }
                               if (const auto list = reply.data.find("limit_shop"); list != reply.data.end())
                                   fill(read<std::vector<LimitedItem>>(*list));
                           }});
}

void DailyShop::fill(std::vector<LimitedItem> items) {
    mItems = std::move(items);
    std::vector<ListEntry> rows;
    for (size_t first = 0; first < mItems.size(); first += IN_ROW)
        rows.push_back({ROW, [this, first] { return makeRow(first); }});
    mRows = fillPanel(*this, Size, std::move(rows));
}

void DailyShop::countDown() {
    const Calendar now = engine().clock.calendar();
    time.setText(clockText(DAY - (now.hour * 60 + now.minute) * 60 - now.second));
    // The computer may have slept from one evening to the next.
    const std::array today{now.year, now.month, now.day};
    if (std::exchange(mDay, today) != today) fetch();
}

Ref<Node> DailyShop::makeRow(size_t first) {
    const auto row = load(CCBResource::UI::SHOP_TIMER_TAB);
    Callbacks callbacks;
    for (size_t i = 0; i < IN_ROW; ++i) {
        Node& place = row->get<Node>(text("Node", i + 1));
        place.setVisible(first + i < mItems.size());
        if (!place.visible()) continue;
        const LimitedItem& item = mItems[first + i];
        show(item, *row, text(i + 1));
        callbacks.emplace(text("onClickBuyButton_", i + 1),
                          pressed([this, item, &place] { buy(item, place.windowPosition()); }));
        callbacks.emplace(text("onClickItem_", i + 1),
                          pressed([this, item, &place] { showDetails(item, place.windowPosition()); }));
    }
    row->setCallbacks(callbacks);
    return row;
}

void DailyShop::show(const LimitedItem& item, const Layout& row, const std::string& number) {
    const Prize prize = item.prize();
    const Offer offer = offerOf(item);
    showOffer(row, offer, "_" + number);
    put(row.get<Node>("ItemIconNode_" + number), offer.picture());
    row.get<Node>("Amount_" + number).setVisible(findCurrency(prize.id));
    if (findCurrency(prize.id)) fillItemIcon(row.get<Node>("CoinNode_" + number), prize.id);
    row.get<Label>("Number2_" + number).setText(text(prize.count));
    row.get<Node>("new" + number).setVisible(item.flag);
    row.get<Label>("RestrictionTitle_" + number).setText(item.desc);
}

void DailyShop::showDetails(const LimitedItem& item, Point place) {
    showOfferBox(offerOf(item), {*this, [this, item, place] { buy(item, place); }});
}

void DailyShop::buy(const LimitedItem& item, Point place) {
    if (item.price_type == 3) return showMessageConfirm("HintNotAllowPurchase"); // has no product
    const auto bought = [this, item, place] {
        showPurchase({item.prize()}, place);
        for (LimitedItem& offer : mItems)
            if (offer.type_id == item.type_id) offer.count = -item.count;
        mRows->reload();
    };
    server().buyLimitShopItem(item.type_id, accepted({*this, bought}));
}
}

Screen makeShopTimerUI() {
    return {.show = [](const Json&) -> Ref<Node> { return load<DailyShop>(CCBResource::UI::SHOP_TIMER); }};
}
