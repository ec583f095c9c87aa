#include "src/screens/ShopUI.h"

#include "engine/Engine.h"
#include "src/account/Account.h"
#include "src/account/GuildHelper.h"
#include "src/frame/CCBResource.h"
#include "src/frame/Config.h"
#include "src/frame/Effects.h"
#include "src/frame/ItemIcon.h"
#include "src/frame/MaskLayer.h"
#include "src/frame/MessageBox.h"
#include "src/frame/Sounds.h"
#include "src/frame/TowerFigure.h"
#include "src/net/Endpoints.h"
#include "src/screens/Gains.h"
#include "src/screens/Widgets.h"
#include "src/tables/Messages.h"

namespace {
constexpr int PER_PAGE = 6;

using Goods = std::vector<const GoodsRow*>;

// --- What the shop has ---

Goods goodsOf(ShopTab tab) {
    const ShopData& shop = account().shop;
    Goods found;
    if (tab == ShopTab::Offers) {
        for (const GoodsRow& goods : tables().SalesShop)
            if (shop.visible(goods)) found.push_back(&goods);
    } else {
        for (const GoodsRow& goods : tables().NormalShop) {
            const GoodsType type = goods.BuyType;
            const bool isTool = type == GoodsType::ToolPack || type == GoodsType::Tool;
            if (tab == ShopTab::Tools
                    ? isTool
                    : type == (tab == ShopTab::Gold ? GoodsType::Gold : GoodsType::Diamonds))
                found.push_back(&goods);
        }
    }
    std::ranges::stable_sort(found, {}, [&](const GoodsRow* goods) {
        return std::pair(shop.soldout(*goods), goods->queue); // what is sold out comes last
    });
    return found;
}

/// Until the lesson of a level, or until the level after it is open.
bool isLocked(const GoodsRow& goods) {
    return goods.UnLock >= account().tollgate.getLastUnlock() && !GuildHelper::getIsGuildById(goods.UnLock);
}

/// Says so when something cannot be bought yet.
bool refuseLocked(const GoodsRow& goods) {
    if (!isLocked(goods)) return false;
    showMessageConfirm(fillText(getMessage("HintShopItem"), goods.UnLock));
    return true;
}

Ref<Node> makePicture(const GoodsRow& goods) {
    if (goods.BuyType == GoodsType::Tower) {
        const auto figure = showTowerIconWithoutFrame(goods.ToolsID, 0.5f);
        figure->play("Idle");
        return figure;
    }
    if (goods.BuyType > GoodsType::Tool) return showItemIcon(goods.ToolsID);
    const auto picture = make<Sprite>(goods.Image);
    picture->setScale(100 / std::max(1.f, picture->size().width));
    return picture;
}

/// Fills in name, picture and price.
void describe(const Layout& place, const GoodsRow& goods) {
    place.get<Label>("ItemName").setText(getMessage("ShopItemName_" + goods.ID));
    place.get<Node>("ItemIcon").add(makePicture(goods));
    for (const auto& [type, name] : {std::pair{PriceType::Diamonds, "Diamond"},
                                     {PriceType::Gold, "Gold"},
                                     {PriceType::Money, "Money"}}) {
        place.get<Node>(text("Cost", name)).setVisible(goods.UseType == type);
        place.get<Label>(text(name, "Price"))
            .setText(text(type == PriceType::Money ? config().CurrencyType : "", goods.UseNumber));
    }
}

std::string promotionOf(const GoodsRow& goods) {
    switch (goods.Promotions) {
    case Promotion::Discount: return goods.Discount;
    case Promotion::EndDate: return text("- ", goods.OverTime);
    case Promotion::DiscountAndEndDate: return text(goods.Discount, " - ", goods.OverTime);
    case Promotion::FirstPurchase: return getMessage("HintUiShopNew_1");
    case Promotion::Limited: return fillText(getMessage("HintSalesShop"), goods.Restriction);
    case Promotion::None: break;
    }
    return "";
}

struct Cell : Layout {
    void show(const GoodsRow& goods) {
        describe(*this, goods);
        get<Node>("Number").setVisible(goods.BuyNumber > 1);
        get<Label>("Number2").setText(text("x", goods.BuyNumber));
        get<Node>("Give").setVisible(goods.GiftNumber > 0);
        get<Label>("CoinNumber").setText(text(getMessage("HintUiShopNew_2"), " +", goods.GiftNumber));
        const std::string promotion = promotionOf(goods);
        get<Node>("Promotion").setVisible(!promotion.empty());
        get<Label>("PromotionText").setText(promotion);
        const bool sold = account().shop.setHide(goods);
        get<Node>("Buy").setVisible(!sold);
        get<Node>("Sold").setVisible(sold);
        if (isLocked(goods)) createLockArmature(get<Node>("ItemIcon"), false)->setScale(0.7f);
    }
};

// --- What a purchase brings ---

/// Pays with money in the store of the device. The server delivers once it knows of that.
void pay(const GoodsRow& goods, const OnReply& done) {
    const ChargePointRow* const point = tables().ChargePointCsv.find(goods.ID);
    const std::string product = point ? point->Point : "";
    server().getOrder(goods.ID, product, [&goods, product, done](const Reply& reply) {
        if (!reply) return done(reply);
        const std::string order = reply.data.at("bill_no");
        engine().device.iapPurchase(goods.UseNumber, order, product, server().thirdParty.uid,
                                    [order, done](int code) {
                                        if (code == 0) return server().queryOrder(1, order, done);
                                        if (code != -1) showMessageConfirmWithID("HintOrderFailed");
                                    });
    });
}

// --- The screen ---

struct Shop : Layout {
    Shop();
    void open(ShopTab tab);

private:
    Node& TouchSize = member("TouchSize");

    void draw();
    void turn(int way);
    void choose(Point at);
    void showDetails(const GoodsRow& goods, Point place);
    void buy(const GoodsRow& goods, Point place);

    Node& slot(int i) const { return get<Node>(text("CCNodeA", i + 1)); }
    const Goods& goods() const { return mGoods.at(size_t(mTab) - 1); }

    const std::array<Goods, 4> mGoods{goodsOf(ShopTab::Offers), goodsOf(ShopTab::Tools),
                                      goodsOf(ShopTab::Diamonds), goodsOf(ShopTab::Gold)};
    ShopTab mTab{};
    Pager mPager{0, PER_PAGE};
};

Shop::Shop() {
    Callbacks callbacks{{"onClickCancel", closing()},
                        {"onClickLeftButton", [this] { turn(-1); }},
                        {"onClickRightButton", [this] { turn(1); }}};
    onTabs(callbacks, "T0", int(mGoods.size()), [this](int tab) { open(ShopTab(tab)); });
    setCallbacks(callbacks);
    onSwipe(
        TouchSize, [this](int way) { turn(way); }, [this](Point at) { choose(at); });
}

void Shop::open(ShopTab tab) {
    if (tab == mTab) return;
    mTab = tab;
    mPager = Pager(int(goods().size()), PER_PAGE);
    showTab(*this, "T0", int(tab));
    draw();
}

void Shop::draw() {
    for (int i = 0; i < PER_PAGE; ++i) slot(i).removeChildren();
    for (int i = mPager.first(); i < mPager.last(); ++i) {
        const GoodsRow& row = *goods()[size_t(i)];
        Node& place = slot(i - mPager.first());
        const auto cell = load<Cell>(CCBResource::UI::SHOP_TAB);
        cell->setCallbacks(
            {{"onClickBuyButton", [this, &row, &place] { buy(row, place.windowPosition()); }}});
        cell->show(row);
        place.add(cell);
    }
    mPager.show(*this);
    get<Node>("Pages").setVisible(mPager.pages() > 1);
}

void Shop::turn(int way) {
    if (!mPager.turn(way)) return;
    playButtonSound();
    draw();
}

void Shop::choose(Point at) {
    playButtonSound();
    for (int i = mPager.first(); i < mPager.last(); ++i) {
        const Node& place = slot(i - mPager.first());
        if (place.containsWindow(at)) return showDetails(*goods()[size_t(i)], place.windowPosition());
    }
}

void Shop::showDetails(const GoodsRow& goods, Point place) {
    if (refuseLocked(goods) || account().shop.setHide(goods)) return;
    const auto box = load(CCBResource::UI::VIEW_BUY);
    box->setCallbacks(
        {{"onClickCancel", closing()}, {"onClickBuyButton", [shop = Weak(this), &goods, place](Layout& self) {
                                            if (shop) shop->buy(goods, place);
                                            close(self);
                                        }}});
    describe(*box, goods);
    box->get<Label>("ItemDescribe").setText(getMessage("ShopItemDescription_" + goods.ID));
    showOnMask(box);
}

void Shop::buy(const GoodsRow& goods, Point place) {
    playButtonSound();
    if (refuseLocked(goods)) return;
    const auto done = accepted([self = Weak(this), &goods, place](const Json& reply) {
        if (reply.value("state", 0) != 0) return showMessageConfirmWithID("HintTopUpFail"); // unpaid
        if (self) self->draw();
        showPurchase(prizesOf(goods), place);
    });
    goods.UseType == PriceType::Money ? pay(goods, done) : server().buyGoods(goods.ID, done);
}
}

Screen makeShopScreen() {
    return {.show = [](const Json& tab) -> Ref<Node> {
        const auto shop = load<Shop>(CCBResource::UI::SHOP);
        shop->open(tabOf(tab, ShopTab::Offers));
        return shop;
    }};
}
