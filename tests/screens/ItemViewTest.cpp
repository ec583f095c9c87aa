#include "src/screens/ItemView.h"
#include "tests/account/Player.h"

using testing::Contains;

TEST_F(AccountTest, EveryItemIsExplained) {
    screens() = {{"ItemView", makeItemView()}};
    giveTowers({hero("a", "T0101")});
    struct Case {
        const char *id, *name;
    };
    for (const auto& [id, name] :
         {Case{"T0301", "TowerName_T0301"}, Case{"T0101_pi", "TowerName_T0101"},
          Case{"1B1S1T1", "EquipName_1B1S1T1"}, Case{"1B1S3T1_pi", "EquipName_1B1S3T1"},
          Case{"DJ013", "ShopItemName_IndianOil_S"}, Case{"Gold3", "Gold"},
          Case{"Diamonds", "DiamondInfo"}}) {
        SCOPED_TRACE(id);
        const Ref<Node> card = openScreen("ItemView", id);
        EXPECT_THAT(texts(), Contains(getMessage(name)));
        steps(1);
        tap({320, 20}); // beside it
        EXPECT_FALSE(card->onStage());
    }
    screens().clear();
}
