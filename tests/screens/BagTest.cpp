#include "engine/ListView.h"
#include "src/screens/AllScreens.h"
#include "src/screens/ItemView.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Not;

/// What lies in the bag: sold there, or worn instead of something else.
class BagTest : public ScreenTest {
protected:
    /// The names in the list, from the top.
    static std::vector<std::string> names() {
        std::vector<std::string> found;
        for (const Layout* cell : all<Layout>(scene()))
            if (cell->find("ItemName_1")) found.push_back(cell->get<Label>("ItemName_1").text());
        return found;
    }
    static std::string nameOf(const char* id) { return getMessage(text("EquipName_", id)); }
    std::string reads(const char* label) const { return panel->get<Label>(label).text(); }
};

TEST_F(BagTest, PreciousThingsAreSoldAfterAQuestion) {
    store({{"u1", {"2B1S1T1", 0}}, {"u2", {"1B1S1T1", 0}}, {"u3", {"1B1S3T1", 0}}});
    open(makeDepotBagUI());
    EXPECT_THAT(names(), ElementsAre(nameOf("1B1S3T1"), nameOf("1B1S1T1"), nameOf("2B1S1T1")));
    press("Sell"); // nothing yet
    EXPECT_TRUE(sent.empty());

    press(nameOf("1B1S1T1"));
    EXPECT_EQ(reads("Quantity"), "1");
    EXPECT_EQ(reads("AllSellPrice"), "10");
    press("Sell");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("sell_material"));
    EXPECT_THAT(sent[0].body, HasSubstr(R"({"1":[{"u2":1}]})"));
    Json sold = player({{"gold", 1010}});
    sold["update_backpack"] = {{"equipment", {{"add", Json::array()}, {"del", {"u2"}}}}};
    sent[0].reply(gameReply(sold.dump()));
    EXPECT_THAT(texts(), Contains("+10"));
    EXPECT_THAT(names(), ElementsAre(nameOf("1B1S3T1"), nameOf("2B1S1T1")));
    EXPECT_EQ(reads("Quantity"), "0");

    press(nameOf("2B1S1T1"));
    press("All");
    EXPECT_TRUE(panel->get<Node>("AllSelectYes1").visible());
    press("Sell");
    EXPECT_THAT(texts(), Contains(getMessage("SellInfo")));
    press("Cancel");
    EXPECT_EQ(reads("Quantity"), "2");
    press(nameOf("2B1S1T1"));
    EXPECT_FALSE(panel->get<Node>("AllSelectYes1").visible());
    press("Sell");
    press(ok());
    ASSERT_EQ(sent.size(), 2u);
    sent[1].reply(refusal("HintNetError"));
    EXPECT_THAT(texts(), Contains(getMessage("HintNetError")));
    EXPECT_EQ(names().size(), 2u);
    EXPECT_EQ(reads("Quantity"), "0");
}

TEST_F(BagTest, ASaleLeavesTheListWhereItIs) {
    Json pieces;
    for (int i = 10; i < 30; ++i) pieces[text("u", i)] = {"1B1S1T1", i};
    store(pieces);
    open(makeDepotBagUI());
    const auto list = [] { return all<ListView>(scene()).at(0); };
    list()->setOffset({});
    press(nameOf("1B1S1T1"));
    press("Sell");
    ASSERT_EQ(sent.size(), 1u);
    sent[0].reply(gameReply(R"({"update_backpack": {"equipment": {"add": [], "del": ["u10"]}}})"));
    EXPECT_NEAR(list()->offset().y, 0, 1);
}

TEST_F(BagTest, AnEmptyBagTellsWhereMaterialsAre) {
    open(makeDepotBagUI());
    press("All");
    EXPECT_FALSE(panel->get<Node>("AllSelectYes1").visible());
    press("Materials");
    EXPECT_THAT(texts(), Contains("To the levels"));
    account().apply({{"update_backpack", {{"tower_piece", {{{"T0101_pi", 5}}}}}}});
    press("Equipment");
    press("Materials");
    EXPECT_THAT(texts(), Contains("x5"));
    EXPECT_THAT(texts(), Not(Contains("To the levels")));
    account().apply({{"update_backpack", {{"tower_piece", {{{"T0101_pi", 0}}}}}}}); // all used up
    press("Equipment");
    press("Materials");
    EXPECT_THAT(texts(), Contains("x0")) << "a touch still tells where there are more";
}

TEST_F(BagTest, AHeroChangesWhatHeWears) {
    giveTowers({hero("a", "T0101", 1, {{"worn", {"1B1S1T1", 0}}})});
    store({{"better", {"1B1S3T1", 0}}, {"other hero", {"2B1S3T1", 0}}, {"other slot", {"1B3S3T1", 0}}});
    open(makeEquipmentUI(), {{"hero", "a"}, {"slot", 1}});
    EXPECT_THAT(names(), ElementsAre(nameOf("1B1S1T1"), nameOf("1B1S3T1")));
    press("Wear");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].body, HasSubstr("dest=better"));
    EXPECT_THAT(sent[0].body, HasSubstr("src=worn"));
    sent[0].reply(refusal("HintNetError"));
    press(ok());
    press("Wear");
    const Json change{{"add", {{{"worn", {"1B1S1T1", 0}}}}}, {"del", {"better"}}};
    sent.at(1).reply(gameReply(Json{{"update_tower", {hero("a", "T0101", 1, {{"better", {"1B1S3T1", 0}}})}},
                                    {"update_backpack", {{"equipment", change}}}}
                                   .dump()));
    EXPECT_THAT(names(), ElementsAre(nameOf("1B1S3T1"), nameOf("1B1S1T1")));
    store({{"best", {"1B1S4T1", 0}}});
    press("Hat");
    EXPECT_EQ(names().at(1), nameOf("1B3S3T1"));
    press("Main hand");
    EXPECT_THAT(names(), ElementsAre(nameOf("1B1S3T1"), nameOf("1B1S4T1"), nameOf("1B1S1T1")));
}
