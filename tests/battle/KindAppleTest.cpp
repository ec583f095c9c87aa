#include "tests/battle/KindField.h"

class KindAppleTest : public KindField {};

TEST_F(KindAppleTest, HisBlowStrikesAllWhoWalkAroundHim) {
    Tower& fighter = build(3, 85, hero(11, {"11B1S3T2"}));
    const MapPoint here = fighter.getPosition();
    Monster &near = standBody({here.x, here.y + 80}), &edge = standBody({here.x + 120, here.y}),
            &beside = standBody({here.x + 160, here.y}), &far = standBody({here.x + 170, here.y}),
            &flyer = standBody({here.x, here.y + 80}, "M00101");
    for (int i = 0; i < 200; ++i) fighter.kind->normalSkillAttack(1); // some are critical
    EXPECT_GT(lost(near), 0);
    EXPECT_GT(lost(edge), 0);
    EXPECT_EQ(lost(beside) + lost(flyer), 0);
    EXPECT_TRUE(beside.buffExist(StatusKind::SlowByPercentNoColor))
        << "within 48 points of one that is struck";
    EXPECT_FALSE(far.buffExist(StatusKind::SlowByPercentNoColor));
}

TEST_F(KindAppleTest, HisCryNeedsNoFoe) {
    Tower &fighter = build(2, 53, hero(11)), &friendly = build(1, 54), &apart = build(1, 55);
    seconds(1);
    EXPECT_FALSE(friendly.buff.getIfIsDebuffed());
    fighter.skill(AttackKind::Trigger).mTriggerCount = 7;
    seconds(1);
    EXPECT_TRUE(friendly.buff.getIfIsDebuffed() && fighter.buff.getIfIsDebuffed());
    EXPECT_FALSE(apart.buff.getIfIsDebuffed());
}

TEST_F(KindAppleTest, WhomHisSmashKillsMayStrikeOthers) {
    for (const char* hat : {"11B3S1T1", "11B3S3T1", "11B3S3T2"}) {
        const size_t before = inFlight();
        Tower& fighter = build(3, FAR, hero(11, {"", "", hat}));
        const MapPoint here = fighter.getPosition();
        stand({here.x + 100, here.y}, "M00001", 0.01);
        std::vector<Monster*> row; // on the way to the right edge
        for (float x = 300; x < 600; x += 80) row.push_back(&stand({x, here.y}));
        const TowerSkillRow& skill = fighter.skill(AttackKind::Active).csv;
        const double hit = fighter.getDamage(AttackKind::Active, 1) * skill.MonsterHitDamage;
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill({here.x + 100, here.y}));
        seconds(5);
        double all = 0;
        for (Monster* monster : row) {
            all += lost(*monster);
            if (skill.SkillFamily == 1) { EXPECT_NEAR(lost(*monster), hit, 1e-6); }
            kill(*monster);
        }
        if (skill.SkillFamily == 0) { EXPECT_EQ(all, 0); }
        if (skill.SkillFamily == 2) { EXPECT_GT(all, hit * double(row.size())) << "again after each bounce"; }
        fighter.disappear();
        seconds(2);
        EXPECT_EQ(inFlight(), before);
    }
}
