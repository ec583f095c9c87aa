#include "tools/tour/LegionVisit.h"

#include "base/Require.h"

namespace {
/// Fights against the weakest of three, until one side has fallen.
void fightWithLegion(Player& player) {
    player.tap("tiaozhan");
    player.see("legions", "BarCCNode1", 5);
    player.see("legions fight", "", 6);
    for (int seconds = 0; !player.sees("TitName1"); ++seconds) {
        require(seconds < 300, "the legions do not come to an end");
        player.pass(1);
        player.wait();
    }
    player.see("legion's result", "goldnumber", 3);
}

}

void visitLegion(Player& player) {
    player.see("the legion opens", "", 4);
    player.tap(ISLAND);
    player.see("legion", "guanlijuntuan");
    player.tap("guanlijuntuan");
    player.see("armies", "UpgradeButton");
    player.tap("UpgradeButton");
    player.see("a trained army", "", 0.4);
    player.tap("Cancel");
    player.see("opponents", "tiaozhan");
    fightWithLegion(player);
    player.goBack();
    player.see("after the battle", "guanlijuntuan");
    player.tap("PlayerInformation");
    player.see("an opponent's armies", "infoButton");
    player.tap(Point{320, 20});
    player.tap("guanlijuntuan");
    player.tap("ChangeCharacter");
    player.see("lords", "Tip");
    player.goBack();
    player.see("armies again", "UpgradeButton");
    player.goBack();
    player.tap("chakanjiangli");
    player.see("prizes of the legion", "paihang1");
    player.goBack();
    player.tap("gongxunshangdian");
    player.see("merit shop", "CardNumber");
    player.goBack();
    player.see("the legion again", "tiaozhan");
    player.goBack();
}
