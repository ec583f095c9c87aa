#include "src/screens/AllScreens.h"
#include "src/screens/Purchase.h"
#include "tables/Rules.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::Not;

/// The shop over an empty scene.
class ShopTest : public ScreenTest {
protected:
    using enum ShopTab;

    void open(ShopTab tab) { ScreenTest::open(makeShopUI(), tab); }
    /// Moves a finger from the picture in a place of the page, the first being 1, so far to the right.
    void swipe(int place, float way = 0) {
        const Point from = panel->get<Node>(text("CCNodeA", place)).toWindow({94, 160});
        engine().touches.began(0, from);
        engine().touches.moved(0, from + Point{way, 0});
        engine().touches.ended(0, from + Point{way, 0});
        seconds(0.5);
    }
    static std::string priceOf(const std::string& goods) { return text(findGoods(goods)->UseNumber); }
    static std::string nameOf(const std::string& goods) { return getMessage("ShopItemName_" + goods); }
};

TEST_F(ShopTest, PagesTurnWithTheFinger) {
    open(Tools); // seven
    struct Case {
        int place;
        float way;
        const char* page;
    };
    for (const auto& [place, way, page] : {Case{1, 100, "1/2"},
                                           {2, -30, "1/2"},
                                           {2, -41, "2/2"},
                                           {2, -41, "2/2"},
                                           {6, 0, "2/2"}, // an empty place
                                           {2, 41, "1/2"}}) {
        swipe(place, way);
        EXPECT_EQ(panel->get<Label>("number").text(), page) << place << ' ' << way;
        EXPECT_THAT(texts(), Not(Contains(getMessage("ShopItemDescription_RefreshCard_5"))));
    }
    swipe(3);
    EXPECT_THAT(texts(), Contains(getMessage("ShopItemDescription_RefreshCard_5")));
}

class LongPhoneShopTest : public ShopTest {
protected:
    LongPhoneShopTest() {
        running.reset();
        running = std::make_unique<Engine>(Engine::Options{folder, {640, 1422}, &clock});
    }
};

TEST_F(LongPhoneShopTest, APageHoldsMoreGoodsAndIsAsLongAsTheyAre) {
    open(Tools); // seven
    const auto& ground = panel->get<Node>("Ground");
    EXPECT_FALSE(panel->get<Node>("Pages").visible());
    EXPECT_THAT(texts(), Contains(nameOf("IndianOil_L_10")));
    EXPECT_GT(panel->get<Node>("CCNodeA7").toWindow({}).y, ground.toWindow({}).y);
    const float length = ground.size().height;
    touch(panel->get<Node>("GoldTab"));
    EXPECT_LT(ground.size().height, length); // five
}

TEST_F(ShopTest, TheServerDecidesWhatDiamondsBuy) {
    open(Gold);
    press(priceOf("Gold_205"));
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("Gold_205"));
    sent[0].reply(refusal("HintNotEnoughDiamonds"));
    EXPECT_THAT(texts(), Contains(getMessage("HintNotEnoughDiamonds")));
    EXPECT_EQ(account().player.mGold, 1000);
    press(ok());

    press(priceOf("Gold_201"));
    ASSERT_EQ(sent.size(), 2u);
    sent[1].reply(gameReply(player({{"gold", 16'000}}).dump()));
    EXPECT_EQ(account().player.mGold, 16'000);
    EXPECT_THAT(texts(), Contains(text("+", findGoods("Gold_201")->BuyNumber)));
}

TEST_F(ShopTest, SomeToolsWaitForALevel) {
    open(Tools);
    press(priceOf("Freeze_1"));
    EXPECT_THAT(texts(), Contains(fillText(getMessage("HintShopItem"), 14)));
    press(ok());
    swipe(1);
    EXPECT_THAT(texts(), Contains(fillText(getMessage("HintShopItem"), 14)));
    EXPECT_TRUE(sent.empty());
}

TEST_F(ShopTest, AnOpenNextLevelUnlocksToolsToo) {
    winLevel(14);
    open(Tools);
    press(priceOf("Freeze_1"));
    EXPECT_EQ(sent.size(), 1u);
}

TEST_F(ShopTest, AnOfferIsGoneOnceItIsPaid) {
    account().apply({{"shop", {{{"id", "Dmd_102"}, {"remain_count", 1}}}}});
    open(Offers);
    EXPECT_THAT(texts(), Contains(nameOf("Dmd_102")));
    EXPECT_THAT(texts(), Not(Contains(nameOf("Dmd_103")))) << "the server does not sell it";

    openStore();
    const std::string price = "￥10";
    engine().device.settings.StoreAnswer = -1; // the player thinks better of it
    press(price);
    steps(2);
    EXPECT_TRUE(sent.empty());

    engine().device.settings.StoreAnswer = 0;
    press(price);
    steps(2);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("Dmd_102"));
    sent[0].reply(gameReply(Json{{"shop", {{{"id", "Dmd_102"}, {"remain_count", 0}}}}}.dump()));
    EXPECT_THAT(texts(), Contains("+200")) << "with as many on top";
    EXPECT_THAT(texts(), Contains("Sold out"));
    EXPECT_THAT(texts(), Not(Contains(price)));
    account().apply({{"update_shop", {{{"id", "Dmd_102"}, {"remain_count", 1}}}}});
    EXPECT_THAT(texts(), Contains(price)) << "another day has begun";
}
