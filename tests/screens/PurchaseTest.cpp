#include "src/screens/Purchase.h"

#include "src/common/Timer.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::IsEmpty;

/// Something is bought for money, and somebody waits for it.
class PurchaseTest : public ScreenTest {
protected:
    std::vector<std::string> delivered; ///< what the buyer has heard of

    void on(const char* channel, int storeAnswer = 0) {
        engine().device.settings.AppChannel = channel;
        engine().device.settings.StoreAnswer = storeAnswer;
        openStore();
    }
    void buy(const std::string& goods) {
        pay(goods, {nobody, [this, goods](const Json& reply) {
                        delivered.push_back(goods + reply.value("note", ""));
                    }});
        steps(1);
    }
    /// Answers the last request.
    void answer(const std::string& reply) {
        ASSERT_FALSE(sent.empty());
        std::exchange(sent.back().reply, {})(reply);
        steps(2);
    }
    void answer(const Json& data) { answer(gameReply(data.dump())); }
    static Json gold(int amount, Json more = Json::object()) {
        more.update(player({{"gold", amount}}));
        return more;
    }
};

TEST_F(PurchaseTest, AQuickPurchaseNamesThePriceOfTheShop) {
    const GoodsRow& goods = tables().NormalShop.at(QUICK_GOLD);
    showAddGoldConfirm();
    EXPECT_THAT(texts(), Contains(fillText(getMessage("HintBuyGold"), goods.UseNumber, goods.BuyNumber)));
}

TEST_F(PurchaseTest, AnOrderIsAskedForUntilItIsDelivered) {
    struct Case {
        const char* channel;
        std::vector<Json> states; ///< that the server answers
        int queries, gold;        ///< afterwards
        bool told;                ///< to the buyer
        const char* message;
    };
    const std::vector<Json> never(20, 1);
    for (const auto& [channel, states, queries, wealth, told, message] :
         std::vector<Case>{{"mi", {1, 1, 0}, 3, 5000, true, ""},
                           {"mi", never, 6, 1000, false, ""},
                           {"mi", {2}, 1, 1000, false, "HintTopUpFail"},
                           {"tb", {10, 1, 2}, 3, 5000, false, ""},
                           {"tb", never, 6, 1000, false, ""},
                           {"pp", {1, "lost", 0}, 3, 5000, false, ""},
                           {"pp", never, 5, 1000, false, ""}}) {
        SCOPED_TRACE(text(channel, ' ', states[0].dump()));
        sent.clear(), delivered.clear();
        account().apply(player());
        engine().director.replace(make<Node>());
        Timer::schedule(scene());
        on(channel);
        buy("Dmd_202");
        answer(Json{{"bill_no", "77"}, {"price", 10}});
        for (const Json& state : states) {
            const size_t before = sent.size();
            seconds(16);
            if (sent.size() == before) break;
            EXPECT_THAT(sent.back().body, HasSubstr("bill_no=77"));
            state == "lost" ? answer(std::string()) : answer(gold(5000, {{"state", state}}));
        }
        EXPECT_EQ(sent.size(), size_t(queries) + 1);
        EXPECT_EQ(account().player.mGold, wealth);
        EXPECT_EQ(delivered.size(), told);
        EXPECT_FALSE(server().isConnecting());
        EXPECT_EQ(texts().empty(), !*message);
        if (*message) { EXPECT_THAT(texts(), Contains(getMessage(message))); }
    }
}

TEST_F(PurchaseTest, WhatCannotBePaidIsNotAskedFor) {
    on("mi", -1);
    buy("Dmd_202");
    answer(Json{{"bill_no", "77"}, {"price", 10}});
    seconds(30);
    EXPECT_EQ(sent.size(), 1u);

    buy("Dmd_202");
    answer(refusal("HintNotAllowPurchase"));
    EXPECT_THAT(texts(), Contains(getMessage("HintNotAllowPurchase")));
    press(ok());

    on("unheard of");
    buy("Dmd_202");
    EXPECT_EQ(sent.size(), 2u);
    EXPECT_THAT(texts(), Contains(getMessage("HintOrderFailed")));
}

TEST_F(PurchaseTest, EachStoreIsToldWhatItWantsToKnow) {
    for (const auto& [channel, bill] :
         {std::pair{"360", R"("amount":"1000","chargepoint":"10","order":"77","pid":"Dmd_202")"},
          {"android_dj", R"("amount":10.0,"order":"77")"},
          {"android_ct", R"("amount":"10","order":"77","remark":"")"},
          {"android_wx", R"({"number":100,"url":"u"})"},
          {"mi", R"({"chargepoint":"10","count":1,"order":"77","payment":2})"}}) {
        on(channel, -1);
        buy("Dmd_202");
        answer(Json{{"bill_no", "77"}, {"price", 10}, {"urlparam", "u"}});
        EXPECT_EQ(logged(bill), 1) << channel;
    }
}

/// Goods of one price are one product, and the answer may come in the next run.
TEST_F(PurchaseTest, AReceiptPaysForWhatWasChosen) {
    on("appstore");
    buy("EnergyPackage_1");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("commodity_id=EnergyPackage_1"));
    answer(refusal("HintOrderFailed")); // the purchase stays open
    EXPECT_THAT(delivered, IsEmpty());

    buy("Lottery_21");
    EXPECT_THAT(sent.at(1).body, HasSubstr("commodity_id=Lottery_21"));
    answer(gold(5000));
    EXPECT_EQ(delivered, std::vector<std::string>{"Lottery_21"});
    EXPECT_FALSE(server().isConnecting());

    engine().device = Device(""); // the game starts again
    sent.clear();
    on("appstore");
    steps(2);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("commodity_id=EnergyPackage_1"));
    answer(refusal("HintAlreadyDelivery"));
    EXPECT_EQ(account().player.mGold, 5000);
    EXPECT_EQ(delivered.size(), 1u);

    engine().device = Device("");
    sent.clear();
    on("appstore");
    steps(2);
    EXPECT_THAT(sent, IsEmpty()) << "it is finished";
}

TEST_F(PurchaseTest, ACancelledPurchaseGivesTheScreenBack) {
    for (const auto& [answer, message] : {std::pair{-1, ""}, {-2, "HintNetRequestError"}}) {
        on("appstore", answer);
        buy("Dmd_202");
        EXPECT_FALSE(server().isConnecting());
        EXPECT_THAT(sent, IsEmpty());
        if (*message) { EXPECT_THAT(texts(), Contains(getMessage(message))); }
    }
}
