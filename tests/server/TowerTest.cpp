#include "base/Json.h"
#include "tables/Tables.h"
#include "tests/server/Fixture.h"

using testing::SizeIs;

namespace {
Json item(const char* id, int count) { return {{"id", id}, {"count", count}}; }

/// The worn piece of this slot as uuid, id and experience.
std::tuple<std::string, std::string, int> worn(const Json& tower, int slot) {
    const Json& piece = tower.at("equipment").at(size_t(slot) - 1);
    return {piece.begin().key(), piece.begin().value().at(0), piece.begin().value().at(1)};
}
}

TEST_F(ServerTest, TowersRiseAdvanceAndAreRecruited) {
    restart({{"startGold", 1'000'000}, {"startItems", {item("T0101_pi", 5), item("T0701_pi", 999)}}});
    HttpPlayer player = newPlayer();
    const std::string id = player.login().at("tower").at("hero").at(0).at("id");
    winLevels(player, 4); // 200 experience: player's level 5
    const int64_t gold = player("get_tollgate_rank", {{"tollgate_id", 1}}).at("player").at("gold");
    EXPECT_EQ(player("upgrade_character", {{"id", id}, {"count", 5}}), "HintCharacterUpgrade");
    const Json risen = player("upgrade_character", {{"id", id}, {"count", 2}});
    EXPECT_EQ(risen.at("update_tower").at(0).at("lvl"), 3);
    EXPECT_EQ(risen.at("player").at("gold"), gold - getUpgradeCost(1) - getUpgradeCost(2));
    EXPECT_EQ(player("auto_one_character", {{"id", id}}).at("update_tower").at(0).at("lvl"), 5);

    const Json advanced = player("advance_character", {{"id", id}}).at("update_tower").at(0);
    EXPECT_EQ(advanced.at("id"), id);
    EXPECT_EQ(advanced.at("no"), "T0102_1");
    EXPECT_EQ(advanced.at("lvl"), 5);

    const Json recruited = player("compose_character", {{"object_id", "T0701"}});
    EXPECT_EQ(recruited.at("update_tower").at(0).at("no"), "T0701");
    EXPECT_EQ(recruited.at("update_backpack").at("tower_piece").at(0).at("T0701_pi"),
              999 - tables().TowerCsv.at("T0701").MadeUp);
    EXPECT_EQ(player("compose_character", {{"object_id", "T0701"}}), "HintInvalidOperation")
        << "one is enough";
}

/// A better piece is made in its place: out of stored pieces first, later out of materials.
TEST_F(ServerTest, EquipmentIsImprovedInItsPlace) {
    restart({{"startItems",
              {item("1B1S1T1", 2), item("9B1S2T1", 1), item("1B1S3T1_pi", 2), item("Material_03_01", 2),
               item("DJ013", 5), item("2B1S1T1", 1)}}});
    HttpPlayer player = newPlayer();
    const Json tower = player.login().at("tower").at("hero").at(0);
    const std::string id = tower.at("id"), weapon = std::get<0>(worn(tower, 1));
    const Json bag = player.section("backpack").at("equipment");
    const auto stored = [&](size_t i) { return bag.at(i).begin().key(); };
    const auto advance = [&](const char* target, Json pieces) {
        return player("advance_equipment",
                      {{"tower_id", id},
                       {"id", weapon},
                       {"target", target},
                       {"cost", {{"equip", std::move(pieces)}, {"material", Json::array()}}}});
    };
    EXPECT_EQ(advance("1B1S2T1_1", {stored(2)}), "HintInvalidParam"); // two steps at once
    EXPECT_EQ(advance("1B1S2T1", Json::array()), "HintInsufficientMaterial");
    EXPECT_EQ(advance("1B1S2T1", {stored(2)}), "HintInvalidParam");            // another piece
    EXPECT_EQ(advance("1B1S2T1", {stored(0), stored(1)}), "HintInvalidParam"); // more than needed
    const Json first = advance("1B1S2T1", {stored(0)});
    EXPECT_EQ(worn(first.at("update_tower").at(0), 1), std::tuple(weapon, "1B1S2T1", 0));
    EXPECT_EQ(first.at("update_backpack").at("equipment"),
              Json({{"add", Json::array()}, {"del", {stored(0)}}}));
    EXPECT_TRUE(advance("1B1S2T1_1", {stored(2)}).is_object());
    const Json third = advance("1B1S3T1", Json::object());
    EXPECT_EQ(third.at("update_backpack").at("material"),
              Json::parse(R"([{"1B1S3T1_pi":0},{"Material_03_01":0}])"));

    EXPECT_EQ(player("replace_equipment", {{"id", id}, {"src", weapon}, {"dest", stored(3)}}),
              "HintInvalidOperation");
    const Json swap = player("replace_equipment", {{"id", id}, {"src", weapon}, {"dest", stored(1)}});
    EXPECT_EQ(worn(swap.at("update_tower").at(0), 1), std::tuple(stored(1), "1B1S1T1", 0));
    EXPECT_EQ(swap.at("update_backpack").at("equipment"),
              Json({{"add", {{{weapon, {"1B1S3T1", 0}}}}}, {"del", {stored(1)}}}));
    const Json best = player("auto_one_character", {{"id", id}});
    EXPECT_EQ(std::get<0>(worn(best.at("update_tower").at(0), 1)), weapon);

    const Json sale = player("sell_material", {{"data", {{"1", {{{stored(1), 1}}, {{stored(3), 1}}}}}}});
    EXPECT_EQ(sale.at("player").at("gold"), 1020);
    EXPECT_THAT(player.section("backpack").at("equipment"), SizeIs(0));
}

TEST_F(ServerTest, OilStopsAtTheLevelOfTheTower) {
    restart({{"startItems", {item("DJ013", 5)}}});
    HttpPlayer player = newPlayer();
    const Json tower = player.login().at("tower").at("hero").at(0);
    const std::string id = tower.at("id"), hat = std::get<0>(worn(tower, 3));
    winLevels(player, 1);
    player("upgrade_character", {{"id", id}, {"count", 1}});
    // One bottle gives 100, and level 2 begins with 10.
    const Json oiled =
        player("upgrade_equipment", {{"id", hat}, {"tower_id", id}, {"cost", {{"DJ013", "1"}}}});
    EXPECT_EQ(worn(oiled.at("update_tower").at(0), 3), std::tuple(hat, "1B3S1T1", 10));
    EXPECT_EQ(oiled.at("update_backpack").at("property"), Json::parse(R"([{"DJ013":4}])"));
    EXPECT_EQ(player("upgrade_equipment", {{"id", hat}, {"tower_id", id}, {"cost", {{"DJ013", 1}}}}),
              "HintExpMax");
    winLevels(player, 4);
    player("upgrade_character", {{"id", id}, {"count", 1}});
    winLevels(player, 1);
    const Json trained = player.login().at("tower").at("hero").at(0);
    EXPECT_GT(std::get<2>(worn(trained, 3)), 10) << "victories train it, too";
}

/// Bonds are told once, with the next reply that can carry them.
TEST_F(ServerTest, BondsAreToldOnce) {
    restart({{"startItems", {item("T0701", 1), item("1B1S4T1", 1), item("1B2S4T1", 1), item("1B3S4T1", 1)}}});
    HttpPlayer player = newPlayer();
    const std::string id = player.login().at("tower").at("hero").at(0).at("id");
    EXPECT_EQ(player("get_user_info", {{"info_type", {{"type", {"backpack"}}}}}).at("fate"), Json({"Fate2"}));
    EXPECT_FALSE(player("auto_one_character", {{"id", id}}).contains("update_fate"));
    EXPECT_EQ(player("get_login_reward", {{"login_times", 1}}).at("update_fate"), Json({"Fate11"}));
    EXPECT_EQ(
        player("buy_limit_shop_item", {{"id", player("get_limit_shop").at("limit_shop").at(0).at("type_id")}})
            .at("update_fate"),
        Json::array());
}
