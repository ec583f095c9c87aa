#include "src/screens/AllScreens.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::Not;

class DailyShopTest : public ScreenTest {
protected:
    static Json item(int type, const std::string& id, int count, int price) {
        return {{"type_id", text("offer", price)},
                {"type", text(type)}, // numbers may come as texts
                {"id", id},
                {"count", count},
                {"price_type", 2},
                {"price", price},
                {"flag", 1}};
    }
    void open(const Json& items) {
        ScreenTest::open(makeShopTimerUI());
        sent.at(0).reply(gameReply(Json{{"limit_shop", items}}.dump()));
        steps(1);
    }
    bool shows(const std::string& part) const {
        for (const Layout* row : all<Layout>(*panel))
            if (const Node* found = row->find(part)) return found->shown();
        return false;
    }
};

TEST_F(DailyShopTest, EachOfferIsSoldOnce) {
    clock.time = fromCalendar({2026, 3, 5, 23, 59, 59, 0});
    open({item(3, "", 20'000, 110), item(5, "DJ012", 5, 20), item(2, "T0101_pi", -5, 50)});
    EXPECT_THAT(texts(), Contains("00:00:01"));
    EXPECT_THAT(texts(), Contains("Gold x20000"));
    EXPECT_TRUE(shows("Sold_3"));

    press("110");
    EXPECT_THAT(sent.at(1).body, HasSubstr("id=offer110"));
    sent[1].reply(refusal("HintNotEnoughDiamonds"));
    press(ok());
    EXPECT_FALSE(shows("Sold_1"));

    press("110");
    sent.at(2).reply(gameReply(player({{"gold", 21'000}}).dump()));
    steps(1);
    EXPECT_EQ(account().player.mGold, 21'000);
    EXPECT_THAT(texts(), Contains("+20000"));
    EXPECT_TRUE(shows("Sold_1"));
    EXPECT_FALSE(shows("Sold_2"));
    EXPECT_THAT(texts(), Contains("Gold x20000")) << "it still tells what it was";
}

TEST_F(DailyShopTest, ATouchTellsMoreAndBuys) {
    open({item(5, "DJ012", 5, 20), item(5, "DJ015", -10, 25), item(5, "nothing that this game knows", 1, 9)});
    touch(layoutWith("Node1").get<Node>("Node1"));
    EXPECT_THAT(texts(), Contains(getMessage("ShopItemDescription_TollgateCard_1")));
    press("20");
    EXPECT_THAT(sent.at(1).body, HasSubstr("id=offer20"));
    sent[1].reply(gameReply("{}"));
    touch(layoutWith("Node2").get<Node>("Node2"));
    EXPECT_THAT(texts(), Contains(getMessage("ShopItemDescription_IndianOil_L")));
    EXPECT_THAT(texts(), Not(Contains("25"))) << "it has been sold";
}

TEST_F(DailyShopTest, MidnightBringsNewOffers) {
    clock.time = fromCalendar({2026, 3, 5, 23, 59, 57, 0});
    open({item(3, "", 20'000, 110), item(5, "DJ012", 5, 20)});
    clock.time += 5;
    seconds(1.1);
    ASSERT_EQ(sent.size(), 2u);
    sent[1].reply(gameReply(Json{{"limit_shop", {item(3, "", 500, 7), item(5, "DJ015", 5, 20)}}}.dump()));
    steps(1);
    EXPECT_THAT(texts(), Contains("Gold x500"));
    EXPECT_THAT(texts(), Not(Contains("Gold x20000")));
    seconds(2);
    EXPECT_EQ(sent.size(), 2u);
    clock.time += 25 * 3600;
    seconds(1.1);
    EXPECT_EQ(sent.size(), 3u);
}
