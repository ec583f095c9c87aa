#include "base/Json.h"
#include "tables/Rules.h"
#include "tables/Tables.h"
#include "tests/server/Fixture.h"

using testing::AllOf, testing::Contains, testing::Not, testing::SizeIs;

namespace {
Json stock(const Json& shop, const std::string& id) {
    for (const Json& goods : shop)
        if (goods.at("id") == id) return goods.at("remain_count");
    return nullptr;
}
}

TEST_F(ServerTest, GoodsHaveTheirPriceAndStock) {
    restart({{"startDiamonds", 1000}, {"startItems", Json::array()}});
    HttpPlayer player = newPlayer();
    struct Purchase {
        const char* id;
        Json bag, left; ///< afterwards
    };
    int diamonds = 1000, gold = 1000;
    for (const auto& [id, bag, left] :
         std::vector<Purchase>{{"Gold_201", nullptr, nullptr},
                               {"IndianOil_M_10", {{{"DJ014", 10}}}, nullptr},
                               {"BombFreeze_5", {{{"DJ003", 5}}, {{"DJ202", 5}}}, 0}}) {
        const GoodsRow& goods = *findGoods(id);
        const Json reply = player("buy_goods", {{"commodity_id", id}});
        EXPECT_EQ(reply.at("player").at("gem"), diamonds -= goods.UseNumber);
        EXPECT_EQ(reply.at("player").at("gold"), gold += bag.is_null() ? goods.BuyNumber : 0);
        EXPECT_EQ(reply.contains("update_backpack") ? reply.at("update_backpack").at("property") : Json(),
                  bag);
        EXPECT_EQ(reply.contains("update_shop") ? stock(reply.at("update_shop"), id) : Json(), left);
    }
    EXPECT_EQ(player("buy_goods", {{"commodity_id", "BombFreeze_5"}}), "HintNotAllowPurchase");
    clock.time += 86400;
    EXPECT_TRUE(player("buy_goods", {{"commodity_id", "BombFreeze_5"}}).is_object());
}

/// An order is delivered once, to its account, and only when somebody has confirmed the payment.
TEST_F(ServerTest, OrdersAreDeliveredOnceWhenPaid) {
    restart({{"testPlatform", false}});
    HttpPlayer customer = newPlayer();
    const Json order =
        customer("get_billno", {{"goods_id", "Dmd_102"}, {"goods_name", "100 & more=gems"}, {"plat", "x"}});
    EXPECT_EQ(order.at("price"), 10);
    const HttpPlayer::Fields query{{"bill_no", order.at("bill_no")}, {"plat", "x"}};
    EXPECT_EQ(customer("query_order", query).at("state"), 1);
    EXPECT_EQ(customer("iap_buy", {{"receipt", {{"transaction", "1"}, {"product", "app.10"}}}}),
              "HintOrderFailed");

    restart(); // the test store takes every payment as made
    HttpPlayer player = newPlayer(), other = newPlayer("other");
    EXPECT_EQ(other("query_order", query), "HintOrderFailed");
    const Json delivery = player("query_order", query);
    EXPECT_EQ(delivery.at("state"), 0);
    EXPECT_EQ(delivery.at("player").at("gem"), 300);
    EXPECT_EQ(stock(delivery.at("shop"), "Dmd_102"), 0);
    EXPECT_THAT(delivery.at("drop_list"), SizeIs(2));
    const Json again = player("query_order", query);
    EXPECT_EQ(again.at("player").at("gem"), 300);
    for (const char* part : {"state", "drop_list"}) EXPECT_EQ(again.at(part), delivery.at(part));

    clock.time += 86400; // this offer is made once and for all
    EXPECT_EQ(player("get_billno", {{"goods_id", "Dmd_102"}, {"goods_name", ""}, {"plat", "x"}}),
              "HintNotAllowPurchase");
}

/// Ten draws bring a hero whom the player lacks, as long as there is one.
TEST_F(ServerTest, TenDrawsBringANewHero) {
    constexpr int TOWERS = 15;
    restart({{"startItems", {{{"id", "DJ016"}, {"count", 25 * TOWERS}}}}});
    HttpPlayer player = newPlayer();
    std::set<std::string> owned{"T0101", "T0201"};
    while (owned.size() < TOWERS) {
        const Json drops = player("lottery", {{"id", "Lottery_12"}}).at("drop_list");
        ASSERT_THAT(drops, SizeIs(10));
        for (const Json& drop : drops) {
            const std::string id = drop.at("drop_id");
            const bool isNew = tables().TowerCsv.find(id) && owned.insert(id).second;
            EXPECT_TRUE(isNew || &drop != &drops.back()) << id;
        }
    }
    EXPECT_TRUE(player("lottery", {{"id", "Lottery_12"}}).is_object());
}

/// A receipt names a price only: it pays the best goods in stock that have it.
TEST_F(ServerTest, ReceiptsPayOnce) {
    HttpPlayer player = newPlayer(), other = newPlayer("other");
    const auto buy = [](HttpPlayer& buyer, int transaction, const std::string& product) {
        return buyer("iap_buy", {{"receipt", {{"transaction", transaction}, {"product", product}}}});
    };
    EXPECT_EQ(buy(player, 1, "app.krovant.10").at("player").at("gem"), 300); // Dmd_102
    EXPECT_EQ(buy(player, 1, "app.krovant.10"), "HintAlreadyDelivery");
    EXPECT_EQ(buy(other, 1, "app.krovant.10"), "HintAlreadyDelivery");
    EXPECT_EQ(buy(player, 2, "app.krovant.10").at("player").at("gem"), 410); // Dmd_107
    EXPECT_EQ(buy(player, 3, "app.krovant.10").at("player").at("gem"), 515); // Dmd_202
    EXPECT_THAT(buy(player, 4, "app.krovant.12").at("drop_list"), SizeIs(10));
    EXPECT_EQ(buy(player, 5, "app.krovant.11"), "HintInvalidPurchase");

    const auto choose = [&](int transaction, const char* goods) {
        return player("iap_buy", {{"receipt", {{"transaction", transaction}, {"product", "app.krovant.2"}}},
                                  {"commodity_id", goods}});
    };
    EXPECT_THAT(choose(6, "Lottery_21").at("drop_list"), SizeIs(1));
    EXPECT_EQ(choose(7, "Dmd_206").at("player").at("gem"), 515 + 20) << "what costs more is not given";
    for (const int transaction : {8, 9}) // a pack that is sold once, and was paid twice
        EXPECT_FALSE(buy(player, transaction, "app.krovant.1").at("drop_list").empty());
}

/// Of tasks, chests, achievements and days. What can be claimed is in the sections that the game reads.
TEST_F(ServerTest, EachRewardIsPaidOnce) {
    HttpPlayer player = newPlayer();
    winLevels(player, 10);
    player("iap_buy", {{"receipt", {{"transaction", 1}, {"product", "app.krovant.10"}}}});
    struct Claim {
        const char* endpoint;
        HttpPlayer::Fields what;
    };
    const Claim once{"get_mission_reward", {{"mission_id", 117}}}; // for money, on any day of ten years
    std::map<std::string, Claim> claims{{"day", {"get_login_reward", {{"login_times", 1}}}}, {"once", once}};
    const Json tasks = player.section("mission");
    for (const Json& task : tasks.at("mission_list"))
        if (task.begin().value().at(2) == 2)
            claims["task"] = {"get_mission_reward", {{"mission_id", task.begin().key()}}};
    for (const Json& chest : tasks.at("activity").at("reward_list"))
        if (chest.at("status") == 2)
            claims["chest"] = {"get_activity_reward", {{"activity_id", chest.at("id")}}};
    for (const Json& group : player.section("achievement"))
        if (const auto first = group.at("1").begin(); first.value().at(3) == 2)
            claims["achievement"] = {"get_achievement_reward",
                                     {{"group_id", group.at("group_id")}, {"achievement_id", first.key()}}};
    EXPECT_THAT(claims, SizeIs(5));
    for (const auto& [name, claim] : claims) {
        EXPECT_TRUE(player(claim.endpoint, claim.what).is_object()) << name;
        EXPECT_TRUE(player(claim.endpoint, claim.what).is_string()) << name;
    }
    clock.time += 86400;
    EXPECT_EQ(player.section("mission").at("activity").at("activity_value"), 0) << "all begins anew";
    EXPECT_EQ(player(once.endpoint, once.what), "HintMissionDrawn") << "but not what can be done once";
}

TEST_F(ServerTest, EnergyGetsDearerUntilTheNextDay) {
    int diamonds = 1000;
    restart({{"startDiamonds", diamonds}});
    HttpPlayer player = newPlayer();
    const auto buy = [&] {
        const Json reply = player("fast_purchase", {{"type", 1}, {"value", 0}});
        const int left = reply.at("player").at("gem");
        return std::exchange(diamonds, left) - left;
    };
    const int first = buy();
    EXPECT_GT(buy(), first);
    clock.time += 86400;
    EXPECT_EQ(buy(), first);
}

TEST_F(ServerTest, OffersOfTheDayAreSoldOnce) {
    restart({{"startDiamonds", 1000}, {"startGold", 1'000'000}});
    HttpPlayer player = newPlayer();
    const Json offers = player("get_limit_shop").at("limit_shop");
    ASSERT_THAT(offers, SizeIs(12));
    EXPECT_EQ(player("get_limit_shop").at("limit_shop"), offers);
    for (const Json& offer : offers) {
        const HttpPlayer::Fields id{{"id", offer.at("type_id")}};
        EXPECT_TRUE(player("buy_limit_shop_item", id).is_object());
        EXPECT_EQ(player("buy_limit_shop_item", id), "HintNotAllowPurchase");
    }
    EXPECT_EQ(player("get_limit_shop").at("limit_shop").at(3).at("count"), -13);
    clock.time += 12 * 3600; // midnight
    EXPECT_EQ(player("get_limit_shop").at("limit_shop").at(3).at("count"), 13);
    EXPECT_EQ(player("buy_limit_shop_item", {{"id", offers.at(3).at("type_id")}}), "HintNotAllowPurchase");
}

/// What was offered before the team changed is not sold as something else.
TEST_F(ServerTest, ThePiecesOfTheDayFollowTheTeam) {
    restart({{"startGold", 1000},
             {"startItems", {{{"id", "T0301"}}, {{"id", "T0401"}}, {{"id", "T0501"}}}},
             {"limitedShop", Json::array({{{"goods", {{"id", "team piece"}, {"count", 60}}},
                                           {"price", {{"id", "gold"}, {"count", 1000}}}}})}});
    HttpPlayer player = newPlayer();
    const auto offer = [&] { return player("get_limit_shop").at("limit_shop").at(0); };
    const Json before = offer();
    EXPECT_EQ(before.at("id"), "T0101_pi");

    const Json reply = player.login();
    Json team = Json::array();
    for (const Json& member : reply.at("tower").at("select")) team.insert(team.begin(), member.at("id"));
    ASSERT_TRUE(player("update_tower_team", {{"tower_team", {{"team", team}}}}).is_object());
    EXPECT_EQ(offer().at("id"), "T0501_pi");
    EXPECT_EQ(player("buy_limit_shop_item", {{"id", before.at("type_id")}}), "HintNotAllowPurchase");
    const Json bought = player("buy_limit_shop_item", {{"id", offer().at("type_id")}});
    EXPECT_EQ(bought.at("update_backpack").at("tower_piece"), Json::parse(R"([{"T0501_pi":60}])"));
}

/// Nobody pays for pieces that are of no use.
TEST_F(ServerTest, NoPiecesAreOfferedForWhoHasAllForms) {
    restart({{"startItems", {{{"id", "T0304_4"}}, {{"id", "T0401"}}}}});
    HttpPlayer player = newPlayer();
    const Json offers = player("get_limit_shop").at("limit_shop");
    std::set<std::string> offered;
    for (const Json& offer : offers)
        if (offer.at("price") == 25000) offered.insert(offer.at("id"));
    EXPECT_THAT(offered, AllOf(Contains("T0401_pi"), Not(Contains("T0301_pi"))));
}

TEST_F(ServerTest, GiftCodesWorkOnce) {
    const auto code = [](const char* name, const char* kind, Json prizes) {
        return Json{{"code", name}, {"kind", kind}, {"prizes", std::move(prizes)}};
    };
    restart({{"giftCodes",
              {code("TOWER", "a", {{{"id", "T0601"}}, {{"id", "T0101"}}, {{"id", "gold"}, {"count", 5}}}),
               code("MORE", "a", {{{"id", "gold"}}}), code("OTHER", "b", {{{"id", "4B1S2T1L9"}}})}}});
    HttpPlayer player = newPlayer();
    const Json gift = player("exchange_cdkey", {{"cdkey", "TOWER"}});
    const Json& package = gift.at("package");
    EXPECT_EQ(package.at(0).at("update_tower").at(0).at("no"), "T0601");
    EXPECT_THAT(package.at(1).at("update_tower"), SizeIs(0)) << "a tower that is owned comes as pieces";
    EXPECT_EQ(gift.at("update_backpack").at("tower_piece"), Json::parse(R"([{"T0101_pi":20}])"));
    EXPECT_EQ(gift.at("player").at("gold"), 1005);
    EXPECT_EQ(player("exchange_cdkey", {{"cdkey", "TOWER"}}), "HintGotCDKEY");
    EXPECT_EQ(player("exchange_cdkey", {{"cdkey", "MORE"}}), "HintGotTypeCDKEY");
    const Json piece =
        player("exchange_cdkey", {{"cdkey", "OTHER"}}).at("update_backpack").at("equipment").at("add").at(0);
    EXPECT_EQ(piece.begin().value(), Json({"4B1S2T1", 360})); // at the beginning of level 9
}
