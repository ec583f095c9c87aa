#include "tests/battle/KindField.h"

class KindGreenTest : public KindField {};

TEST_F(KindGreenTest, HeDoesNotShootAtHisOwnFeet) {
    Tower& fighter = build(3, 55, hero(13));
    Monster& monster = stand(ROAD);
    const MapPoint body = monster.getDisplayPosition() - monster.getPosition();
    for (const auto& [away, shoots] :
         {std::pair{119.f, false}, {120.f, true}, {280.f, true}, {281.f, false}}) {
        monster.setAllPosition(fighter.getPosition() + MapPoint{away, 0} - body);
        EXPECT_EQ(fighter.findTargetForAttack().has_value(), shoots) << away;
    }
}

TEST_F(KindGreenTest, HisArrowsAreSeenUntilTheyLand) {
    for (const char* quiver : {"13B2S3T1", "13B2S3T2"}) {
        Tower& fighter = build(3, 35, hero(13, {"", quiver}));
        fighter.setTarget(&stand(fighter.getPosition() + MapPoint{0, 310}));
        fighter.kind->triggerSkillAttack();
        seconds(0.5);
        const auto arrows = all<Armature>(*battle->bullets->layer);
        ASSERT_EQ(arrows.size(), 1u);
        EXPECT_TRUE(arrows[0]->playing()) << quiver;
        fighter.disappear();
        seconds(1);
    }
}

TEST_F(KindGreenTest, ArrowsOfTheSecondBranchSplinter) {
    for (const char* quiver : {"13B2S3T1", "13B2S3T2"}) {
        Tower& fighter = build(3, FAR, hero(13, {"", quiver}));
        Monster &struck = stand(ROAD), &near = stand({ROAD.x + 48, ROAD.y}),
                &far = stand({ROAD.x + 49, ROAD.y});
        fighter.setTarget(&struck);
        while (!lost(struck)) { // he may miss
            fighter.kind->triggerSkillAttack();
            seconds(3);
        }
        EXPECT_NEAR(lost(near), quiver[7] == '2' ? lost(struck) / 11 : 0, 1e-6)
            << "of 11 parts the struck has 11";
        EXPECT_EQ(lost(far), 0);
        for (Monster* one : {&struck, &near, &far}) kill(*one);
    }
}

TEST_F(KindGreenTest, TheGreatArrowPushesAllAlongOrBlowsOrRains) {
    for (const char* hat : {"13B3S1T1", "13B3S3T1", "13B3S3T2"}) {
        Tower& fighter = build(3, 35, hero(13, {"", "", hat}));
        const int family = fighter.skill(AttackKind::Active).csv.SkillFamily;
        const MapPoint here = fighter.getPosition(), aim{here.x, here.y + 300};
        // His arrows reach none of them.
        Monster &passed = stand({here.x, here.y + 80}), &aimed = stand(aim),
                &behind = stand({here.x, here.y - 80});
        const double walked = passed.way.mPathDistance;
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill(aim));
        seconds(4);
        EXPECT_EQ(lost(passed) > 0, family != 2) << hat;
        EXPECT_EQ(passed.way.mPathDistance - walked, family == 0 ? CELL / 2 : 0) << hat;
        EXPECT_GT(lost(aimed), 0) << hat;
        EXPECT_EQ(lost(behind), 0) << hat;
        EXPECT_EQ(inFlight(), 0u) << hat;
        for (Monster* one : {&passed, &aimed, &behind}) kill(*one);
        fighter.disappear();
    }
}
