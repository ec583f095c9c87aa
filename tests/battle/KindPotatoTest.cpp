#include "tests/battle/KindField.h"

class KindPotatoTest : public KindField {
protected:
    /// Below the road, two cells from its middle.
    Tower& gunman(const char* slot2 = "", const char* slot3 = "") {
        return build(3, 75, hero(6, {"", slot2, slot3}));
    }
};

TEST_F(KindPotatoTest, TheBlastStrikesAllInFrontOfHim) {
    Tower& fighter = gunman();
    Monster& aimed = stand(ROAD);
    const float edge = (aimed.getDisplayPosition().y - fighter.getPosition().y) * std::tan(float(M_PI / 6));
    Monster &beside = stand({ROAD.x + edge - 1, ROAD.y}), &aside = stand({ROAD.x + edge + 1, ROAD.y});
    fighter.setTarget(&aimed);
    for (int i = 0; i < 20; ++i) fighter.kind->normalSkillAttack(1); // some miss
    EXPECT_GT(lost(aimed), 0);
    EXPECT_GT(lost(beside), 0);
    EXPECT_EQ(lost(aside), 0) << "beyond 30 degrees";
}

TEST_F(KindPotatoTest, TheRopeStunsThreeAndGivesHimPower) {
    Tower& fighter = gunman("6B2S3T1");
    std::vector<Monster*> crowd;
    for (int i = 0; i < 5; ++i) crowd.push_back(&stand(ROAD));
    fighter.setTarget(crowd[0]);
    fighter.kind->triggerSkillAttack();
    seconds(1);
    EXPECT_EQ(std::ranges::count_if(crowd, [](Monster* one) { return one->buffExist(StatusKind::Dizzy); }),
              3);
    EXPECT_GT(fighter.getNowPower(), 0);
}

TEST_F(KindPotatoTest, TheGreatGunOfTheSecondBranchPushesThemAway) {
    for (const char* hat : {"6B3S3T1", "6B3S3T2"}) {
        Tower& fighter = gunman("", hat);
        Monster &coming = stand({ROAD.x - 30, ROAD.y}), &leaving = stand({ROAD.x + 30, ROAD.y});
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill(ROAD));
        seconds(0.4);
        const float push = hat[6] == '2' ? 40 : 0;
        EXPECT_EQ(coming.getPosition().x, ROAD.x - 30 - push);
        EXPECT_EQ(leaving.getPosition().x, ROAD.x + 30 + push);
        EXPECT_GT(lost(coming), 0);
        kill(coming);
        kill(leaving);
        fighter.disappear();
    }
}

TEST_F(KindPotatoTest, APushCanCarryAMonsterIntoTheGoal) {
    Tower& fighter = build(3, 86, hero(6, {"", "", "6B3S3T2"}));
    Monster& target = stand({560, 680});
    while (target.getPosition().x < 585) target.moveForward(1); // the path ends at 600
    fillPower(fighter);
    const int lives = battle->terminal->HP;
    ASSERT_TRUE(fighter.useSkill(target.getDisplayPosition()));
    seconds(1);
    EXPECT_LT(battle->terminal->HP, lives);
}
