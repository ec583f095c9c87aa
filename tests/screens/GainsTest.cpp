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
    EXPECT_THAT(texts(), Contains(text("x", tables().TowerCsv.at("T0501").RegetTowerPieces)));
    press(ok());
    steps(1);
    EXPECT_THAT(texts(), Not(Contains(pieces)));
    EXPECT_THAT(texts(), Not(Contains("Hooray!")));
}

TEST_F(ScreenTest, WhatIsGainedIsHeardAndHowMuch) {
    const std::string coins = tables().AudioCsv.at("Gold").Path,
                      gems = "sound/effectsound/sound_achievement_Gem.mp3";
    for (const std::string& file : {coins, gems}) countSounds(file);
    seconds(0.2); // or the first would be taken for an echo of this
    std::vector<std::string> heard;
    engine().audio.onSound([&](int, const std::string& file, bool) { heard.push_back(file); });
    showGain({{"gold", 600}, {"Diamonds", 5}, {"gold", 600}}, {320, 480});
    seconds(1);
    engine().audio.onSound({});
    EXPECT_THAT(heard, testing::ElementsAre(coins, coins, gems));
}
