#include "tests/battle/KindField.h"
#include "tests/battle/Soldier.h"

/// What kinds do otherwise in a legion.
class KindLegionTest : public KindField {
protected:
    Ref<Soldier> fighter;
    /// One who faces units at these places.
    Soldier& face(const TowerRecord& who, const std::vector<MapPoint>& places, MapPoint at = {200, 400}) {
        fighter = make<Soldier>(*battle, who, at);
        for (const MapPoint place : places) {
            fighter->foes.push_back(make<Soldier>(*battle, hero(1), place));
        }
        return *fighter;
    }
};

TEST_F(KindLegionTest, EveryPieceStrikesUnits) {
    for (const EquipRow& piece : tables().EquipCsv) {
        std::array<std::string, 3> pieces;
        pieces[size_t(piece.Slot) - 1] = piece.ID;
        Soldier& unit = face(hero(piece.Class, pieces), {{280, 400}, {300, 420}});
        seconds(0.1);
        if (piece.Slot == 1) unit.kind->normalSkillAttack(1);
        if (piece.Slot == 2) unit.kind->triggerSkillAttack();
        if (piece.Slot == 3) unit.kind->skillAttack(1);
        seconds(0.5);
        for (const Ref<Soldier>& one : unit.foes) one->node->remove();
        unit.node->remove();
    }
    seconds(15);
    EXPECT_EQ(battle->bullets->layer->children().size(), 0u);
}

TEST_F(KindLegionTest, AWallOfIceIsAPictureThatMayBurst) {
    for (const char* hat : {"2B3S1T1", "2B3S3T1", "2B3S3T2"}) {
        Soldier& unit = face(hero(2, {"", "", hat}), {{280, 400}, {500, 400}});
        unit.kind->skillAttack(1);
        seconds(0.3);
        EXPECT_EQ(fighter->foes[0]->hits, 0);
        seconds(0.5);
        EXPECT_EQ(fighter->foes[0]->hits, hat == std::string("2B3S3T2")) << hat;
        EXPECT_EQ(fighter->foes[1]->hits, 0);
    }
}

TEST_F(KindLegionTest, TheSummonerIsBuffedWhomeverHeHits) {
    Soldier& unit = face(hero(2, {"2B1S3T1"}), {{440, 400}});
    unit.kind->normalSkillAttack(1);
    fighter->foes[0]->life = 0;
    seconds(1);
    EXPECT_GT(unit.energy, 0);
}

TEST_F(KindLegionTest, TheChainBulletFallsWithItsGunner) {
    for (const bool falls : {false, true}) {
        Soldier& unit = face(hero(4), {{600, 400}});
        seconds(1); // until he stands
        unit.kind->triggerSkillAttack();
        if (falls) unit.life = 0;
        seconds(2);
        EXPECT_EQ(fighter->foes[0]->hits, falls ? 0 : 1);
    }
}

TEST_F(KindLegionTest, TheGreatGunPushesUnitsStraightAway) {
    Soldier& unit = face(hero(6, {"", "", "6B3S3T2"}), {{260, 480}});
    unit.kind->skillAttack(1);
    EXPECT_NEAR(distance(fighter->foes[0]->getPosition(), unit.getPosition()), 140, 0.01);
}

TEST_F(KindLegionTest, TheSeerHelpsThoseAroundHer) {
    Soldier& unit = face(hero(7), {{600, 400}});
    const auto near = make<Soldier>(*battle, hero(1), MapPoint{260, 400});
    unit.friends.push_back(near.get());
    unit.aim = MapPoint{600, 400};
    unit.kind->skillAttack(1);
    EXPECT_TRUE(near->buff.getIfIsDebuffed() && unit.buff.getIfIsDebuffed());
}

TEST_F(KindLegionTest, TheVortexLiesWhereItIsAimed) {
    Soldier& unit = face(hero(9), {{430, 400}, {490, 400}});
    unit.kind->skillAttack(1);
    seconds(1);
    EXPECT_EQ(fighter->foes[0]->stops, 1);
    EXPECT_EQ(fighter->foes[1]->stops, 0);
    seconds(1);
    EXPECT_EQ(fighter->foes[0]->stops, 0);
}

TEST_F(KindLegionTest, TheSorceressSplashesWhereHerFoeIsByThen) {
    Soldier& unit = face(hero(10), {{440, 400}, {440, 700}});
    unit.kind->normalSkillAttack(1);
    fighter->foes[0]->setPosition({440, 640});
    seconds(2);
    EXPECT_EQ(fighter->foes[0]->hits, 1);
    EXPECT_EQ(fighter->foes[1]->hits, 1);
}

TEST_F(KindLegionTest, TheStrongManThrowsUnits) {
    Soldier& unit = face(hero(11, {"", "", "11B3S3T1"}), {{300, 400}, {540, 400}});
    fighter->foes[0]->life = 1;
    unit.kind->skillAttack(1);
    seconds(1);
    EXPECT_EQ(fighter->foes[1]->hits, 1);
}

TEST_F(KindLegionTest, AGhostStrikesOnlyWhomItWasSentTo) {
    Soldier& unit = face(hero(12), {{440, 400}, {440, 420}});
    unit.kind->normalSkillAttack(1);
    fighter->foes[0]->life = 0;
    seconds(2);
    EXPECT_EQ(fighter->foes[1]->hits, 0);
}

TEST_F(KindLegionTest, TheNinjaGoesBackToWhereHeStood) {
    Soldier& unit = face(hero(14), {{440, 400}});
    unit.beginCast();
    EXPECT_TRUE(unit.kind->beginSkill());
    EXPECT_LT(distance(unit.getPosition(), {440, 400}), CELL);
    unit.stopSkill();
    EXPECT_EQ(unit.getPosition(), (MapPoint{200, 400}));
}

TEST_F(KindLegionTest, ThePeachFreesHerself) {
    Soldier& unit = face(hero(15), {{440, 400}});
    unit.propertyChange({.kind = StatusKind::Speed, .value = -0.5, .duration = 9, .tag = "frost"},
                        AttackKind::Basic);
    EXPECT_EQ(unit.stats().speed, 0.5);
    unit.kind->triggerSkillAttack();
    EXPECT_EQ(unit.stats().speed, 1);
    EXPECT_FALSE(unit.buff.getIfIsDebuffed()) << "nobody frees her again";
}
