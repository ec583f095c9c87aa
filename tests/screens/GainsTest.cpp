#include "src/screens/Gains.h"

#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::Not;

TEST_F(ScreenTest, OfTwoEqualHeroesTheSecondComesAsPieces) {
    giveTowers({hero("a", "T0101")});
    account().apply({{"update_tower", {hero("b", "T0501")}}});
    showGain({{"T0501"}, {"gold", 70}, {"T0501"}}, {320, 480});
    seconds(0.5);
    const std::string pieces = getMessage("HintTowerPiece");
    EXPECT_THAT(texts(), Contains("+70"));
    press("Hooray!");
    seconds(0.5);
    EXPECT_THAT(texts(), Not(Contains(pieces)));
    tap({10, 10}); // only the button goes on
    press("Hooray!");
    seconds(0.5);
    EXPECT_THAT(texts(), Contains(pieces));
    EXPECT_THAT(texts(), Contains(text("*", tables().TowerCsv.at("T0501").RegetTowerPieces)));
    press("OK");
    steps(1);
    EXPECT_THAT(texts(), Not(Contains(pieces)));
    EXPECT_THAT(texts(), Not(Contains("Hooray!")));
}
