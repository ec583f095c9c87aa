#include "src/battle/obstacles/InteractionBlock.h"
#include "tests/battle/TowerField.h"

/// Bosses on a road that leads up along column 3, with an obstacle to the right of it, on rows 5 and 6.
class BossTest : public TowerField {
protected:
    Ref<InteractionBlock> feast;
    Ref<Monster> boss;

    void SetUp() override {
        TowerField::SetUp();
        const Animation walks{"MoveL", "", true};
        write(tables().MonsterCsv.at("M00113").ModelFile,
              {walks, {"faxianL", ""}, {"RunL", "", true}, {"Cast3L", "", true}, {"DeathL", ""}});
        write(tables().MonsterCsv.at("M00314").ModelFile, {walks,
                                                           {"Cast_1L", ""},
                                                           {"GraspL", ""},
                                                           {"PluckL", ""},
                                                           {"Move_2L", "", true},
                                                           {"Death_2L", ""}});
        write(tables().MonsterCsv.at("M00217").ModelFile,
              {walks, {"Cast_02L", "", true}, {"Cast_03L", "onEffect"}, {"DeathL", ""}});
    }
    void meet(const std::string& id) {
        lay(1, {{13, 113}}, {{54, speciesOf(id).obstacle}}).changeStatus(BattleStatus::Start);
        feast = dynamic_cast<InteractionBlock*>(battle->map->getGrid(54)->getBlock());
        boss = Ref(&send(id));
        boss->mSkills.clear();
    }
    void run(double time) {
        for (int i = 0; i < std::lround(time * 60) && boss->life() != Life::Gone; ++i) {
            boss->update(1 / 60.0);
            if (boss->mBoss) boss->mBoss->scheduleUpdate(1 / 60.0);
            steps(1);
        }
    }
    template <class Test> bool runUntil(Test test) {
        for (int i = 0; i < 60 * 60 && !test(); ++i) run(1 / 60.0);
        return test();
    }
    bool onRoad() const { return std::abs(boss->getPosition().x - 200) < 1; }
};

TEST_F(BossTest, TheBearEatsAHiveAndHeals) {
    meet("M00113");
    boss->beAttackByHurt(nullptr, AttackKind::Obstacle, boss->mMaxHp / 2, "");
    const double pace = boss->stats().mCurrentSpeed;
    ASSERT_TRUE(runUntil([this] { return !onRoad(); }));
    EXPECT_GT(boss->stats().mCurrentSpeed, pace);
    EXPECT_FALSE(feast->alive()) << "nobody else can have it";
    ASSERT_TRUE(runUntil([this] { return !feast->canBeAttacked; }));
    EXPECT_NEAR(boss->getHp() / boss->mMaxHp, 0.65, 1e-6);
    ASSERT_TRUE(runUntil([this] { return boss->mBoss->canUseSkill(""); }));
    EXPECT_TRUE(onRoad());
    EXPECT_EQ(boss->stats().mCurrentSpeed, pace);
    EXPECT_TRUE(runUntil([this] { return boss->life() == Life::Gone; })) << "it goes on to the goal";
}

TEST_F(BossTest, TheCentipedeComesBackStronger) {
    meet("M00314");
    boss->mSkills = {{&tables().MonsterSkillCsv.at("MS0601"), 1e9}};
    EXPECT_FALSE(boss->mBoss->canUseSkill("MS0602"));
    ASSERT_TRUE(runUntil([this] { return boss->mMoveAnim == "Move_2"; }));
    EXPECT_EQ(boss->mSkills[0].mSkillCsv->CasterAnimation, "Eat_2");
    feast->canBeAttacked = true;
    ASSERT_TRUE(runUntil([this] { return boss->mBoss->canUseSkill("MS0602"); }));
    const auto pace = [this] {
        run(0.1);
        return boss->mDisplay->getArmature().speed();
    };
    const float before = pace();
    boss->propertyChange({.kind = StatusKind::SlowByPercent, .value = -0.5, .duration = 1},
                         AttackKind::Active);
    EXPECT_FLOAT_EQ(pace(), before / 2) << "its new legs go as fast as it does";
    EXPECT_TRUE(runUntil([this] { return boss->life() == Life::Gone; }));
    EXPECT_TRUE(feast->canBeAttacked) << "once is enough";
}

TEST_F(BossTest, ThePharaohRaisesAMummyAmongTheTowers) {
    meet("M00217");
    for (int cell : {91, 92, 102}) build(1, cell);
    ASSERT_TRUE(runUntil([this] { return !boss->mBoss->canUseSkill(""); })) << "it drains";
    run(4.9);
    EXPECT_TRUE(feast->alive());
    EXPECT_EQ(battle->monsters->mNormalNumber, 0);
    run(1);
    ASSERT_EQ(battle->monsters->mNormalNumber + battle->monsters->mBossNumber, 2);
    for (Monster& monster : *battle->monsters)
        if (&monster != boss) {
            EXPECT_EQ(monster.csv.ID, "M00220");
            EXPECT_EQ(battle->map->getGrid(monster.getPosition())->getID(), 93);
        }
    EXPECT_FALSE(feast->alive()) << "the sphinx is lost";
    EXPECT_TRUE(runUntil([this] { return boss->life() == Life::Gone; }));
}

TEST_F(BossTest, APushLeadsBackToTheRoad) {
    for (const double push : {40., 320.}) {
        meet("M00113");
        ASSERT_TRUE(runUntil([this] { return feast->getHp() < feast->getMaxHp(); }));
        const double left = feast->getHp();
        MapPoint place = boss->getPosition();
        boss->pushBack(push);
        EXPECT_LE(distance(boss->getPosition(), place), push + 0.1);
        EXPECT_EQ(onRoad(), push > 100);
        EXPECT_TRUE(feast->alive()) << "it has let go of the hive";
        double longest = 0;
        place = boss->getPosition();
        EXPECT_TRUE(runUntil([&] {
            longest = std::max(longest, double(distance(boss->getPosition(), place)));
            place = boss->getPosition();
            return boss->mBoss->canUseSkill("");
        }));
        EXPECT_LT(longest, 5) << "it walks, and does not jump";
        EXPECT_EQ(feast->getHp(), left);
    }
    meet("M00217");
    const auto drains = [this] { return !all<Armature>(*battle->top).empty(); };
    ASSERT_TRUE(runUntil(drains));
    boss->pushBack(40);
    EXPECT_FALSE(drains());
}

TEST_F(BossTest, WhateverHappensTheyComeToTheGoal) {
    const struct {
        const char* what;
        std::function<void()> happens;
    } cases[]{
        {"frozen",
         [this] { boss->propertyChange({.kind = StatusKind::Freeze, .duration = 0.4}, AttackKind::Active); }},
        {"silent",
         [this] {
             boss->propertyChange({.kind = StatusKind::NoSkill, .duration = 0.4}, AttackKind::Active);
         }},
        {"tossed", [this] { boss->bounce(60, AttackKind::Trigger); }},
        {"lifted", [this] { boss->moveup(0.2, 60); }},
        {"pushed", [this] { boss->pushBack(100); }},
        {"held by ice", [this] { boss->stopMoving(), run(0.3), boss->continueMoving(); }},
        {"the obstacle falls", [this] { feast->die(); }},
        {"killed", [this] { kill(*boss); }},
    };
    for (const char* id : {"M00113", "M00314", "M00217"})
        for (const auto& [what, happens] : cases)
            for (double moment = 0.2; moment < 8; moment += 0.9) {
                meet(id);
                boss->moveForward(280);
                run(moment);
                happens();
                EXPECT_TRUE(runUntil([this] { return boss->life() == Life::Gone; }))
                    << id << ' ' << what << " after " << moment << " s stands at " << boss->getPosition().x
                    << ' ' << boss->getPosition().y;
                seconds(1);
                EXPECT_EQ(battle->monsters->mSpawnNumber, 0);
            }
}
