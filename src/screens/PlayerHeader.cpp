#include "src/screens/PlayerHeader.h"

#include "src/account/Account.h"
#include "src/frame/GameEvents.h"

void PlayerHeader::keep() {
    const auto refresh = [this] {
        PlayerData& player = account().player;
        player.updateStrength();
        LifeBar.setPercentage(float(player.mStrength));
        NumberLifeBar.setText(text(player.mStrength, "/100"));
        NumGold.setText(text(player.mGold));
        NumDynamic.setText(text(player.mGem));
    };
    refresh();
    every(1, [refresh](double) { refresh(); });
    uiRegisterListener(*this, {{MSG_PLAYER, refresh}});
}
