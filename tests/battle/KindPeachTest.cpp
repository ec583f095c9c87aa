#include "tests/battle/KindField.h"

class KindPeachTest : public KindField {};

TEST_F(KindPeachTest, SheFreesTheFirstFriendWhoNeedsIt) {
    Tower &far = build(1, FAR), &well = build(1, 84), &first = build(1, 86),
          &fighter = build(2, 85, hero(15)), &second = build(1, 75);
    for (Tower* weak : {&far, &first, &second})
        weak->propertyChange({.kind = StatusKind::Speed, .value = -0.5, .duration = 60, .tag = "frost"},
                             AttackKind::Basic);
    TowerSkill& trigger = fighter.skill(AttackKind::Trigger);
    for (Tower* helped : {&first, &second}) {
        EXPECT_TRUE(helped->buff.getIfIsDebuffed());
        trigger.mTriggerCount = trigger.csv.TriggerTimes;
        seconds(2);
        EXPECT_FALSE(helped->buff.getIfIsDebuffed());
    }
    trigger.mTriggerCount = trigger.csv.TriggerTimes;
    Monster& monster = stand(ROAD);
    seconds(5);
    EXPECT_TRUE(far.buff.getIfIsDebuffed());
    EXPECT_GT(lost(monster), 0) << "while nobody needs her, she fights on";
    EXPECT_GT(trigger.mTriggerCount, trigger.csv.TriggerTimes);
    EXPECT_FALSE(well.buff.getIfIsDebuffed());
}

TEST_F(KindPeachTest, HerBallLiesOnTheRoadAlone) {
    Tower& fighter = build(3, 85, hero(15));
    Monster& monster = stand(ROAD);
    for (const MapPoint aim : {fighter.getPosition(), MapPoint{ROAD.x + 30, ROAD.y - 30}}) {
        const bool onRoad = aim.y > 640;
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill(aim));
        seconds(1);
        EXPECT_EQ(fighter.isCasting(), onRoad);
        EXPECT_EQ(monster.canMove(), !onRoad);
    }
    seconds(3);
    EXPECT_FALSE(fighter.isCasting());
}
