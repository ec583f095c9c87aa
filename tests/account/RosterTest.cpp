/*
 * Checks how the player's towers are read from server messages and what is worked out from them:
 * strength, upgrades, recruiting, bonds and what battles hand out. The tests feed JSON through
 * giveTowers() or account().apply() and then question the player's records, often with rows of the
 * loaded tables as the measure. Messages build on the state left by those before them, so the
 * order of steps within a test matters.
 */
#include "base/Json.h"
#include "base/Random.h"
#include "tests/account/Player.h"

TEST_F(AccountTest, TowersAddUpWithWhatTheyWear) {
    // Level 3 in the main hand, base pieces in the other slots.
    giveTowers({hero("a", "T0101", 5, {{"u1", {"1B1S1T1", 30}}})});
    const TowerRecord& tower = account().player.towers.at("a");
    const TowerRow& row = *tower.csv;
    // The spelled-out return type keeps this a reference into the table. A copy would have another
    // address, and the comparison of csv with &hat below would fail.
    const auto piece = [](const char* id) -> const EquipRow& { return tables().EquipCsv.at(id); };
    const EquipRow &main = piece("1B1S1T1"), &off = piece("1B2S1T1"), &hat = piece("1B3S1T1");
    EXPECT_EQ(tower.mEquips[0].level(), 3);
    EXPECT_EQ(tower.mEquips[2].csv, &hat);
    // Growth counts from level 1: the tower of level 5 adds perLevel four times, the piece of
    // level 3 twice, and the base pieces add only their base.
    EXPECT_EQ(tower.calcAttack(), row.PAttack.base + 4 * row.PAttack.perLevel + main.PAttack.base
                                      + 2 * main.PAttack.perLevel + off.PAttack.base + hat.PAttack.base);
    // The argument is the index of a slot to leave out, so the difference is just what the piece
    // in that slot gives.
    EXPECT_EQ(tower.calcHitLv() - tower.calcHitLv(0), main.Hit.at(3));
    EXPECT_EQ(tower.calcCriticalLv() - tower.calcCriticalLv(1), off.Crit.at(1));
    EXPECT_EQ(tower.calcHitPoint(), row.Hp.at(5) + hat.Hp.at(1));
    EXPECT_EQ(tower.calcPDefence(), row.PDefence.at(5) + off.PDefence.at(1));
    EXPECT_EQ(tower.calcMDefence(), row.MDefence.at(5) + hat.MDefence.at(1));
    EXPECT_EQ(account().player.battlePower(), row.CP.at(5) + main.CP.at(3) + off.CP.at(1) + hat.CP.at(1));
}

TEST_F(AccountTest, UnknownEquipmentGivesWayToTheBasePiece) {
    giveTowers({hero("a", "T0101", 1, {{"u1", {"1B1S9T9", 30}}, {"u2", {"1B3S2T1", 0}}})});
    const TowerRecord& tower = account().player.towers.at("a");
    EXPECT_EQ(tower.mEquips[0].csv->ID, "1B1S1T1");
    // Listed second, the helmet still lands at index 2: the piece's own slot decides, not its
    // place in the message.
    EXPECT_EQ(tower.mEquips[2].csv->ID, "1B3S2T1");
}

TEST_F(AccountTest, AnAdvancedTowerStaysTheSame) {
    PlayerData& data = account().player;
    giveTowers({hero("a", "T0101", 8), hero("b", "T0701")});
    account().apply({{"fate", {"Fate1"}}});
    // Kept across the update to show that the record is changed in place: the same address under a
    // new number.
    const TowerRecord* tower = &data.towers.at("a");
    // No level is sent, so the 8 from before has to survive, and so does the mark of Fate1.
    account().apply({{"update_tower", {{{"id", "a"}, {"no", "T0102_1"}, {"equipment", Json::object()}}}}});
    EXPECT_FALSE(data.getTowerDetail("T0101"));
    EXPECT_EQ(data.getTowerDetail("T0102_1"), tower);
    EXPECT_EQ(tower->upgradeLevel, 8);
    EXPECT_EQ(tower->fateData[0], 1);
    EXPECT_FALSE(data.hasNewTower);

    // Position 2 is named first, yet c leads: the team is ordered by position, not by its order in
    // the message.
    account().apply({{"update_tower", {hero("c", "T0501")}},
                     {"update_tower_team", {{{"pos", 2}, {"id", "a"}}, {{"pos", 1}, {"id", "c"}}}}});
    EXPECT_TRUE(data.hasNewTower);
    EXPECT_TRUE(data.takeLastUpdatedTower("T0501"));
    EXPECT_EQ(data.getMainTowerTeam()[0]->csv->ID, "T0501");
    EXPECT_EQ(data.getMainTowerTeam().size(), 2u);
    account().apply({{"update_tower_team", {{{"pos", 1}, {"id", "b"}}}}});
    EXPECT_EQ(data.getMainTowerTeam(), (std::vector<const TowerRecord*>{&data.towers.at("b")}))
        << "a team may come alone";
    // Unknown ids are left out, which makes this a team of "a" alone. A team in which nobody is
    // known, or an empty one, then leaves that team standing.
    account().apply({{"update_tower_team", {{{"pos", 1}, {"id", "a"}}, {{"pos", 2}, {"id", "nobody"}}}}});
    account().apply({{"update_tower_team", {{{"pos", 1}, {"id", "nobody"}}}}});
    account().apply({{"update_tower_team", Json::array()}});
    EXPECT_EQ(data.getMainTowerTeam(), (std::vector<const TowerRecord*>{&data.towers.at("a")}));

    // The second one of a kind comes as pieces.
    account().apply({{"update_tower", {hero("c", "T0501")}}});
    account().apply({{"update_backpack", {{"tower_piece", {{{"T0501_pi", 5}}}}}}});
    EXPECT_FALSE(data.takeLastUpdatedTower("T0501"));
}

TEST_F(AccountTest, TowersRiseAsFarAsGoldPiecesAndPlayerAllow) {
    account().apply(player({{"exp", 5000}}));
    const int level = account().player.mLevel;
    giveTowers({hero("a", "T0101", level), hero("b", "T0101", level - 1), hero("c", "T0101", 60),
                hero("d", "T0104_4", 1)});
    const auto& towers = account().player.towers;
    const int price = getUpgradeCost(level);
    // The checks have an order: missing gold is told before the player's level, as one more gold
    // changes the answer for "a". A full level comes before both, since "c" hears of it even with
    // no gold.
    EXPECT_EQ(towers.at("a").canUpgrade(price - 1), UpgradeCheck::TooLittleGold);
    EXPECT_EQ(towers.at("a").canUpgrade(price), UpgradeCheck::PlayerLevel);
    EXPECT_EQ(towers.at("b").canUpgrade(price), UpgradeCheck::Possible);
    EXPECT_EQ(towers.at("c").canUpgrade(0), UpgradeCheck::FullLevel);

    const int pieces = towers.at("a").csv->UpgradeMaterialNumbers;
    for (const int held : {pieces - 1, pieces}) {
        account().apply({{"update_backpack", {{"tower_piece", {{"T0101_pi", held}}}}}});
        EXPECT_EQ(towers.at("a").canAdvance(),
                  held < pieces ? AdvanceCheck::TooFewPieces : AdvanceCheck::Possible);
        // The last step is told with either number of pieces.
        EXPECT_EQ(towers.at("d").canAdvance(), AdvanceCheck::LastStep);
    }
}

TEST_F(AccountTest, CharactersAreRecruitedFromPieces) {
    giveTowers({hero("a", "T0102_1")});
    const int price = tables().TowerCsv.at("T0201").MadeUp;
    // The player has this character already, as T0102_1, so 999 pieces of T0101 recruit nobody.
    // The answer turns with the last missing piece of T0201.
    account().apply({{"update_backpack", {{"tower_piece", {{"T0101_pi", 999}, {"T0201_pi", price - 1}}}}}});
    EXPECT_FALSE(account().player.canComposeTower());
    account().apply({{"update_backpack", {{"tower_piece", {{"T0201_pi", price}}}}}});
    EXPECT_TRUE(account().player.canComposeTower());
}

TEST_F(AccountTest, BondsMarkTheTowersThatNameThem) {
    giveTowers({hero("a", "T0101"), hero("b", "T0401")});
    const auto& towers = account().player.towers;
    account().apply({{"fate", {"Fate1", "Fate17", "Fate18"}}});
    // The extra parentheses keep the commas within the braces from splitting the macro's
    // arguments.
    EXPECT_EQ(towers.at("a").fateData, (std::array{1, 0, 0, 0, 0}));
    EXPECT_EQ(towers.at("b").fateData, (std::array{0, 0, 1, 0, 0})) << "only three columns count";
    // An "update_fate" adds to the bonds, while "fate" replaces them all: index 2 of "b" stays
    // marked here and is cleared by the next full list. Unknown names are passed over.
    account().apply({{"update_fate", {"Fate4", "Fate11", "unknown"}}});
    EXPECT_EQ(towers.at("a").fateData, (std::array{1, 0, 0, 0, 0})) << "that of equipment comes with all";
    EXPECT_EQ(towers.at("b").fateData, (std::array{1, 0, 1, 0, 0}));
    account().apply({{"fate", {"Fate4", "Fate11"}}});
    EXPECT_EQ(towers.at("a").fateData, (std::array{0, 1, 0, 0, 0}));
    EXPECT_EQ(towers.at("b").fateData, (std::array{1, 0, 0, 0, 0}));
}

TEST_F(AccountTest, BattlesHandOutTowersAsStrongAsTheTeam) {
    PlayerData& data = account().player;
    struct Case {
        std::vector<int> levels;
        int sealed;
    };
    // Levels that sum to 52 and to 54 both give 22, so small differences vanish. The single tower
    // of level 1 must not be lifted by the level 60 of the round before.
    for (const Case& each :
         {Case{{10, 12, 9, 11, 10}, 22}, {{10, 11, 11, 11, 11}, 22}, {{60}, 82}, {{1}, 11}}) {
        std::vector<Json> heroes;
        for (const int level : each.levels) heroes.push_back(hero(text(heroes.size()), "T0101", level));
        giveTowers(heroes);
        EXPECT_EQ(data.getSealTowerLevel(), each.sealed);
    }

    // Steps 4 and 5 make 5, which is the second of quality 3. Stars 1 and 4 make 3, levels 1 and 2 make 2.
    giveTowers({hero("a", "T0103_1", 1, {{"u", {"1B1S3T1", 10}}}), hero("b", "T0203_2")});
    Random random;
    std::set<std::string> numbers;
    // Enough draws to see every possible number: were all 14 equally likely, the chance of missing
    // one would be about three in a billion.
    for (int i = 0; i < 300; ++i) numbers.insert(data.getTowerIDToItemBlock(random, 3));
    EXPECT_EQ(numbers.size(), 14u);
    EXPECT_TRUE(numbers.contains("T1503_2"));
    EXPECT_FALSE(numbers.contains("T0303_2"));
    // Means that end in a half go up: the stars from 2.5 to 3, the level from 1.5 to 2.
    const auto equips = data.getEquipsToItemBlock(random, "T1203_2");
    EXPECT_EQ(equips[0].csv->ID, "12B1S2T1_1");
    EXPECT_EQ(equips[0].level(), 2);
    EXPECT_EQ(equips[1].csv->ID, "12B2S1T1");
}
