#include "src/screens/AllScreens.h"

#include "engine/Engine.h"
#include "engine/Sprite.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/screens/Gains.h"
#include "src/screens/Offer.h"
#include "src/screens/Purchase.h"
#include "src/screens/Widgets.h"
#include "tables/Tables.h"

namespace {
constexpr size_t SLOTS = 5;

struct Packs : Layout {
    Packs();

private:
    /// Shows the first pack that can still be bought; false when there is none.
    bool fill();
    void fillSlot(size_t slot, const Prize& prize);
    void buy();

    const GoodsRow* mGoods = nullptr;
    Prizes mPrizes;
};

Packs::Packs() {
    Callbacks callbacks{{"onClickCancel", closing()}, {"onClickbuy", pressed([this] { buy(); })}};
    for (size_t i = 0; i < SLOTS; ++i)
        callbacks.emplace(text("onClickItem", i + 1), [this, i] {
            openScreen("ItemView", {{"id", mPrizes.at(i).id}, {"amount", mPrizes.at(i).count}});
        });
    setCallbacks(callbacks);
    playLoop(get<Node>("BuyEffect"), "eff_ui_charge_button")->setScale(2);
    // Some stores deliver without a word to who asked.
    for (const char* pack : ShopData::STARTER_PACKS)
        uiRegisterListener(*this, {{MSG_SHOP_HIDE + std::string(pack), [this] {
                                        if (!fill()) close(*this);
                                    }}});
    fill();
}

bool Packs::fill() {
    const auto [number, id] = account().shop.buyPlayerGoods();
    if (!number) return false;
    mGoods = &tables().GiftPackCsv.at(id);
    mPrizes = prizesOf(*mGoods);
    for (size_t i = 0; i < SLOTS; ++i) fillSlot(i + 1, mPrizes.at(i));
    for (int pack = 1; pack <= int(ShopData::STARTER_PACKS.size()); ++pack)
        for (const char* part : {"Ninfo0", "title0"}) get<Node>(text(part, pack)).setVisible(pack == number);
    get<Sprite>("Nbg").setPicture(text("alphabg/Ddlibao_Ditu0", number, ".png"));
    get<Label>("MoneyBuy").setText(text(config().CurrencyType, mGoods->UseNumber));
    glow(get<Node>("MoneyEffect"), number == 3, "eff_ui_charge_light");
    return true;
}

void Packs::fillSlot(size_t slot, const Prize& prize) {
    const bool isCurrency = findCurrency(prize.id);
    fillItemIcon(get<Node>(text("Drop", slot)), showGoods(prize, false));
    get<Label>(text("Number", slot)).setText(isCurrency ? text(prize.count) : "");
    get<Node>(text("BTip_", slot)).setVisible(!isCurrency);
    get<Label>(text("NTip_", slot)).setText(text(prize.count));
}

void Packs::buy() {
    if (!mGoods) return;
    // They may come when the player is in a battle: there no hero shows off.
    const Late<> celebrate{engine().director.scene(), [prizes = mPrizes] { celebrateHeroes(prizes); }};
    buyGoods(*mGoods, {nobody, [celebrate] { showMessageConfirm("HintPurchaseSuccess", celebrate); }});
}
}

Screen makeNovicePacksUI() {
    return {.show = [](const Json&) -> Ref<Node> { return load<Packs>(CCBResource::UI::NOVICE_PACK); },
            .isCard = true};
}
