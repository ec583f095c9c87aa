#include "src/screens/Purchase.h"

#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/common/MessageBox.h"
#include "src/screens/Screens.h"
#include "tables/Rules.h"
#include "tables/Tables.h"

namespace {
/// How a channel sells.
enum class PayHandle { Android, AppStore, IosSync, IosAsync };

PayHandle payHandle(const std::string& channel) {
    static const std::map<std::string, PayHandle> CHANNELS{
        {"ios_dj", PayHandle::IosSync},       {"tb", PayHandle::IosSync},
        {"pp", PayHandle::IosAsync},          {"ky", PayHandle::IosAsync},
        {"appstore", PayHandle::AppStore},    {"appstore_os", PayHandle::AppStore},
        {"qz_appstore", PayHandle::AppStore}, {"qz_appstore_os", PayHandle::AppStore}};
    const auto known = CHANNELS.find(channel);
    return known == CHANNELS.end() ? PayHandle::Android : known->second;
}

int purchasesLeft() { return int(tables().EnergyPrice.size()) - account().player.strengthBuyTimes + 1; }
}

void pay(const std::string& goods, Delivered delivered) {
    switch (payHandle(engine().device.AppChannel())) {
    case PayHandle::Android: return payAndroid(goods, std::move(delivered));
    case PayHandle::AppStore: return payAppStore(goods, std::move(delivered));
    case PayHandle::IosSync: return payIosSync(goods);
    case PayHandle::IosAsync: return payIosAsync(goods);
    }
}

void buyGoods(const GoodsRow& goods, Late<> bought) {
    if (goods.UseType == PriceType::Money) return pay(goods.ID, std::move(bought));
    server().buyGoods(goods.ID, accepted(std::move(bought)));
}

void openStore() {
    if (payHandle(engine().device.AppChannel()) == PayHandle::AppStore) openAppStore();
}

void showAddDynamicConfirm() {
    const PlayerData& player = account().player;
    const EnergyPriceRow* const offer = staminaOffer(player.strengthBuyTimes);
    if (!offer) return showMessageConfirm("HintNoPuchaseChance");
    if (player.mStrength >= MOST_STAMINA) return showMessageConfirm("HintEnough");
    const auto buy = [] {
        server().logEvent(Behavior::ConfirmBuyEnergy);
        server().fastPurchase(Endpoints::Stamina, accepted([] {
                                  showMessageConfirm(
                                      fillText(getMessage("HintDailyBuyEnergy"), purchasesLeft()));
                              }));
    };
    showMessageConfirmCancel(fillText(getMessage("HintNotEnoughStamina"), offer->Price, offer->EnergyAdd),
                             buy, [] { server().logEvent(Behavior::ConcelBuyEnergy); });
}

void showAddGoldConfirm() {
    const GoodsRow& goods = tables().NormalShop.at(QUICK_GOLD);
    showMessageConfirmCancel(fillText(getMessage("HintBuyGold"), goods.UseNumber, goods.BuyNumber),
                             [] { server().fastPurchase(Endpoints::Gold, accepted({})); });
}
