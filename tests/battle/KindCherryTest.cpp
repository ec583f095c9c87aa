#include "tests/battle/KindField.h"

class KindCherryTest : public KindField {
protected:
    Tower& witch(const char* slot2 = "", const char* slot3 = "") {
        return build(3, FAR, hero(10, {"", slot2, slot3}));
    }
};

TEST_F(KindCherryTest, ShotsSplashAShareOfWhatTheyDo) {
    Tower& fighter = witch();
    Monster &struck = stand(ROAD), &near = stand({ROAD.x + 79, ROAD.y}), &far = stand({ROAD.x + 90, ROAD.y});
    for (int i = 0; i < 10; ++i) { // some miss, and splash nobody
        fighter.setTarget(&struck);
        fighter.kind->normalSkillAttack(1);
    }
    seconds(3);
    EXPECT_GT(lost(struck), 0);
    EXPECT_NEAR(lost(near), 0.15 * lost(struck), 1e-3);
    EXPECT_EQ(lost(far), 0);
}

TEST_F(KindCherryTest, SpellsChangeOneOrAllAndHurtNobody) {
    using enum StatusKind;
    struct Case {
        const char *lamp, *hat;
        StatusKind shape;
    };
    for (const auto& [lamp, hat, shape] :
         {Case{"10B2S1T1", "", Morph}, Case{"10B2S3T1", "", MorphBoom}, Case{"10B2S3T2", "", SavingPot},
          Case{"", "10B3S1T1", Morph}, Case{"", "10B3S3T1", MorphBoom}, Case{"", "10B3S3T2", MorphCrit}}) {
        SCOPED_TRACE(text(lamp, hat));
        Tower& fighter = witch(lamp, hat);
        Monster &target = stand(ROAD), &near = stand({ROAD.x + 50, ROAD.y}),
                &far = stand({ROAD.x + 81, ROAD.y});
        if (*lamp) {
            fighter.setTarget(&target);
            fighter.kind->triggerSkillAttack();
        } else {
            fillPower(fighter);
            ASSERT_TRUE(fighter.useSkill(ROAD));
            seconds(3);
        }
        EXPECT_TRUE(target.buffExist(shape));
        EXPECT_EQ(near.buffExist(shape), *hat != 0);
        EXPECT_FALSE(far.buffExist(shape));
        EXPECT_EQ(lost(target) + lost(near), 0);
        for (Monster* monster : {&target, &near, &far}) kill(*monster);
        fighter.disappear();
    }
}
