#include "src/screens/EnergyPack.h"

#include "engine/Sprite.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/Global.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/screens/ItemView.h"
#include "src/screens/Purchase.h"
#include "tables/Tables.h"

namespace {
constexpr auto PACK = "EnergyPackage_1";
constexpr size_t SLOTS = 4;

/// Some stores deliver without a word to who asked.
void whenSoldOut(Node& node, std::function<void()> goAway) {
    uiRegisterListener(node, {{MSG_PLAYER, [goAway = std::move(goAway)] {
                                   if (!account().shop.isCanBuy(PACK)) goAway();
                               }}});
}

/// What is in the pack, and its price.
void showPack() {
    const GoodsRow& goods = tables().GiftPackCsv.at(PACK);
    const Prizes prizes = prizesOf(goods);
    const auto buy = [&goods] { buyGoods(goods, [] { showMessageConfirm("HintPurchaseSuccess"); }); };
    Callbacks callbacks{{"onClickCancel", closing()}, {"onClickBuyButton", pressed(buy)}};
    for (size_t i = 0; i < SLOTS; ++i)
        callbacks.emplace(text("onClickPropsButton", i + 1), explaining(prizes.at(i)));
    const auto card = load(CCBResource::UI::SHOP_POWER_PACK, callbacks);
    card->get<Label>("BuyNMoney").setText(text(config().CurrencyType, goods.UseNumber));
    for (size_t i = 0; i < SLOTS; ++i) {
        fillItemIcon(card->get<Node>(text("PropsIcon", i + 1)), prizes.at(i).id);
        card->get<Label>(text("CCLabelTTF", i + 1)).setText(text("X", prizes.at(i).count));
    }
    showCard(card);
    card->setPosition(Global::centerPoint() + Point{0, 70});
    whenSoldOut(*card, [card = card.get()] { close(*card); });
}
}

void offerEnergyPack(Node& map) {
    if (config().HideNovice || !account().shop.isCanBuy(PACK)) return;
    const auto offer = make<Node>();
    offer->setPosition(map.size().width - 45, map.size().height - 240);
    engine().frames.load("ui/Nmain.plist");
    offer->add(make<Sprite>("shortcut.png"), -2);
    const auto figure = playLoop(*offer, "eff_ui_Interface_Mapprops");
    figure->onMovement([](Armature& pressed, Movement movement, const std::string&) {
        if (movement == Movement::Complete) pressed.play(0);
    });
    const auto button = make<Button>("", Size{84, 84});
    button->onClick([figure = figure.get()] {
        playButtonSound();
        figure->play(1);
        showPack();
    });
    offer->add(button);
    map.add(offer, 9);
    whenSoldOut(*offer, [offer = offer.get()] { offer->remove(); });
}
