#include "src/account/GuildHelper.h"
#include "src/common/GuildClipLayer.h"
#include "src/screens/AllScreens.h"
#include "src/screens/Purchase.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::IsEmpty, testing::Not;

class TreasureTest : public ScreenTest {
protected:
    void open(int draws, int coupons) {
        account().apply(
            {{"lottery", {{"single", draws}}}, {"update_backpack", {{"property", {{{"DJ016", coupons}}}}}}});
        ScreenTest::open(makeTreasureUI());
        sent.at(0).reply(refusal("HintNetError")); // what is known is enough
        press(ok());
        sent.clear();
    }
    static Json drops(const std::string& id, int number) {
        return {{"lottery", {{"single", 1}}},
                {"drop_list", Json(std::vector<Json>(size_t(number), {{"drop_id", id}, {"count", 2}}))}};
    }
    static std::string priceOf(const char* draw) { return text("x", tables().Treasure.at(draw).CostCount); }
    static bool isOpen() {
        const auto layouts = all<Layout>(scene());
        return std::ranges::any_of(
            layouts, [](const Layout* one) { return one->find("BoxNode") && one->find("BoxNode")->shown(); });
    }
};

TEST_F(TreasureTest, TheFirstDrawIsFree) {
    open(0, 0);
    EXPECT_THAT(texts(), Contains(getMessage("TreasureHunt_15")));
    EXPECT_THAT(texts(), Not(Contains(priceOf("Lottery_11"))));
    press(getMessage("TreasureHunt_15"));
    EXPECT_THAT(sent.at(0).body, HasSubstr("id=Lottery_11"));
    sent[0].reply(gameReply(drops("DJ014", 1).dump()));
    EXPECT_THAT(texts(), Contains(priceOf("Lottery_11"))) << "the next one is not";

    seconds(2);
    EXPECT_FALSE(isOpen());
    tap({20, 20}); // too early
    seconds(3);
    EXPECT_TRUE(isOpen());
    tap({20, 20});
    steps(1);
    EXPECT_FALSE(isOpen());
}

TEST_F(TreasureTest, CouponsPayForTheOthers) {
    open(1, 30);
    press(priceOf("Lottery_12"));
    EXPECT_THAT(sent.at(0).body, HasSubstr("id=Lottery_12"));
    Json reply = drops("DJ014", 12); // more than there are places
    reply["update_backpack"] = {{"property", {{{"DJ016", 5}}}}};
    sent[0].reply(gameReply(reply.dump()));
    seconds(8);
    ASSERT_TRUE(isOpen());
    EXPECT_THAT(texts(), Contains("x5"));
    press("Again");
    EXPECT_EQ(sent.size(), 1u);
    EXPECT_THAT(texts(), Contains(getMessage("HintOutOfGiftCard")));
}

TEST_F(TreasureTest, AHeroStopsTheOthersUntilHeHasBeenSeen) {
    open(1, 30);
    press(priceOf("Lottery_12"));
    sent.at(0).reply(gameReply(drops("T0501", 10).dump()));
    for (int hero = 0; hero < 10; ++hero) {
        seconds(5);
        EXPECT_FALSE(isOpen());
        press("Hooray!");
    }
    seconds(1);
    EXPECT_TRUE(isOpen());
}

TEST_F(TreasureTest, MoneyBringsItsDrawOnlyWhileTheMenuIsThere) {
    openStore();
    open(1, 0);
    for (const bool leaves : {false, true}) {
        sent.clear();
        press("￥2");
        steps(2);
        EXPECT_THAT(sent.at(0).body, HasSubstr("commodity_id=Lottery_21"));
        if (leaves) engine().director.replace(make<Node>()), steps(1);
        sent[0].reply(gameReply(drops("DJ014", 1).dump()));
        seconds(6);
        EXPECT_EQ(isOpen(), !leaves);
        if (isOpen()) tap({20, 20}), steps(1);
    }
}

TEST_F(TreasureTest, ItsLessonEndsWithTheFirstDraw) {
    winLevels(1, 3);
    open(1, 0);
    EXPECT_FALSE(all<GuildClipLayer>(scene()).empty());
    press(priceOf("Lottery_11")); // the server decides
    sent.at(0).reply(gameReply(drops("DJ014", 1).dump()));
    EXPECT_TRUE(all<GuildClipLayer>(scene()).empty());
    EXPECT_TRUE(GuildHelper::getIsGuildById(Lessons::Treasure));
}
