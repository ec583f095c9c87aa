#include "base/Json.h"
#include "tests/account/Levels.h"
#include "tests/account/Player.h"

TEST_F(AccountTest, TheBagKnowsItsBestPiece) {
    account().apply(
        {{"backpack",
          {{"property", Json::array()},
           {"tower_piece", Json::array()},
           {"equipment", {{{"a", {"1B1S3T1", 0}}}, {{"b", {"1B1S3T1", 30}}}, {{"c", {"1B2S4T1", 0}}}}}}}});
    const EquipData& bag = account().equip;
    EXPECT_EQ(bag.getBestEquip(1, 1)->UUID, "b");
    EXPECT_EQ(bag.getBestEquip(1, 3), nullptr);
    const Json change{{"add", {{{"b", {"1B1S2T1", 0}}}, {{"d", {"1B1S4T1", 0}}}}}, {"del", {"a", "unknown"}}};
    account().apply({{"update_backpack", {{"equipment", change}}}});
    EXPECT_EQ(bag.getBestEquip(1, 1)->UUID, "d");
    EXPECT_EQ(bag.size(), 3u);
    account().apply({{"update_backpack", {{"equipment", Json::array()}}}});

    giveTowers({hero("t", "T0101", 1, {{"w", {"1B1S4T2", 0}}})});
    const TowerRecord& tower = account().player.towers.at("t");
    EXPECT_EQ(tower.getBestEquip(1), nullptr) << "no better than what it wears";
    EXPECT_EQ(tower.getBestEquip(2)->UUID, "c");
    account().apply({{"update_backpack", {{"equipment", {{"add", {{{"e", {"1B1S4T2_3", 0}}}}}, {"del", {}}}}}}});
    EXPECT_EQ(tower.getBestEquip(1)->UUID, "e") << "the same at a later step";
}

TEST_F(AccountTest, PiecesAdvanceOnceTheirInputsAreThere) {
    giveTowers({hero("t", "T0101", 1, {{"w", {"1B1S2T1_1", 0}}})});
    const Equip& worn = account().player.towers.at("t").mEquips[0];
    const auto& inputs = worn.csv->targets().at(0)->inputs;
    Json counts;
    for (const EquipInput& input : inputs)
        if (input.kind == EquipInput::Material) counts[input.id] = input.count;
    ASSERT_FALSE(counts.empty());
    account().apply({{"update_backpack", {{"material", counts}}}});
    EXPECT_FALSE(worn.canCombine()) << "level 5 is not open yet";

    winLevel(4);
    EXPECT_TRUE(worn.canCombine());
    EXPECT_EQ(account().player.getComTowerIndex(), 1);
    counts.front() = counts.front().get<int>() - 1;
    account().apply({{"update_backpack", {{"material", counts}}}});
    EXPECT_FALSE(worn.canCombine());
}
