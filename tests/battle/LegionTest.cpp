#include "tests/battle/LegionField.h"

using LegionTest = LegionField;

namespace {
struct Course {
    bool won;
    double seconds, life;
    bool operator==(const Course&) const = default;
};
}

TEST_F(LegionTest, EveryBattleEndsAndRepeatsItself) {
    Random chance;
    const auto someone = [&] { return int(chance.range(1, COMPUTERS)); };
    for (int i = 0; i < 12; ++i) {
        const int first = someone(), second = i ? someone() : first; // against himself, too
        std::vector<Course> courses;
        for (int again = 0; again < 2; ++again) {
            PVPControl& battle = build(computerBattle(first, second, uint64_t(i)));
            std::optional<bool> won;
            battle.onEnd = [&](bool win) { won = win; };
            battle.start();
            int passed = 0;
            for (; !won && passed < 300 * 60; ++passed) steps(1);
            ASSERT_TRUE(won && !running->halted()) << first << " against " << second << ", seed " << i;
            courses.push_back({*won, passed / 60., battle.player.getHp() + battle.enemy.getHp()});
        }
        EXPECT_EQ(courses[0], courses[1]) << first << " against " << second << ", seed " << i;
    }
}

TEST_F(LegionTest, NoServerSendsArmiesThatTheGameCannotBear) {
    const auto reply = [](int level, int soldiers) {
        const Json army{{"lord_no", "T0101"},
                        {"lord_lvl", level},
                        {"lord_equip", Json::array()},
                        {"corps_level", level},
                        {"corps_soldier_count_max", soldiers}};
        const Json side{{"dis_name", "Bob"},
                        {"icon", 1},
                        {"pvp_atk", 1},
                        {"rank", 1},
                        {"formation", std::vector(5, army)}};
        return PVPData(Json{{"self", side}, {"enemy", side}});
    };
    for (const int level : {-1, 0, 1'000'000}) build(reply(level, 1));
    EXPECT_THROW(reply(1, 1'000'000), std::runtime_error);
}

TEST_F(LegionTest, ArmiesStandInColumns) {
    build(onions(6));
    const auto from = [](const PVPPlayer& unit, const PVPPlayer& lord) {
        return unit.getPosition() - lord.getPosition();
    };
    const auto near = [](MapPoint place, MapPoint wanted) { return distance(place, wanted) < 0.01f; };
    EXPECT_TRUE(near(from(own(3, 1), own(3)), {-60, 160 / 3.f}));
    EXPECT_TRUE(near(from(own(3, 5), own(3)), {-60, -160 / 3.f}));
    EXPECT_TRUE(near(from(foe(3, 6), foe(3)), {120, 160 / 3.f}));
    EXPECT_FLOAT_EQ(own(3).getScaleFactor(), 2 * own(3, 1).getScaleFactor());
    EXPECT_GT(own(2).node->z(), own(3).node->z()) << "who stands lower is in front, even before the fight";
}

TEST_F(LegionTest, TheBattleOfTheLessonIsWon) {
    PVPData data = onions(1);
    build(data);
    const TowerStats plain = own(1, 1).stats();
    data.first = true;
    build(data);
    EXPECT_DOUBLE_EQ(own(1, 1).stats().hp, 2 * plain.hp);
    EXPECT_DOUBLE_EQ(foe(1, 1).stats().pDef, plain.pDef / 2);
}

TEST_F(LegionTest, BondsRaiseAWholeArmy) {
    PVPData data = onions(1);
    build(data);
    const double plain = own(1, 1).stats().hp;
    const FateRow& bond =
        *std::ranges::find(tables().fateCsv, "hp", [](const FateRow& row) { return row.Prop[0]; });
    data.self.formation[0].fate = {&bond};
    build(data);
    EXPECT_DOUBLE_EQ(own(1, 1).getHp(), plain * (1 + bond.Number[0] / 100));
    EXPECT_DOUBLE_EQ(own(2, 1).getHp(), plain);
}

TEST_F(LegionTest, FoesAreSoughtInOrder) {
    build(onions(1)).start();
    EXPECT_EQ(own(3, 1).getTarget(), &foe(3, 1));
    for (const int army : {3, 2})
        for (const int id : {1, 0}) kill(foe(army, id));
    seconds(0.2);
    EXPECT_EQ(own(3).getTarget(), &foe(4)) << "a lord prefers lords";
    EXPECT_EQ(dynamic_cast<PVPPlayer*>(own(3, 1).getTarget())->army, 4);
    EXPECT_EQ(own(3, 1).getOtherPlayerData().size(), 2u);
    EXPECT_EQ(own(3).getOtherPlayerData().size(), 6u);
}

TEST_F(LegionTest, WhoWasStoppedWalksOn) {
    using enum StatusKind;
    for (const StatusKind stop : {Dizzy, Fear, FearBack, Freeze, Move, Morph, MorphBoom}) {
        build(onions(0)).start();
        leaveOnly({&own(1), &foe(5)});
        seconds(0.5); // they are on their way
        for (PVPPlayer* one : {&own(1), &foe(5)}) give(*one, {.kind = stop, .value = -1, .duration = 1});
        EXPECT_FALSE(own(1).canMove());
        const MapPoint place = own(1).getPosition();
        seconds(0.9);
        EXPECT_TRUE(stop == Fear || stop == FearBack || own(1).getPosition() == place) << int(stop);
        seconds(15);
        EXPECT_TRUE(!field->battle->isStart() || own(1).getHp() < own(1).stats().hp) << int(stop);
    }
}

TEST_F(LegionTest, NothingHoldsForMoreThanFiveSeconds) {
    build(onions(0)).start();
    give(own(1), {.kind = StatusKind::Dizzy, .value = -1, .duration = 6});
    own(2).stopMoving();
    seconds(4.8);
    EXPECT_FALSE(own(1).canMove() || own(2).canMove());
    seconds(0.4);
    EXPECT_TRUE(own(1).canMove() && own(2).canMove());
}

TEST_F(LegionTest, FiresBurnOnceASecond) {
    build(onions(0)).start();
    leaveOnly({&own(1), &foe(5)});
    give(foe(5), {.kind = StatusKind::Burn, .value = -3, .duration = 3.05});
    give(foe(5), {.kind = StatusKind::Move, .value = -1, .duration = 3});
    seconds(2.5);
    EXPECT_DOUBLE_EQ(foe(5).stats().hp - foe(5).getHp(), 6);
}

TEST_F(LegionTest, WhoBurnsToDeathBlastsOnce) {
    build(onions(0)).start();
    PVPPlayer &victim = own(1), &near = foe(1);
    near.setPosition(victim.getPosition());
    for (const char* tag : {"a", "b"})
        give(victim, {.kind = StatusKind::Burn, .value = -1e9, .duration = 1, .tag = tag});
    give(victim, {.kind = StatusKind::MorphBoom, .value = 5, .duration = 1, .tag = "c", .interval = 100});
    give(near, {.kind = StatusKind::Move, .value = -1, .duration = 3});
    leaveOnly({&victim, &near, &own(2)});
    const double before = near.getHp();
    while (victim.alive()) steps(1);
    EXPECT_DOUBLE_EQ(before - near.getHp(), 5);
}

TEST_F(LegionTest, EnergyGoesToTheLord) {
    build(onions(2));
    own(1, 1).increasePower(10);
    EXPECT_EQ(own(1).getNowPower(), 20);
    const auto strike = [&](PVPPlayer& target, AttackKind by) {
        return target.beAttacked({.attacker = &own(1, 1), .kind = by, .factor = 1e6});
    };
    EXPECT_TRUE(strike(foe(1, 1), AttackKind::Active).killed());
    EXPECT_EQ(own(1).getNowPower(), 20);
    EXPECT_TRUE(strike(foe(1, 2), AttackKind::Basic).killed());
    EXPECT_EQ(own(1).getNowPower(), 20 + 2 * tables().globalCsv.at(1).PowerKill);
    own(1, 1).increasePower(1000);
    EXPECT_EQ(own(1).getNowPower(), PVPPlayer::MAX_POWER);
    kill(own(1));
    own(1, 1).increasePower(3);
    EXPECT_EQ(own(1, 1).getNowPower(), 6);
}

TEST_F(LegionTest, NeitherSideIsAlwaysFirst) {
    std::set<bool> winners;
    PVPData data = onions(0);
    for (data.seed = 1; data.seed <= 20; ++data.seed) {
        PVPControl& battle = build(data);
        leaveOnly({&own(1), &foe(1)});
        own(1).setPosition(foe(1).getPosition() - MapPoint{60, 0});
        for (PVPPlayer* one : {&own(1), &foe(1)}) // the first blow will be the last
            one->beAttackByHurt(nullptr, AttackKind::Active, one->getHp() - 1, "");
        battle.start();
        while (battle.isStart()) steps(1);
        winners.insert(battle.player.getHp() > 0);
    }
    EXPECT_EQ(winners.size(), 2u);
}

TEST_F(LegionTest, WhatHelpsAHeroHelpsNoFoe) {
    PVPData data = onions(0);
    data.self.formation[0].lord_equip[1].no = "1B2S3T2"; // his smite stuns, and brings him power
    build(data).start();
    own(1).skill(AttackKind::Trigger).buffSkill(own(1), foe(1));
    EXPECT_TRUE(foe(1).buffExist(StatusKind::Dizzy));
    EXPECT_EQ(foe(1).getNowPower(), 0);
    own(1).skill(AttackKind::Trigger).buffSkill(own(1), own(1));
    EXPECT_FALSE(own(1).buffExist(StatusKind::Dizzy));
    EXPECT_GT(own(1).getNowPower(), 0);
}

TEST_F(LegionTest, TheNinjaDancesOnWithTheNextFoe) {
    PVPData data = onions(0);
    data.self.formation[0].lord_no = "T1401";
    data.self.formation[0].lord_equip = {{"14B1S1T1", 0}, {"14B2S1T1", 0}, {"14B3S1T1", 0}};
    build(data).start();
    PVPPlayer &ninja = own(1), &next = foe(2);
    leaveOnly({&ninja, &foe(1), &next});
    next.setPosition(foe(1).getPosition() + MapPoint{60, 0});
    ninja.setPosition(foe(1).getPosition() - MapPoint{60, 0});
    foe(1).beAttackByHurt(nullptr, AttackKind::Active, foe(1).getHp() - 1, "");
    ninja.increasePower(1000);
    for (int i = 0; i < 120 && !ninja.isCasting(); ++i) steps(1);
    while (ninja.isCasting()) steps(1);
    EXPECT_LT(next.getHp(), next.stats().hp);
}

TEST_F(LegionTest, WhoRunsInFearStaysOnTheField) {
    build(onions(0)).start();
    leaveOnly({&own(1), &foe(5)});
    own(1).setPosition({400, own(1).getPosition().y});
    own(1).rotationFlag = 9; // he looks to the right, and runs to the left
    give(own(1), {.kind = StatusKind::FearBack, .value = -1, .duration = 4.5});
    seconds(0.5);
    own(1).pushBack(1000);
    for (int i = 0; i < 240; ++i) {
        steps(1);
        ASSERT_GT(own(1).getPosition().x, 0);
    }
}

TEST_F(LegionTest, TheCountdownIsHeard) {
    build(onions(0));
    const auto beats = countSounds("music/Countdown_S_Beat.mp3"),
               goes = countSounds("music/Countdown_S_Go.mp3");
    field->countDown();
    for (int i = 0; i < 600 && !field->battle->isStart(); ++i) steps(1);
    EXPECT_TRUE(field->battle->isStart());
    EXPECT_GT(beats(), 0);
    EXPECT_GT(goes(), 0);
}

TEST_F(LegionTest, ABrokenCastTakesNothingFromTheNext) {
    build(onions(0)).start();
    PVPPlayer& lord = own(1);
    leaveOnly({&lord, &foe(1)});
    const auto cast = [&] {
        lord.increasePower(1000);
        for (int i = 0; i < 1200 && !lord.isCasting(); ++i) steps(1);
        return lord.isCasting();
    };
    give(foe(1), {.kind = StatusKind::Immunity, .duration = 100});
    ASSERT_TRUE(cast());
    lord.stopMoving();
    EXPECT_FALSE(lord.isCasting());
    lord.continueMoving();
    ASSERT_TRUE(cast());
    EXPECT_EQ(lord.skill(AttackKind::Active).mNowLoops, 1);
}

TEST_F(LegionTest, NobodyIsPushedOutOfSight) {
    build(onions(0));
    own(1).pushBack(1e6);
    foe(1).pushBack(1e6);
    EXPECT_FLOAT_EQ(own(1).getPosition().x, 80);
    EXPECT_FLOAT_EQ(foe(1).getPosition().x, 560);
    foe(3).setPosition({575, 300});
    foe(3).pushAwayFrom({400, 300}, 40);
    EXPECT_FLOAT_EQ(foe(3).getPosition().x, 615) << "also from the hindmost column";
    const MapPoint place = own(2).getPosition();
    own(2).moveup(0.5, 80);
    seconds(0.3);
    EXPECT_TRUE(own(2).isBouncing() && !own(2).canMove());
    EXPECT_EQ(own(2).getPosition(), place);
    seconds(1);
    EXPECT_TRUE(own(2).canMove());
}

TEST_F(LegionTest, TheLastBlowDecides) {
    PVPControl& battle = build(onions(0));
    std::vector<bool> told;
    battle.onEnd = [&](bool win) { told.push_back(win); };
    battle.start();
    leaveOnly({&own(1)});
    seconds(2);
    kill(own(1)); // by what still lies on the ground
    seconds(2);
    EXPECT_TRUE(told.empty());
    seconds(2);
    EXPECT_EQ(told, std::vector{false});
    EXPECT_EQ(battle.player.getHp(), 0);
}

TEST_F(LegionTest, AnArrowOfTheFallenTurnsTheBattle) {
    PVPData data = onions(0);
    data.enemy.formation[0].lord_no = "T1301";
    data.enemy.formation[0].lord_equip = {{"13B1S1T1", 0}, {"13B2S1T1", 0}, {"13B3S1T1", 0}};
    PVPControl& battle = build(data);
    std::vector<bool> told;
    battle.onEnd = [&](bool win) { told.push_back(win); };
    battle.start();
    leaveOnly({&own(1), &foe(1)});
    foe(1).stopMoving(); // he shoots nothing else
    seconds(0.7);
    own(1).beAttackByHurt(nullptr, AttackKind::Active, own(1).getHp() - 1, "");
    foe(1).kind->skillAttack(1);
    kill(foe(1));
    EXPECT_FALSE(battle.isStart());
    seconds(6);
    EXPECT_EQ(told, std::vector{false});
}

TEST_F(LegionTest, AVortexOfTheFallenLetsGoInTheEnd) {
    PVPData data = onions(0);
    data.enemy.formation[0].lord_no = "T0901";
    data.enemy.formation[0].lord_equip = {{"9B1S1T1", 0}, {"9B2S1T1", 0}, {"9B3S1T1", 0}};
    PVPControl& battle = build(data);
    battle.start();
    leaveOnly({&own(1), &foe(1)});
    own(1).setPosition({300, 500});
    seconds(0.2);
    foe(1).kind->skillAttack(1);
    seconds(0.3);
    kill(foe(1));
    EXPECT_FALSE(battle.isStart() || own(1).canMove());
    seconds(3);
    EXPECT_TRUE(own(1).canMove());
    EXPECT_LT(own(1).getPosition().x, 300);
    EXPECT_TRUE(battle.bullets.layer->children().empty());
}

TEST_F(LegionTest, TheScreenFollowsTheFight) {
    build(onions(0));
    const Layout& panel = *field->ui->layer;
    press("×1");
    EXPECT_EQ(engine().director.timeScale(), 2);
    kill(foe(2));
    steps(8);
    EXPECT_TRUE(panel.get<Node>("MaskRt2").visible());
    EXPECT_FALSE(panel.get<Node>("Mask2").visible() || panel.get<Node>("MaskRt1").visible());
    engine().director.replace(makeLayer());
    steps(1);
    EXPECT_EQ(engine().director.timeScale(), 1);
}
