#include "tests/battle/KindField.h"

class KindTomatoTest : public KindField {};

TEST_F(KindTomatoTest, TheStrokeSweepsHalfACircle) {
    Tower& fighter = build(2, 85, hero(8));
    const MapPoint here = fighter.getPosition();
    Monster &aimed = stand({here.x, here.y + 100}), &edge = stand({here.x + 100, here.y}),
            &behind = stand({here.x + 90, here.y - 10}), &far = stand({here.x, here.y + 121});
    fighter.setTarget(&aimed);
    for (int i = 0; i < 20; ++i) fighter.kind->triggerSkillAttack(); // some miss
    EXPECT_GT(lost(aimed), 0);
    EXPECT_GT(lost(edge), 0);
    EXPECT_EQ(lost(behind) + lost(far), 0);
    seconds(1);
    EXPECT_EQ(inFlight(), 0u);
}

TEST_F(KindTomatoTest, AxesStrikeOnTheirWayWhirlAndComeBack) {
    for (const char* hat : {"8B3S1T1", "8B3S3T1", "8B3S3T2"}) {
        Tower& fighter = build(3, 61, hero(8, {"", "", hat}));
        const MapPoint here = fighter.getPosition(), aim{here.x + 240, here.y};
        Monster &passed = stand({here.x + 120, here.y - 20}), &there = stand({aim.x, aim.y - 40});
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill(aim));
        seconds(0.85);
        const double out = lost(passed), area = lost(there);
        EXPECT_GT(out, 0) << hat;
        seconds(0.8);
        const bool whirls = fighter.skill(AttackKind::Active).csv.SkillFamily != 2;
        EXPECT_EQ(lost(there) > area, whirls) << hat;
        if (whirls) { EXPECT_EQ(lost(passed), out) << hat; }
        seconds(2.5);
        EXPECT_GT(lost(passed), out) << hat << ": on the way back";
        EXPECT_EQ(inFlight(), 0u) << hat;
        EXPECT_FALSE(fighter.isCasting()) << hat;
        kill(passed);
        kill(there);
        fighter.disappear();
    }
}

TEST_F(KindTomatoTest, AxesAreGoneWithHim) {
    Tower& fighter = build(3, 61, hero(8));
    fillPower(fighter);
    ASSERT_TRUE(fighter.useSkill({360, 440}));
    seconds(1);
    EXPECT_GT(inFlight(), 0u);
    fighter.disappear();
    EXPECT_EQ(inFlight(), 0u);
}
