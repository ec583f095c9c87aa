#include "src/common/ItemIcon.h"
#include "engine/Sprite.h"
#include "tables/Tables.h"
#include "tests/common/Screens.h"

using testing::Contains;
using testing::ElementsAre;

class ItemIconTest : public Screens {
protected:
    /// The numbers that an icon shows.
    std::vector<std::string> numbers(const Ref<Node>& icon) {
        scene().removeChildren();
        scene().add(icon);
        return texts();
    }
    static std::vector<std::string> pictures(const Ref<Node>& icon) {
        std::vector<std::string> names;
        for (const Sprite* sprite : all<Sprite>(*icon)) names.push_back(sprite->frame()->name);
        return names;
    }
};

TEST_F(ItemIconTest, EveryItemOfTheTablesHasOne) {
    const auto check = [](const auto& table, auto id) {
        for (const auto& row : table)
            if (kindOf(row.*id) != PrizeKind::None) { // some are of characters yet to come
                EXPECT_TRUE(showItemIcon(row.*id)) << row.*id;
            }
    };
    check(tables().EquipCsv, &EquipRow::ID);
    check(tables().TowerCsv, &TowerRow::ID);
    check(tables().TowerPieces, &TowerPieceRow::ID);
    check(tables().ToolCsv, &ToolRow::toolID);
    check(tables().Material, &MaterialRow::ID);
    for (const TollgateDropRow& drop : tables().TollgateDrop)
        EXPECT_TRUE(showTreasureIcon(drop.ID)) << drop.ID;
    EXPECT_EQ(logged("itemID:"), 0);
    EXPECT_FALSE(showItemIcon("nothing"));
    EXPECT_EQ(logged("itemID:nothing"), 1);
}

TEST_F(ItemIconTest, CountsShowWhereTheyHaveAPlace) {
    EXPECT_THAT(numbers(showEquipmentIcon("1B1S1T1")), ElementsAre());
    EXPECT_THAT(numbers(showEquipmentIcon("1B1S1T1", 1)), ElementsAre());
    EXPECT_THAT(numbers(showEquipmentIcon("1B1S1T1", 3)), ElementsAre("3"));
    EXPECT_THAT(numbers(showTowerPieceIcon("T0101_pi", 1)), ElementsAre());
    EXPECT_THAT(numbers(showTowerPieceIcon("T0101_pi", 2)), ElementsAre("2"));
    EXPECT_THAT(numbers(showMaterialIcon("1B1S3T1_pi", 5)), ElementsAre());
    EXPECT_THAT(numbers(showMaterialIcon("1B1S3T1_pi", 5, true)), ElementsAre("5"));
    EXPECT_THAT(numbers(showMaterialIcon("Material_03_01", 5)), ElementsAre("5"));
    EXPECT_THAT(numbers(showItemIcon("DJ003", 4)), ElementsAre("4"));
    EXPECT_THAT(numbers(showGoldIcon(0)), ElementsAre());
    EXPECT_THAT(numbers(showPowerIcon(20)), ElementsAre("20"));
    EXPECT_THAT(numbers(showTowerIcon("T0104_4")), ElementsAre("+4"));
    EXPECT_THAT(numbers(showTowerIcon("T0101")), ElementsAre());
}

TEST_F(ItemIconTest, GoldGrowsWithTheAmount) {
    EXPECT_THAT(pictures(showGoldIcon()), ElementsAre("shopGold.png"));
    EXPECT_THAT(pictures(showGoldIcon(20000, true)), ElementsAre("shopIconGold_L.png"));
    const std::map<int, std::string> frames{{14999, "icn_frame_01.png"}, {15000, "icn_frame_02.png"},
                                            {24999, "icn_frame_02.png"}, {25000, "icn_frame_03.png"},
                                            {49999, "icn_frame_03.png"}, {50000, "icn_frame_04.png"}};
    for (const auto& [amount, frame] : frames)
        EXPECT_THAT(pictures(showDiamondIcon(amount)), Contains(frame));
}

TEST_F(ItemIconTest, NamesFollowRulesOfTheirOwn) {
    const std::map<std::string, std::string> names{{"1B1S1T1", getMessage("EquipName_1B1S1T1")},
                                                   {"T0104_1", getMessage("TowerName_T0101")},
                                                   {"T0101_pi", getMessage("TowerName_T0101_pi")},
                                                   {"DJ202", "Ice magic rune"},
                                                   {"DJ002", ""},
                                                   {"gold", "Gold"},
                                                   {"Gold3", ""},
                                                   {"Diamonds", "Diamonds"},
                                                   {"PlayerExp", "Experience"},
                                                   {"Material_03_01", "Rune Stone"}};
    for (const auto& [id, name] : names) EXPECT_EQ(getItemName(id), name) << id;
}
