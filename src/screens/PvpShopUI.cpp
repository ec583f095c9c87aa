#include "src/screens/AllScreens.h"

#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/Toast.h"
#include "src/screens/Gains.h"
#include "src/screens/ItemView.h"
#include "src/screens/LegionCards.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Prizes.h"

namespace {
struct MeritShop : Layout {
    MeritShop();

private:
    void fill();
    Ref<Layout> makeCell(const MeritOffer& offer);
    void fetch(bool useCard);
    void buy(const MeritOffer& offer, const Node& button);

    bool mAsked = false; ///< for the offers of this evening
};

MeritShop::MeritShop() {
    setCallbacks({{"onClickCancel", showing("PvpMainUI")},
                  {"onClickHelpButton",
                   pressed([this] { showToast(get<Node>("HelpButton"), getMessage("Hintpvp02")); })},
                  {"onClickStartButton", pressed([this] { fetch(true); })},
                  {"onClickAddDynamicButton", pressed([] { openScreen("ShopUI", ShopTab::Tools); })}});
    get<Label>("TTFRefreshTime").setText(getMessage("HintUiPvp_Shop_2"));
    fillItemIcon(get<Node>("Merit"), "merit");
    const auto tick = [this] {
        countDownToEvening(get<Label>("TimeNumber"));
        if (account().player.areOffersOld() && !std::exchange(mAsked, true)) fetch(false);
    };
    every(1, [tick](double) { tick(); });
    tick();
    fill();
    uiRegisterListener(*this, {{MSG_PLAYER, [this] { fill(); }}});
}

void MeritShop::fill() {
    const PlayerData& player = account().player;
    get<Label>("CardNumber").setText(text(player.getToolNumber(REFRESH_CARD)));
    get<Label>("SerViceNumber").setText(text(player.mPvpPlayerData.merit_point));
    for (int place = 1; place <= 8; ++place) get<Node>(text("CCNode0", place)).removeChildren();
    for (int place = 1; const MeritOffer& offer : player.mMeritOffers)
        get<Node>(text("CCNode0", place++)).add(makeCell(offer));
}

Ref<Layout> MeritShop::makeCell(const MeritOffer& offer) {
    const bool sold = offer.count < 1;
    const auto cell = load(CCBResource::UI::PVP_SHOP_ITEM,
                           {{"PlayerInformation", explaining({offer.id, offer.count})},
                            {"onClickActiveButton2",
                             pressed([this, offer](Button& button, ControlEvent) { buy(offer, button); })}});
    cell->get<Label>("CCLabelTTFName").setText(getItemName(offer.id));
    cell->get<Label>("CCLabelTTFNumber").setText(text(offer.price));
    put(cell->get<Node>("ItemIcon"), showItemIcon(offer.id));
    cell->get<Label>("Number").setText(offer.count > 1 ? text("x", offer.count) : "");
    fillItemIcon(cell->get<Node>("Merit"), "merit");
    cell->get<Node>("PlayerInformation3").setVisible(!sold);
    cell->get<Node>("Sold").setVisible(sold);
    return cell;
}

void MeritShop::fetch(bool useCard) {
    server().getPvpShopItems(useCard, accepted({*this, [this] {
                                                    mAsked = account().player.areOffersOld(); // no new ones
                                                }}));
}

void MeritShop::buy(const MeritOffer& offer, const Node& button) {
    const Point place = button.toWindow({button.size().width / 2, button.size().height});
    const auto bought = [offer, place] { showPurchase({{offer.id, offer.count}}, place); };
    server().buyPvpShopItem(offer.type_id, 1, accepted({*this, bought}));
}

/// The shelves are never empty.
void askOffers(Late<> goOn) {
    if (!account().player.areOffersOld()) return goOn();
    server().getPvpShopItems(false, accepted(std::move(goOn)));
}
}

Screen makePvpShopUI() {
    return {.show = [](const Json&) { return load<MeritShop>(CCBResource::UI::PVP_SHOP_BASE); },
            .beforeShowUI = askOffers};
}
