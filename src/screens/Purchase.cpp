#include "src/screens/Purchase.h"

#include "src/account/Account.h"
#include "src/frame/MessageBox.h"
#include "src/screens/Screens.h"
#include "src/tables/Rules.h"
#include "src/tables/Tables.h"

namespace {
constexpr int STAMINA = 100; ///< of one purchase
constexpr int GOLD = 15'000, GOLD_PRICE = 100;

void purchase(Endpoints::Purchase what, std::function<void()> done) {
    server().fastPurchase(what, accepted([done = std::move(done)] {
                              if (done) done();
                          }));
}

int purchasesLeft() { return int(tables().EnergyPrice.size()) - account().player.strengthBuyTimes + 1; }
}

void showAddDynamicConfirm() {
    const PlayerData& player = account().player;
    if (purchasesLeft() <= 0) return showMessageConfirmWithID("HintNoPuchaseChance");
    if (player.mStrength >= MOST_STAMINA) return showMessageConfirmWithID("HintEnough");
    const auto buy = [] {
        server().logEvent(Behavior::ConfirmBuyEnergy);
        purchase(Endpoints::Stamina,
                 [] { showMessageConfirm(fillText(getMessage("HintDailyBuyEnergy"), purchasesLeft())); });
    };
    showMessageConfirmCancel(
        fillText(getMessage("HintNotEnoughStamina"), energyPrice(player.strengthBuyTimes), STAMINA), buy,
        [] { server().logEvent(Behavior::ConcelBuyEnergy); });
}

void showAddGoldConfirm(std::function<void()> done) {
    showMessageConfirmCancel(fillText(getMessage("HintBuyGold"), GOLD_PRICE, GOLD),
                             [done = std::move(done)] { purchase(Endpoints::Gold, done); });
}
