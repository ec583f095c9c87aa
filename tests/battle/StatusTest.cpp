#include "tables/Tables.h"
#include "tests/battle/MonsterField.h"

using enum StatusKind;

class StatusTest : public MonsterField {
protected:
    void SetUp() override {
        MonsterField::SetUp();
        lay(1, {{11, 18, 98, 91}});
    }
    void give(Monster& monster, const Status& status) { monster.propertyChange(status, AttackKind::Active); }
};

TEST_F(StatusTest, EachChangesAMonsterForItsTime) {
    struct Case {
        StatusKind kind;
        double value;
        double (*what)(const Monster& monster); ///< that it changes
        double before, during;
        double after; ///< the end of a slow also ends the effect of others
    };
    const auto speed = [](const Monster& monster) {
        return monster.stats().mCurrentSpeed / monsterSpeed(monster.csv.MoveSpeedLevel);
    };
    const auto walks = [](const Monster& monster) -> double { return monster.canMove(); };
    const auto casts = [](const Monster& monster) -> double { return monster.canUseSkill(); };
    const auto fears = [](const Monster& monster) -> double { return monster.isAfraid(); };
    const auto defence = [](const Monster& monster) { return monster.stats().mPDefenceLv; };
    const auto life = [](const Monster& monster) { return monster.getHp() / monster.mMaxHp; };
    const std::string id = "M00002"; // has defences of all kinds
    const int level = tables().MonsterCsv.at(id).MoveSpeedLevel;
    const double faster = monsterSpeed(level + 2) / monsterSpeed(level);
    for (const auto& [kind, value, what, before, during, after] : {
             Case{Hp, 0.2, life, 0.5, 0.7, 0.7},
             Case{Hp, 2, life, 0.5, 1, 1},
             Case{Burn, -1000, life, 0.5, 0.5 - 1000 / send(id).mMaxHp, 0.5 - 1000 / send(id).mMaxHp},
             Case{Shield, 0.5, defence, 20, 30, 20},
             Case{Shield, 0.5, walks, 1, 0, 1},
             Case{ShieldMove, 0.5, walks, 1, 1, 1},
             Case{PDefence, -0.5, defence, 20, 10, 20},
             Case{PDefence, -0.5, casts, 1, 0, 1},
             Case{MDefence, -0.5, [](const Monster& monster) { return monster.stats().mMDefenceLv; }, 12, 6,
                  12},
             Case{Dodge, 0.2, [](const Monster& monster) { return monster.stats().mDodgeLv; }, 50, 60, 50},
             Case{HitAddPower, 3, [](const Monster& monster) { return monster.stats().mAddPower; }, 0, 3, 0},
             Case{Rope, 0.3, [](const Monster& monster) { return monster.stats().mRopedPercent; }, 1, 1.3, 1},
             Case{Rope, 0.3, walks, 1, 0, 1},
             Case{Speed, 2, speed, 1, faster, 1},
             Case{SlowByPercent, -0.5, speed, 1, 0.5, 1},
             Case{SlowByPercentNoColor, 0.5, speed, 1, 1.5, 1},
             Case{MSubSpeed, -0.25, speed, 1, 0.75, 1},
             Case{Squash, -0.25, speed, 1, 0.75, 1},
             Case{Flight, 0.5, speed, 1, 1.5, 1},
             Case{Flight, 0, [](const Monster& monster) -> double { return monster.flies(); }, 0, 1, 0},
             Case{Sandworm, 0, [](const Monster& monster) -> double { return monster.getIsBurrowed(); }, 0, 1,
                  0},
             Case{Burrow, 0, [](const Monster& monster) -> double { return monster.getIsBurrowed(); }, 0, 1,
                  0},
             Case{Hide, 1, [](const Monster& monster) -> double { return monster.stats().mIsHidden; }, 0, 1,
                  0},
             Case{Freeze, -1, walks, 1, 0, 1},
             Case{Dizzy, -1, walks, 1, 0, 1},
             Case{Move, -1, walks, 1, 0, 1},
             Case{NoSkill, -1, walks, 1, 1, 1},
             Case{NoSkill, -1, casts, 1, 0, 1},
             Case{Fear, 40, fears, 0, 1, 0},
             Case{FearBack, 0, fears, 0, 1, 0},
             Case{NoSkillInfect, 160, [](const Monster& monster) { return monster.stats().mNoSkill.range; },
                  0, 160, 0},
             Case{Morph, -1, walks, 1, 0, 1},
             Case{MorphCrit, -1, [](const Monster& monster) -> double { return monster.stats().mForceCrit; },
                  0, 1, 0},
             Case{SavingPot, 5, [](const Monster& monster) -> double { return monster.stats().mSavingPot; },
                  0, 1, 0},
         }) {
        SCOPED_TRACE(wordOf(kind));
        Monster& monster = send(id);
        monster.changeHp(-monster.mMaxHp / 2);
        const auto is = [&](double expected) { EXPECT_NEAR(what(monster), expected, 1e-6); };
        const Status status{.kind = kind, .value = value, .duration = 1, .tag = "a"};
        is(before);
        give(monster, status);
        is(during);
        go(monster, 0.9);
        EXPECT_TRUE(monster.buffExist(kind));
        if (kind == Hp || kind == Burn) continue;
        give(monster, status); // the same again lasts anew, and is no more than before
        go(monster, 0.9);
        is(during);
        go(monster, 0.2);
        is(after);
        EXPECT_FALSE(monster.buffExist(kind));
        give(monster, status);
        monster.clearBuff(kind);
        is(after);
    }
}

TEST_F(StatusTest, WhatHoldsTwiceEndsWithTheLast) {
    for (const StatusKind kind : {PDefence, Hide, Flight, Freeze, Rope, SavingPot}) {
        SCOPED_TRACE(wordOf(kind));
        Monster& monster = send();
        const auto stats = [&] {
            const MonsterStats& now = monster.stats();
            return std::tuple(now.mPDefenceLv, now.mIsHidden, now.mIsFlight, now.mRopedPercent,
                              now.mSavingPot, monster.canMove());
        };
        const auto before = stats();
        give(monster, {.kind = kind, .value = 0.5, .duration = 2, .tag = "long"});
        const auto once = stats();
        EXPECT_NE(once, before);
        give(monster, {.kind = kind, .value = 0.5, .duration = 1, .tag = "short"});
        go(monster, 1.5);
        EXPECT_EQ(stats(), once);
        go(monster, 1);
        EXPECT_EQ(stats(), before);
    }
}

TEST_F(StatusTest, NothingIsSeenOfItAfterwards) {
    Monster& monster = send();
    const MonsterLayers& layers = battle->monsters->layers;
    const Node& ice = dynamic_cast<Layout&>(*layers.shadows->children().back()).get<Node>("Frost");
    give(monster, {.kind = Freeze, .duration = 2});
    give(monster, {.kind = SlowByPercent, .duration = 1});
    go(monster, 1.5);
    EXPECT_TRUE(ice.visible()) << "it is still frozen";
    go(monster, 1);
    EXPECT_FALSE(ice.visible());

    const MonsterSkillRow& haste = tables().MonsterSkillCsv.at("MA2001");
    const auto effects = [&] {
        return layers.frontEffects->children().size() + layers.backEffects->children().size();
    };
    draw(tables().MonsterEffectCsv.at(haste.TargetEffect).file(), {{"a", -1}});
    for (const char* tag : {"first", "second"}) {
        monster.propertyChangeWithBuff(tag, haste);
        go(monster, haste.Duration / 2);
    }
    go(monster, 0.1);
    EXPECT_EQ(effects(), 1u);
    go(monster, haste.Duration / 2);
    EXPECT_EQ(effects(), 0u);
}

TEST_F(StatusTest, BurnsAndWoundsHurtAgainAndAgainAndMayKill) {
    Monster& burning = send();
    give(burning, {.kind = Burn, .value = -10, .duration = 3, .interval = 1});
    EXPECT_DOUBLE_EQ(burning.getHp(), burning.mMaxHp - 10);
    go(burning, 5);
    EXPECT_DOUBLE_EQ(burning.getHp(), burning.mMaxHp - 30);

    Monster& wounded = send();
    give(wounded, {.kind = MSubHp, .value = 0.5, .duration = 0.9});
    for (const auto& [steps, part] : {std::pair{1, 0.5}, {29, 0.5}, {1, 0.25}, {60, 0.25}}) {
        for (int i = 0; i < steps; ++i) wounded.update(1 / 60.0);
        EXPECT_DOUBLE_EQ(wounded.getHp() / wounded.mMaxHp, part) << steps;
    }

    for (const StatusKind kind : {Hp, Burn, MSubHp}) // at once, and later
        for (const double first : {1.5, 0.7}) {
            const Ref<Monster> monster = &send();
            const double value = kind == Burn ? -first * monster->mMaxHp : kind == Hp ? -first : first;
            give(*monster, {.kind = Freeze, .duration = 9});
            give(*monster, {.kind = kind, .value = value, .duration = 9, .interval = 1});
            give(*monster, {.kind = Dizzy, .duration = 9});
            EXPECT_EQ(monster->alive(), kind == MSubHp || first < 1);
            go(*monster, 2);
            EXPECT_EQ(monster->alive(), kind == MSubHp && first < 1) << wordOf(kind) << first;
        }
}

TEST_F(StatusTest, AStunnedOneDropsItsShield) {
    Monster& monster = send();
    give(monster, {.kind = Shield, .value = 0.5, .duration = 9});
    give(monster, {.kind = ShieldMove, .value = 0.5, .duration = 9});
    give(monster, {.kind = Dizzy, .duration = 1});
    EXPECT_FALSE(monster.buffExist(Shield) || monster.buffExist(ShieldMove));
    seconds(0.05); // it sways
    go(monster, 61 / 60.0);
    EXPECT_TRUE(monster.canMove());
    EXPECT_EQ(monster.mDisplay->getArmature().position().x, monster.getPosition().x);

    give(monster, {.kind = Sandworm, .duration = 9});
    give(monster, {.kind = Dizzy, .duration = 1});
    EXPECT_TRUE(monster.canMove()) << "no stun reaches under the ground";
}

TEST_F(StatusTest, TheEnchantedDieInTheirOwnBodies) {
    const Ref<Monster> thrown = &send(), swallowed = &send();
    for (const Ref<Monster>& monster : {thrown, swallowed}) {
        give(*monster, {.kind = Morph, .duration = 9});
        EXPECT_FALSE(monster->mDisplay->getArmature().visible());
    }
    thrown->throwOff({});
    swallowed->enter(Life::Doomed);
    EXPECT_TRUE(thrown->mDisplay->getArmature().visible()) << "or nobody would see it fly";
    EXPECT_TRUE(swallowed->mDisplay->getArmature().visible());
}

TEST_F(StatusTest, AWormComesUpAndCanBeHit) {
    Monster& worm = send("M00210");
    worm.mSkills.clear();
    go(worm, 5);
    EXPECT_EQ(worm.getPosition().x, 40);
    give(worm, {.kind = Sandworm, .value = 2, .duration = 1});
    go(worm, 0.9);
    EXPECT_GT(worm.getPosition().x, 50);
    EXPECT_FALSE(worm.beAttacked({tower.get(), AttackKind::Active}));
    go(worm, 0.2);
    EXPECT_TRUE(worm.beAttacked({tower.get(), AttackKind::Active}));
}

TEST_F(StatusTest, AnAuraDoesNotKeepWormsUnderTheGround) {
    for (const StatusKind kind : {PDefence, NoSkill}) {
        SCOPED_TRACE(wordOf(kind));
        Monster& worm = send("M00210");
        for (int i = 0; i < 20 && worm.getPosition().x < 100; ++i) {
            if (worm.getIsBurrowed()) give(worm, {.kind = kind, .value = -0.2, .duration = 2});
            go(worm, 1);
            seconds(1); // its body dives
        }
        EXPECT_GE(worm.getPosition().x, 100);
    }
}

/// Whatever happens to it, and in whatever order, a monster walks on in the end.
TEST_F(StatusTest, NobodyStandsForEver) {
    const MonsterRow& row = tables().MonsterCsv.at("M00001");
    draw(row.ModelFile, {{"MoveL", -1},
                         {"StartL", 0.3},
                         {"LoopL", -1},
                         {"EndL", 0.4},
                         {"GetL", 0.5},
                         {"KeepMoveL", -1},
                         {"PutL", 0.4}});
    Battle& field = lay(1, {{11, 18, 98, 91}});
    field.changeStatus(BattleStatus::Start);
    Random random(7);
    const auto one = [&](const auto& list) {
        return list[size_t(random.range(0, int64_t(list.size()) - 1))];
    };
    const std::vector<std::string> start{"", "Start", "Missing"}, loop{"", "Loop"}, end{"", "End", "Missing"};
    for (int round = 0; round < 150; ++round) {
        const Ref<Monster> monster = &send();
        std::string story;
        for (int i = 0; i < 12 && monster->alive(); ++i) {
            const int64_t what = random.range(0, 9);
            if (what == 0) {
                story += "toss ";
                monster->bounce(60, AttackKind::Basic);
            } else if (what == 1 && monster->canUseSkill() && !monster->mSkill) {
                story += "cast ";
                useMonsterSkill(*monster, tables().MonsterSkillCsv.at("MA2004")); // a shield for 5 s
            } else if (what == 2 && round % 5 == 0) {
                story += "kill ";
                kill(*monster);
            } else {
                const auto kind = StatusKind(random.range(int(Hp), int(SavingPot)));
                story += text(wordOf(kind), ' ');
                const double value = kind == Fear ? 40 : kind == Burn ? -9 : kind == Speed ? 1 : -0.1;
                monster->propertyChange({.kind = kind,
                                         .value = value,
                                         .duration = random.real(),
                                         .tag = text(random.range(0, 1)),
                                         .interval = random.range(0, 1) * 0.3,
                                         .startAnimation = one(start),
                                         .animation = one(loop),
                                         .endAnimation = one(end)},
                                        AttackKind::Active);
            }
            for (int64_t step = random.range(0, 30); step > 0 && monster->alive(); --step) {
                monster->update(1 / 60.0);
                steps(1);
            }
        }
        for (int step = 0; step < 400 && monster->alive(); ++step) {
            monster->update(1 / 60.0);
            steps(1);
        }
        if (!monster->alive()) continue;
        EXPECT_TRUE(monster->canMove() && monster->canUseSkill()) << story;
        EXPECT_EQ(monster->stats().mCurrentSpeed, monsterSpeed(row.MoveSpeedLevel)) << story;
        EXPECT_EQ(monster->mDisplay->getArmature().current(), "MoveL") << story;
        EXPECT_TRUE(monster->mDisplay->getArmature().visible()) << story;
        const MapPoint place = monster->getPosition();
        go(*monster, 0.2);
        EXPECT_GT(distance(monster->getPosition(), place), 1) << story;
        monster->remove();
    }
}
