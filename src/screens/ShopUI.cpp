#include "src/screens/AllScreens.h"

#include "src/account/GuildHelper.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/net/Endpoints.h"
#include "src/screens/Gains.h"
#include "src/screens/Offer.h"
#include "src/screens/Purchase.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"

namespace {
constexpr int COLUMNS = 3;
constexpr float GOODS_ROW = 298;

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
        const auto figure = createArmature(TowerRecord(goods.ToolsID));
        figure->setScale(0.5f);
        figure->play("Idle");
        return figure;
    }
    if (goods.BuyType > GoodsType::Tool) return showItemIcon(goods.ToolsID);
    const auto picture = make<Sprite>(goods.Image);
    picture->setScale(100 / std::max({1.f, picture->size().width, picture->size().height}));
    return picture;
}

Offer offerOf(const GoodsRow& goods) {
    return {.name = getMessage("ShopItemName_" + goods.ID),
            .description = getMessage("ShopItemDescription_" + goods.ID),
            .picture = [&goods] { return makePicture(goods); },
            .currency = goods.UseType,
            .price = goods.UseNumber,
            .sold = account().shop.setHide(goods)};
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

Ref<Layout> makeCell(const GoodsRow& goods) {
    const auto cell = load(CCBResource::UI::SHOP_TAB);
    showOffer(*cell, offerOf(goods));
    cell->get<Node>("ItemIconNode").add(makePicture(goods));
    cell->get<Node>("Number").setVisible(goods.BuyNumber > 1);
    cell->get<Label>("Number2").setText(text(goods.BuyNumber));
    cell->get<Node>("Diamonds").setVisible(goods.BuyType == GoodsType::Diamonds);
    cell->get<Node>("Gold").setVisible(goods.BuyType == GoodsType::Gold);
    cell->get<Node>("Give").setVisible(goods.GiftNumber > 0);
    cell->get<Label>("CoinNumber").setText(text(getMessage("HintUiShopNew_2"), " +", goods.GiftNumber));
    const std::string promotion = promotionOf(goods);
    cell->get<Node>("Promotion").setVisible(!promotion.empty());
    cell->get<Label>("PromotionText").setText(promotion);
    if (isLocked(goods)) createLockArmature(cell->get<Node>("ItemIconNode"), false)->setScale(0.7f);
    return cell;
}

// --- The screen ---

struct Shop : PagedScreen {
    Shop();
    void open(ShopTab tab);

private:
    Node& TouchSize = member("TouchSize");

    Node& cell(int i) const override { return get<Node>(text("CCNodeA", i + 1)); }
    void fill(Node& place, int i) override;
    void choose(Node& place, int i) override;
    void buy(const GoodsRow& goods, Point place);

    const Goods& goods() const { return mGoods.at(size_t(mTab) - 1); }

    const std::array<Goods, 4> mGoods{goodsOf(ShopTab::Offers), goodsOf(ShopTab::Tools),
                                      goodsOf(ShopTab::Diamonds), goodsOf(ShopTab::Gold)};
    ShopTab mTab{};
};

Shop::Shop() {
    Callbacks callbacks = turning(TouchSize);
    callbacks.emplace("onClickCancel", closing());
    onTabs(callbacks, "T0", int(mGoods.size()), [this](int tab) { open(ShopTab(tab)); });
    setCallbacks(callbacks);
    uiRegisterListener(*this, {{MSG_PLAYER, [this] { refresh(); }}});
}

void Shop::open(ShopTab tab) {
    if (tab == mTab) return;
    mTab = tab;
    showTab(*this, "T0", int(tab));
    const Pager pager = pagesOfRows(*this, TouchSize, GOODS_ROW, COLUMNS, int(goods().size()));
    get<Node>("Pages").setVisible(pager.pages() > 1);
    show(pager);
}

void Shop::fill(Node& place, int i) {
    const GoodsRow& row = *goods()[size_t(i)];
    const auto cell = makeCell(row);
    cell->setCallbacks(
        {{"onClickBuyButton", pressed([this, &row, &place] { buy(row, place.windowPosition()); })}});
    place.add(cell);
}

void Shop::choose(Node& place, int i) {
    const GoodsRow& row = *goods()[size_t(i)];
    const Offer offer = offerOf(row);
    if (refuseLocked(row) || offer.sold) return;
    showOfferBox(offer, {*this, [this, &row, at = place.windowPosition()] { buy(row, at); }});
}

void Shop::buy(const GoodsRow& goods, Point place) {
    if (refuseLocked(goods)) return;
    buyGoods(goods, {nobody, [&goods, place] { showPurchase(prizesOf(goods), place); }});
}
}

Screen makeShopUI() {
    return {.show = [](const Json& tab) -> Ref<Node> {
        const auto shop = load<Shop>(CCBResource::UI::SHOP);
        shop->open(tabOf(tab, ShopTab::Offers));
        return shop;
    }};
}
