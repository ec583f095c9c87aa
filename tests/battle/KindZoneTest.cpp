#include "src/battle/kinds/Zones.h"
#include "tests/battle/KindField.h"

class KindZoneTest : public KindField {
protected:
    size_t before = 0;
    void SetUp() override {
        KindField::SetUp();
        before = inFlight();
    }
};

TEST_F(KindZoneTest, MonstersArePushedAlongTheirPaths) {
    // Away from a tower, and by a wave that comes from below, the left, above or the right.
    struct Case {
        std::vector<int> path;
        MapPoint tower;
        float wave;
        bool forward;
    };
    const std::vector<int> right{41, 48}, left{48, 41}, up{14, 94}, down{94, 14};
    for (const Case& c : {Case{right, {200, 400}, 90, true}, Case{right, {400, 200}, -90, false},
                          Case{left, {200, 200}, 45, false}, Case{left, {400, 400}, -135, true},
                          Case{up, {200, 200}, 0, true}, Case{up, {200, 400}, 180, false},
                          Case{down, {400, 200}, 20, false}, Case{down, {200, 400}, 170, true}}) {
        lay(1, {c.path}).changeStatus(BattleStatus::Start);
        Monster& monster = send();
        go(monster, 5);
        monster.setAllPosition({280, 280});
        const double walked = monster.way.mPathDistance;
        monster.pushAwayFrom(c.tower, 10);
        EXPECT_DOUBLE_EQ(monster.way.mPathDistance - walked, c.forward ? 10 : -10)
            << c.path[0] << ' ' << c.wave;
        monster.pushAlong(c.wave, 10);
        EXPECT_DOUBLE_EQ(monster.way.mPathDistance - walked, c.forward ? 20 : -20)
            << c.path[0] << ' ' << c.wave;
    }
}

TEST_F(KindZoneTest, DamageKeepsItsTimeAndRestsWithTheBattle) {
    Tower& fighter = build(3, FAR);
    Monster &inside = stand(ROAD), &outside = stand({ROAD.x + 81, ROAD.y});
    const double hit = 0.1 * fighter.getDamage(AttackKind::Active, 1);
    const auto hits = [&] { return std::lround(lost(inside) / hit); };
    damageRoad(fighter, "ASRainofFire1", ROAD); // 6 s, every 0.3 s
    seconds(3);
    EXPECT_EQ(hits(), 10);
    battle->gamePause();
    seconds(5);
    EXPECT_EQ(hits(), 10);
    battle->gameResume();
    seconds(3.2);
    EXPECT_EQ(hits(), 20);
    EXPECT_EQ(lost(outside), 0);
    EXPECT_EQ(inFlight(), before);

    damageRoad(fighter, "ASRainofFire1", ROAD);
    battle->gameOver(true);
    seconds(1);
    EXPECT_EQ(hits(), 20);
}

TEST_F(KindZoneTest, GhostsHoldAndHurtUntilTheyGo) {
    for (const bool thrown : {false, true}) {
        Tower& fighter = build(3, FAR);
        Monster& monster = stand(ROAD);
        createSummonGhostHurt(fighter, "AGhostHold1", ROAD); // 3 s
        seconds(0.5);
        EXPECT_FALSE(monster.canMove());
        const double early = lost(monster);
        EXPECT_GT(early, 0);
        if (thrown)
            fighter.disappear();
        else
            seconds(2.6);
        EXPECT_TRUE(monster.canMove()) << "who is held for ever never lets the level end";
        EXPECT_EQ(lost(monster) > early, !thrown);
        EXPECT_EQ(inFlight(), before);
        kill(monster);
    }
}

TEST_F(KindZoneTest, GhostsOfACastThatWasBrokenOffEndNoOtherAttack) {
    Tower& fighter = build(3, 85, hero(12));
    fillPower(fighter);
    ASSERT_TRUE(fighter.useSkill(ROAD));
    seconds(1);
    fighter.propertyChange({.kind = StatusKind::Cake, .duration = 0.5, .tag = "witch"}, AttackKind::Basic);
    seconds(1);
    fighter.skillFlag = SkillFlag::Trigger;
    seconds(3);
    EXPECT_EQ(inFlight(), before);
    EXPECT_EQ(fighter.skillFlag, SkillFlag::Trigger);
}

TEST_F(KindZoneTest, ABallDrawsMonstersInButNotBeyondIt) {
    lay(1, {{94, 14}}).changeStatus(BattleStatus::Start);
    Tower& fighter = build(3, 28);
    const MapPoint last = battle->map->getGrid(14)->getPosition();
    Monster &coming = stand({last.x, last.y + 100}), &apart = stand({last.x + 60, last.y + 60});
    createGravityBall(fighter, "ANihility1", last);
    seconds(2.8);
    EXPECT_EQ(coming.getPosition().y, last.y) << "nobody is drawn through the goal";
    EXPECT_EQ(apart.getPosition().y, last.y + 60) << "off its row and column";
    EXPECT_FALSE(coming.canMove() || apart.canMove());
    EXPECT_GT(lost(apart), 0);
    seconds(0.4);
    go(apart, 5); // the buffs of the skill pass
    EXPECT_LT(apart.getPosition().y, last.y + 60);
}

TEST_F(KindZoneTest, ABallBehindTheGoalDrawsNobodyIn) {
    lay(1, {{94, 34}, {14, 34}}).changeStatus(BattleStatus::Start);
    const Ref<Monster> monster = &stand(battle->map->getGrid(34)->getPosition() + MapPoint{0, 30});
    createGravityBall(build(3, 28), "ANihility1", battle->map->getGrid(24)->getPosition());
    seconds(2.8);
    EXPECT_TRUE(monster->alive());
}

TEST_F(KindZoneTest, GhostsFrightenEachOnce) {
    Tower& fighter = build(3, FAR);
    Monster &monster = stand(ROAD), &boss = stand(ROAD, "M00113");
    createSummonGhost(fighter, "ACallGhost1", ROAD, StatusKind::FearBack);
    seconds(0.5);
    EXPECT_TRUE(monster.isAfraid() && boss.isAfraid());
    monster.clearBuff(StatusKind::FearBack);
    seconds(1);
    EXPECT_FALSE(monster.isAfraid());
    EXPECT_EQ(lost(monster), 0);
}

TEST_F(KindZoneTest, ObstaclesLeaveZonesOfFourKinds) {
    Grid& cell = *battle->map->getGrid(95);
    const auto lay = [&](const char* id) { createAfterSkill(*battle, tables().AfterSkill.at(id), cell); };
    Monster &monster = stand(ROAD), &boss = stand(ROAD, "M00113");
    lay("OSyrup");
    seconds(0.2);
    EXPECT_TRUE(monster.buffExist(StatusKind::SlowByPercent));
    EXPECT_FALSE(boss.buffExist(StatusKind::SlowByPercent));
    EXPECT_EQ(lost(monster), 0);

    monster.moveForward(100);
    monster.setAllPosition(ROAD);
    lay("ANihility1"); // draws back to where they came from
    seconds(0.2);
    EXPECT_EQ(monster.way.mPathDistance, 71);

    monster.setAllPosition(ROAD);
    lay("AKamiKaze1");
    seconds(0.2);
    EXPECT_TRUE(monster.isBouncing());

    seconds(3); // until that has gone
    Monster &held = stand({ROAD.x - 50, ROAD.y}), &past = stand({ROAD.x + 50, ROAD.y});
    lay("Pholdstep1");
    seconds(0.2);
    EXPECT_FALSE(held.canMove());
    EXPECT_TRUE(past.canMove());
    seconds(1.5);
    EXPECT_TRUE(held.canMove());
}
