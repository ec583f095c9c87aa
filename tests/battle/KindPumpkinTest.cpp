#include "tests/battle/KindField.h"

class KindPumpkinTest : public KindField {
protected:
    Tower& mage(const char* slot1 = "", const char* slot2 = "", const char* slot3 = "") {
        return build(3, FAR, hero(5, {slot1, slot2, slot3}));
    }
};

TEST_F(KindPumpkinTest, ShotsSplashOnFoesOrOnObstacles) {
    lay(1, {{91, 98}}, {{65, "Level1_1x1ob1"}, {66, "Level1_1x1ob1"}, {68, "Level1_1x1ob1"}})
        .changeStatus(BattleStatus::Start);
    Tower& fighter = mage();
    const double damage = fighter.getDamage(AttackKind::Basic, 1);
    Monster &struck = stand(ROAD), &near = stand({ROAD.x + 79, ROAD.y}), &far = stand({ROAD.x + 90, ROAD.y});
    fighter.setTarget(&struck);
    while (!lost(struck)) { // it may miss, and then splashes nobody
        EXPECT_EQ(lost(near), 0);
        fighter.kind->normalSkillAttack(1);
        seconds(3);
    }
    EXPECT_NEAR(lost(near), 0.15 * damage, 1e-6);
    EXPECT_EQ(lost(far), 0);

    const std::vector<Ref<Block>> blocks = battle->blocks->blockList;
    const auto hurt = [&](int i) { return blocks[size_t(i)]->getMaxHp() - blocks[size_t(i)]->getHp(); };
    const double before = lost(struck) + lost(near);
    fighter.setTarget(blocks[0].get());
    fighter.kind->normalSkillAttack(1);
    seconds(3);
    EXPECT_GE(hurt(0), std::min(damage, blocks[0]->getMaxHp()) - 1e-6);
    EXPECT_NEAR(hurt(1), 0.15 * damage, 1e-6);
    EXPECT_EQ(hurt(2), 0);
    EXPECT_EQ(lost(struck) + lost(near), before);
}

TEST_F(KindPumpkinTest, TheRingScorchesAllAround) {
    Tower& fighter = build(3, 85, hero(5));
    Monster &near = standBody({ROAD.x, ROAD.y - 80 + 215}), &far = standBody({ROAD.x, ROAD.y - 80 + 217});
    while (!lost(near)) fighter.kind->triggerSkillAttack();
    EXPECT_EQ(lost(far), 0);
}

TEST_F(KindPumpkinTest, RainStrikesOnceAVolleyAndBurnsOnOnceACast) {
    for (const char* hat : {"5B3S1T1", "5B3S3T1", "5B3S3T2"}) {
        Tower& fighter = mage("", "", hat);
        const TowerSkillRow& row = fighter.skill(AttackKind::Active).csv;
        Monster& monster = stand(ROAD);
        const size_t ground = battle->map->layer->children().size();
        size_t fires = 0;
        int hits = 0;
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill(ROAD));
        double life = monster.getHp();
        for (int rest = 60; rest > 0; rest -= !fighter.isCasting()) { // the last flames fall after it
            steps(1);
            const double now = monster.getHp();
            hits += life - now > 0.5 * fighter.getDamage(AttackKind::Active, 1);
            life = now;
            fires = std::max(fires, battle->map->layer->children().size() - ground);
        }
        EXPECT_EQ(hits, row.AttackAnimationLoops) << hat;
        EXPECT_EQ(fires, row.SkillFamily == 1 ? 1u : 0u) << hat;
        seconds(15);
        kill(monster);
    }
}
