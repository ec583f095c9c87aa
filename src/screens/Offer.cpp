#include "src/screens/Offer.h"

#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/ItemIcon.h"
#include "src/common/MaskLayer.h"
#include "src/screens/Screens.h"
#include "src/screens/Widgets.h"

Ref<Node> showGoods(const Prize& prize, bool counted) {
    const int count = int(prize.count);
    switch (kindOf(prize.id)) {
    case PrizeKind::Gold: return showGoldIcon(count, true);
    case PrizeKind::Diamonds: return showDiamondIcon(count, true);
    case PrizeKind::Stamina: return showPowerIcon();
    case PrizeKind::Material: return showMaterialIcon(prize.id, counted ? count : 0, counted);
    case PrizeKind::Merit:
    case PrizeKind::Equipment:
    case PrizeKind::Tower:
    case PrizeKind::TowerPieces:
    case PrizeKind::Tool:
    case PrizeKind::None: break;
    }
    return counted ? showItemIcon(prize.id, count) : showItemIcon(prize.id);
}

void showOffer(const Layout& place, const Offer& offer, const std::string& mark) {
    place.get<Label>("ItemName" + mark).setText(offer.name);
    for (const auto& [currency, name] : {std::pair{PriceType::Diamonds, "Diamond"},
                                         {PriceType::Gold, "Gold"},
                                         {PriceType::Money, "Money"}}) {
        place.get<Node>(text("Cost", name, mark)).setVisible(offer.currency == currency);
        place.get<Label>(text(name, "Price", mark))
            .setText(text(currency == PriceType::Money ? config().CurrencyType : "", offer.price));
    }
    place.get<Node>("Buy" + mark).setVisible(!offer.sold);
    place.get<Node>("Sold" + mark).setVisible(offer.sold);
}

void showOfferBox(const Offer& offer, Late<> buy) {
    const auto box =
        load(CCBResource::UI::VIEW_BUY, {{"onClickCancel", closing()},
                                         {"onClickBuyButton", pressed([buy = std::move(buy)](Layout& self) {
                                              buy();
                                              close(self);
                                          })}});
    showOffer(*box, offer);
    put(box->get<Node>("ItemIcon"), offer.picture());
    box->get<Label>("ItemDescribe").setText(offer.description);
    showDialog(box);
}
