#include "tests/battle/KindField.h"

class KindChestnutTest : public KindField {
protected:
    /// Beside the road.
    Tower& ninja(const char* slot2 = "", const char* slot3 = "") {
        return build(3, 85, hero(14, {"", slot2, slot3}));
    }
    void cast(Tower& fighter) {
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill(ROAD));
    }
    static void weaken(Tower& fighter) {
        fighter.propertyChange({.kind = StatusKind::Speed, .value = -0.5, .duration = 1, .tag = "frost"},
                               AttackKind::Basic);
    }
};

TEST_F(KindChestnutTest, HeStrikesFromOneCornerAfterTheOtherAndGoesHome) {
    for (const char* hat : {"14B3S1T1", "14B3S3T1"}) {
        Tower& fighter = ninja("", hat);
        const TowerSkillRow& row = fighter.skill(AttackKind::Active).csv;
        const MapPoint home = fighter.getPosition();
        Monster &target = stand(ROAD), &beside = stand({ROAD.x + 70, ROAD.y});
        cast(fighter);
        weaken(fighter);
        EXPECT_FALSE(fighter.buff.getIfIsDebuffed()) << "nothing reaches him there";
        int leaps = 0;
        for (MapPoint last = home; fighter.isCasting(); steps(1)) {
            const MapPoint now = fighter.getPosition(), corner = now - target.getPosition();
            leaps += now != last;
            last = now;
            EXPECT_TRUE(std::abs(corner.x) == 40 && std::abs(corner.y) == 40);
        }
        EXPECT_EQ(leaps, row.AttackAnimationLoops) << hat;
        EXPECT_NEAR(lost(beside), leaps * row.SputteringDamage * fighter.getDamage(AttackKind::Active, 1),
                    1e-6)
            << hat;
        EXPECT_EQ(fighter.getPosition(), home);
        weaken(fighter);
        EXPECT_TRUE(fighter.buff.getIfIsDebuffed());
        kill(target);
        kill(beside);
        fighter.disappear();
    }
}

TEST_F(KindChestnutTest, HeLeapsOnToWhoIsNear) {
    for (const float away : {159.f, 160.f}) {
        Tower& fighter = ninja();
        const Ref<Monster> target = &stand(ROAD, "M00001", 0.01);
        Monster& next = stand({ROAD.x + away, ROAD.y});
        cast(fighter);
        while (fighter.isCasting()) steps(1);
        EXPECT_FALSE(target->alive());
        EXPECT_EQ(lost(next) > 0, away < 160);
        kill(next);
        fighter.disappear();
    }
}

TEST_F(KindChestnutTest, HeHurlsOneIntoTheAirAndBuildsHimselfUpAgain) {
    for (const bool thrown : {false, true}) {
        Tower& fighter = ninja("", "14B3S3T2");
        const MapPoint home = fighter.getPosition();
        Monster& target = stand(ROAD);
        cast(fighter);
        EXPECT_TRUE(target.isBouncing());
        EXPECT_EQ(fighter.getPosition(), ROAD);
        if (thrown) {
            fighter.disappear();
        } else {
            while (fighter.isCasting()) steps(1);
            EXPECT_GT(lost(target), 0);
            EXPECT_EQ(fighter.getPosition(), home);
            EXPECT_EQ(fighter.display.armature().current(), "Build");
            fighter.disappear();
        }
        seconds(3);
        EXPECT_TRUE(target.canMove()) << "who is held for ever never lets the level end";
        kill(target);
    }
}

TEST_F(KindChestnutTest, HeGoesHomeWhenOthersFellHisFoeOrTheBattleIsWon) {
    for (const bool won : {false, true}) {
        Tower& fighter = ninja();
        const MapPoint home = fighter.getPosition();
        Monster &target = stand(ROAD), &next = stand({ROAD.x + 150, ROAD.y});
        cast(fighter);
        while (!lost(target)) steps(1);
        EXPECT_NE(fighter.getPosition(), home);
        won ? battle->gameOver(true) : kill(target);
        while (!won && fighter.isCasting()) steps(1);
        EXPECT_EQ(fighter.getPosition(), home);
        EXPECT_EQ(lost(next), 0);
    }
}

TEST_F(KindChestnutTest, StarsFlyAllAroundOrWhirlOnTheRoad) {
    for (const char* star : {"14B2S1T1", "14B2S3T2"}) {
        Tower& fighter = ninja(star);
        const MapPoint here = fighter.getPosition(); // his blade reaches neither
        Monster &aimed = stand({here.x + 140, here.y}), &opposite = stand({here.x - 140, here.y});
        fighter.setTarget(&aimed);
        fighter.kind->triggerSkillAttack();
        seconds(1);
        const double early = lost(aimed);
        seconds(1);
        const bool whirl = star[7] == '2';
        EXPECT_EQ(lost(aimed) > early, whirl);
        EXPECT_EQ(lost(opposite) > 0, !whirl);
        kill(aimed);
        kill(opposite);
        fighter.disappear();
    }
}

TEST_F(KindChestnutTest, StarsOnTheRoadStrikeAsHardWithEitherHat) {
    std::vector<double> harm;
    for (const char* hat : {"14B3S4T1", "14B3S4T2"}) {
        Tower& fighter = ninja("14B2S4T2", hat);
        Monster& target = stand(fighter.getPosition() + MapPoint{140, 0});
        fighter.setTarget(&target);
        fighter.kind->triggerSkillAttack();
        seconds(6); // until they have gone
        harm.push_back(lost(target));
        kill(target);
        fighter.disappear();
    }
    EXPECT_GT(harm[0], 0);
    EXPECT_DOUBLE_EQ(harm[0], harm[1]);
}
