#include "src/screens/ShopUI.h"

#include "base/Text.h"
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
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"
#include "src/tables/Messages.h"

namespace {
enum Tab { Offers = 1, Tools, Diamonds, Gold };
constexpr int PER_PAGE = 6;

using Goods = std::vector<const GoodsRow*>;

// --- What the shop has ---

Goods goodsOf(Tab tab) {
    const ShopData& shop = account().shop;
    Goods found;
    if (tab == Offers) {
        for (const GoodsRow& goods : tables().SalesShop)
            if (shop.visible(goods)) found.push_back(&goods);
    } else {
        for (const GoodsRow& goods : tables().NormalShop) {
            const GoodsType type = goods.BuyType;
            const bool isTool = type == GoodsType::ToolPack || type == GoodsType::Tool;
            if (tab == Tools ? isTool : type == (tab == Gold ? GoodsType::Gold : GoodsType::Diamonds))
                found.push_back(&goods);
        }
    }
    std::ranges::stable_sort(found, {}, [&](const GoodsRow* goods) {
        return std::pair(shop.soldout(*goods), goods->queue); // what is sold out comes last
    });
    return found;
}

bool isLocked(const GoodsRow& goods) {
    return goods.UnLock > 0 && !GuildHelper::getIsGuildById(goods.UnLock);
}

/// Says so when something cannot be bought yet.
bool refuseLocked(const GoodsRow& goods) {
    if (!isLocked(goods)) return false;
    showMessageConfirm(fillText(getMessage("HintShopItem"), goods.UnLock));
    return true;
}

Ref<Node> makePicture(const GoodsRow& goods) {
    switch (goods.BuyType) {
    case GoodsType::Equipment: return showEquipmentIcon(goods.ToolsID);
    case GoodsType::Material: return showMaterialIcon(goods.ToolsID);
    case GoodsType::TowerPieces: return showTowerPieceIcon(goods.ToolsID);
    case GoodsType::Tower: {
        const auto figure = showTowerIconWithoutFrame(goods.ToolsID, 0.5f);
        figure->play("Idle");
        return figure;
    }
    default: {
        const auto picture = make<Sprite>(goods.Image);
        picture->setScale(100 / std::max(1.f, picture->size().width));
        return picture;
    }
    }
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
        if (isLocked(goods)) createLockAramate(get<Node>("ItemIcon"), false)->setScale(0.7f);
    }
};

// --- What a purchase brings ---

/// Lets the gain rise from a place in the window.
void showGain(const GoodsRow& goods, Point place) {
    constexpr int TAG = 777;
    const auto gain = load("ccbUI/RewardShopAll");
    for (const char* part : {"FrozenNode", "BoombNode", "DynamicNode", "GoldNode", "DiamondNode", "Node1"})
        gain->get<Node>(part).setVisible(false);
    // Each part has its own height in the layout; what shows is to begin at the place.
    const auto show = [&](const std::string& part, int count, float rise = 0) {
        gain->get<Node>(part + "Node").setVisible(true);
        gain->get<Label>(part + "TTF").setText(text(count));
        place.y += rise;
    };
    const int diamonds = (goods.BuyType == GoodsType::Diamonds ? goods.BuyNumber : 0)
                         + (goods.GiftType == BonusGoods::Diamonds ? goods.GiftNumber : 0);
    if (diamonds) show("Diamond", diamonds, 30);
    if (goods.GiftType == BonusGoods::Stamina && goods.GiftNumber) show("Dynamic", goods.GiftNumber, 60);
    if (goods.BuyType == GoodsType::Gold) show("Gold", goods.BuyNumber);
    if (goods.BuyType == GoodsType::ToolPack) {
        const auto parts = splitAll(goods.ToolsID, '_'); // Package_F_5_T_5
        for (size_t i = 1; i + 1 < parts.size(); i += 2)
            parts[i] == "T" ? show("Boomb", std::stoi(parts[i + 1]))
                            : show("Frozen", std::stoi(parts[i + 1]), -30);
    }
    if (goods.BuyType == GoodsType::Tool) {
        gain->get<Node>("Node1").setVisible(true);
        gain->get<Label>("NodeTTF").setText(text(goods.BuyNumber));
        const auto picture = make<Sprite>(goods.Image);
        picture->setScale(0.5f);
        gain->get<Node>("NodeSpriteFrame").add(picture);
    }
    const int most = std::max(goods.BuyNumber, goods.GiftNumber);
    place.x -= most >= 1'000'000 ? 45 : most >= 100'000 ? 27 : most >= 10'000 ? 10 : 0;

    Node& scene = engine().director.scene();
    scene.removeChild(TAG);
    gain->setPosition(scene.fromWindow(place));
    scene.add(gain, 10'000 + TAG, TAG);
}

/// Pays with money in the store of the device. The server delivers once it knows of that.
void pay(const GoodsRow& goods, const OnReply& done) {
    const ChargePointRow* const point = tables().ChargePointCsv.find(goods.ID);
    const std::string product = point ? point->Point : "";
    server().GetOrder(goods.ID, product, [&goods, product, done](const Reply& reply) {
        if (!reply) return done(reply);
        const std::string order = reply.data.at("bill_no");
        engine().device.IAPPurchase(goods.UseNumber, order, product, server().thirdParty.uid,
                                    [order, done](int code) {
                                        if (code == 0) return server().QueryOrder(1, order, done);
                                        if (code != -1) showMessageConfirmWithID("HintOrderFailed");
                                    });
    });
}

// --- The screen ---

struct Shop : Layout {
    Shop();
    void open(Tab tab);

private:
    Node& TouchSize = member("TouchSize");

    void draw();
    void turn(int way);
    void touched(const Touch& touch);
    void showDetails(const GoodsRow& goods, Point place);
    void buy(const GoodsRow& goods, Point place);

    Node& slot(int i) const { return get<Node>(text("CCNodeA", i + 1)); }
    const Goods& goods() const { return mGoods.at(size_t(mTab) - 1); }

    const std::array<Goods, 4> mGoods{goodsOf(Offers), goodsOf(Tools), goodsOf(Diamonds), goodsOf(Gold)};
    int mTab = 0;
    Pager mPager{0, PER_PAGE};
};

Shop::Shop() {
    Callbacks callbacks{{"onClickCancel",
                         [this] {
                             playButtonSound();
                             MainUI::leave(*this);
                         }},
                        {"onClickLeftButton", [this] { turn(-1); }},
                        {"onClickRightButton", [this] { turn(1); }}};
    for (int tab = Offers; tab <= Gold; ++tab)
        callbacks.emplace(text("onClickT0", tab, "Button"), [this, tab] {
            playButtonSound();
            open(Tab(tab));
        });
    setCallbacks(callbacks);
    TouchSize.setTouch({.began =
                            [this](const Touch& touch) {
                                return TouchSize.containsWindow(touch.at) ? Claim::Take : Claim::Ignore;
                            },
                        .ended = [this](const Touch& touch) { touched(touch); }});
}

void Shop::open(Tab tab) {
    if (tab == mTab) return;
    mTab = tab;
    mPager = Pager(int(goods().size()), PER_PAGE);
    showTab(*this, "T0", tab);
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
    if (mPager.turn(way)) draw();
}

void Shop::touched(const Touch& touch) {
    constexpr float SWIPE = 40, TAP = 10;
    if (!TouchSize.containsWindow(touch.at)) return;
    playButtonSound();
    const float way = touch.start.x - touch.at.x;
    if (std::abs(way) > SWIPE) return turn(way > 0 ? 1 : -1);
    if (std::abs(way) >= TAP) return;
    for (int i = mPager.first(); i < mPager.last(); ++i) {
        const Node& place = slot(i - mPager.first());
        if (place.containsWindow(touch.at)) return showDetails(*goods()[size_t(i)], place.windowPosition());
    }
}

void Shop::showDetails(const GoodsRow& goods, Point place) {
    if (refuseLocked(goods) || account().shop.setHide(goods)) return;
    const auto box = load(CCBResource::UI::VIEW_BUY);
    box->setCallbacks({{"onClickCancel",
                        [](Layout& self) {
                            playButtonSound();
                            self.parent()->remove();
                        }},
                       {"onClickBuyButton", [shop = Weak(this), &goods, place](Layout& self) {
                            if (shop) shop->buy(goods, place);
                            self.parent()->remove();
                        }}});
    describe(*box, goods);
    box->get<Label>("ItemDescribe").setText(getMessage("ShopItemDescription_" + goods.ID));
    showOnMask(box);
}

void Shop::buy(const GoodsRow& goods, Point place) {
    if (refuseLocked(goods)) return;
    playButtonSound();
    const auto done = [self = Weak(this), &goods, place](const Reply& reply) {
        if (!reply) return showMessageConfirmWithID(reply.error);
        account().apply(reply.data);
        if (reply.data.value("state", 0) != 0) return showMessageConfirmWithID("HintTopUpFail"); // unpaid
        if (self) self->draw();
        if (goods.BuyType <= GoodsType::Tool) return showGain(goods, place);
        showMessageConfirmWithID("HintPurchaseSuccess");
    };
    goods.UseType == PriceType::Money ? pay(goods, done) : server().BuyGoods(goods.ID, done);
}

}

Screen makeShopScreen() {
    return {.show = [](const Json& tab) -> Ref<Node> {
        const auto shop = load<Shop>(CCBResource::UI::SHOP);
        shop->open(tab.is_number() && tab > 0 ? Tab(tab.get<int>()) : Offers);
        return shop;
    }};
}
