#include "src/common/GameEvents.h"
#include "src/screens/AllScreens.h"
#include "src/screens/Purchase.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr;

class StarterPacksTest : public ScreenTest {
protected:
    static Json stock(const std::vector<std::string>& packs, int count) {
        Json list = Json::array();
        for (const std::string& pack : packs) list.push_back({{"id", pack}, {"remain_count", count}});
        return {{"update_shop", list}};
    }
    void buy(const std::string& pack, const std::string& price,
             const std::vector<std::string>& answers = {ok()}) {
        press(price);
        steps(2);
        EXPECT_THAT(sent.back().body, HasSubstr("commodity_id=" + pack));
        sent.back().reply(gameReply(stock({pack}, 0).dump()));
        steps(1);
        EXPECT_THAT(texts(), Contains(getMessage("HintPurchaseSuccess")));
        for (const std::string& answer : answers) {
            seconds(0.5);
            press(answer);
        }
        steps(1);
    }
};

TEST_F(StarterPacksTest, OneFollowsTheOther) {
    openStore();
    account().apply(stock({"NewUserPackage", "HeroPackage", "EnjoyPackage"}, 1));
    account().apply(stock({"NewUserPackage"}, 0));
    const auto gone = countEvents(MSG_SHOP_HIDE + std::string("EnjoyPackage"));
    open(makeNovicePacksUI());
    EXPECT_TRUE(panel->get<Node>("title02").visible());
    EXPECT_EQ(panel->get<Label>("NTip_5").text(), "20");

    buy("HeroPackage", "￥6", {ok(), "Hooray!"});
    EXPECT_TRUE(panel->get<Node>("title03").visible());
    EXPECT_EQ(panel->get<Label>("Number3").text(), "200000");
    buy("EnjoyPackage", "￥15");
    EXPECT_FALSE(panel->onStage());
    EXPECT_EQ(*gone, 1);
}

TEST_F(StarterPacksTest, WhatTheStoreDeliversByItselfIsNotOfferedAgain) {
    account().apply(stock({"NewUserPackage", "HeroPackage"}, 1));
    open(makeNovicePacksUI());
    account().apply(stock({"NewUserPackage"}, 0));
    EXPECT_TRUE(panel->get<Node>("title02").visible());
    account().apply(stock({"HeroPackage"}, 0));
    EXPECT_FALSE(panel->onStage());
}

TEST_F(StarterPacksTest, ADeliveryMayComeWhenNobodyWaits) {
    openStore();
    account().apply(stock({"NewUserPackage"}, 1));
    open(makeNovicePacksUI());
    press("￥1");
    steps(2);
    close(*panel);
    panel = nullptr;
    steps(2);
    sent.back().reply(gameReply(stock({"NewUserPackage"}, 0).dump()));
    EXPECT_THAT(texts(), Contains(getMessage("HintPurchaseSuccess")));
}
