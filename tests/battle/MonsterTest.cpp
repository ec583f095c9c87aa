#include "src/account/PlayerAccount.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/towers/TowerBuffSkill.h"
#include "tests/battle/MonsterField.h"

class MonsterTest : public MonsterField {};

namespace {
/// Right along the lowest row, then up.
const std::vector<int> CORNER = {11, 13, 33};
const MapPoint START{40, 40};
}

// --- Way ---

TEST_F(MonsterTest, WalksAlongItsPathAndBack) {
    GameMap& map = *lay(1, {CORNER, {51, 52, 62, 61, 51}}).map;
    struct Case {
        int path;
        std::vector<double> moves; ///< below 0 is back
        MapPoint place;
        int next;
        Direction direction;
        double walked;
    };
    for (const auto& [path, moves, place, next, direction, walked] : {
             Case{1, {}, START, 1, Direction::Right, 0}, Case{1, {10}, {50, 40}, 2, Direction::Right, 10},
             Case{1, {80}, {120, 40}, 2, Direction::Right, 80}, // there, but it has not turned yet
             Case{1, {160, 1}, {200, 41}, 4, Direction::Up, 161},
             Case{1, {170, -30}, {180, 40}, 3, Direction::Right, 140},
             Case{1, {170, -10, 20}, {200, 60}, 4, Direction::Up, 180},
             Case{1, {170, -500}, START, 1, Direction::Right, 0},
             Case{1, {20, -500, 10}, {50, 40}, 2, Direction::Right, 10},
             Case{1, {1000}, {200, 200}, 6, Direction::Up, 320},
             Case{2, {330}, {50, 360}, 6, Direction::Right, 330}, // once around
         }) {
        PathWalk way(map, path, 1);
        for (double move : moves) {
            if (move > 0)
                way.moveForward(move, [] {});
            else
                way.moveBack(-move, [] {});
        }
        const std::string walk = text(path, ": ", testing::PrintToString(moves));
        EXPECT_LT(distance(way.mPos, place), 0.01f) << walk << way.mPos.x << ' ' << way.mPos.y;
        EXPECT_EQ(way.mCurPoint, next) << walk;
        EXPECT_EQ(way.mMoveDirection, direction) << walk;
        EXPECT_NEAR(way.mPathDistance, walked, 0.01) << walk;
    }
}

TEST_F(MonsterTest, WalksBackFromACornerWhereItWasPut) {
    PathWalk way(*lay(1, {CORNER}).map, 1, 3);
    way.moveBack(30, [] {});
    EXPECT_EQ(way.mPos, (MapPoint{170, 40}));
}

TEST_F(MonsterTest, LeaksWhoIsPutOnTheLastPointOfItsPath) {
    PathWalk way(*lay(1, {CORNER}).map, 1, 5);
    EXPECT_FALSE(way.moveForward(1, [] {}));
}

TEST_F(MonsterTest, StandsUntilEachStopHasEnded) {
    lay(1, {CORNER});
    Monster& monster = send();
    monster.stopMoving();
    monster.stopMoving();
    monster.continueMoving();
    go(monster, 1);
    EXPECT_EQ(monster.getPosition(), START);
    monster.continueMoving();
    monster.continueMoving(); // one too many stores nothing
    monster.stopMoving();
    go(monster, 1);
    EXPECT_EQ(monster.getPosition(), START);
    monster.continueMoving();
    go(monster, 1);
    EXPECT_NEAR(monster.getPosition().x, START.x + monsterSpeed(monster.csv.MoveSpeedLevel), 0.1);
}

TEST_F(MonsterTest, LandsAfterATossAndWalksOn) {
    lay(1, {CORNER});
    Monster& monster = send();
    Monster& boss = send("M00113");
    monster.bounce(100, AttackKind::Basic);
    boss.bounce(100, AttackKind::Basic);
    EXPECT_TRUE(monster.isBouncing());
    EXPECT_FALSE(monster.canMove());
    EXPECT_FALSE(boss.isBouncing()) << "bosses stay on the ground";
    boss.moveup(0.1, 50);
    EXPECT_TRUE(boss.isBouncing());
    seconds(0.5);
    EXPECT_FALSE(monster.isBouncing() || boss.isBouncing());
    EXPECT_TRUE(monster.canMove() && boss.canMove());
}

// --- Hits ---

TEST_F(MonsterTest, TakesHitsByKindAndChance) {
    lay(1, {CORNER});
    struct Case {
        const char* what;
        Hit hit;
        HitChances chances;
        StatusKind status; ///< that it is under
        double hp;         ///< part of its life
        HitResult roll;
        double factor; ///< on the plain damage
    };
    const Hit basic{nullptr, AttackKind::Basic}, active{nullptr, AttackKind::Active};
    const HitChances sure{1e6, 0}, never{-1e6, 0}, best{1e6, 1};
    const auto with = [](Hit hit, CritMode mode, double factor) {
        hit.critMode = mode;
        hit.factor = factor;
        return hit;
    };
    Hit bonus = basic;
    bonus.critBonus = 0.5;
    for (const auto& [what, hit, chances, status, hp, roll, factor] : {
             Case{"plain", basic, sure, StatusKind::None, 1, HitResult::Hit, 1},
             Case{"miss", basic, never, StatusKind::None, 1, HitResult::Miss, 0},
             Case{"tower skills never miss", active, never, StatusKind::None, 1, HitResult::Hit, 1},
             Case{"nor crit", active, best, StatusKind::MorphCrit, 1, HitResult::Hit, 1},
             Case{"an animal", basic, never, StatusKind::MorphCrit, 1, HitResult::Critical, 1.5},
             Case{"weak", with(basic, CritMode::OnWeak, 2), never, StatusKind::None, 0.2, HitResult::Critical,
                  3},
             Case{"not weak", with(basic, CritMode::OnWeak, 2), sure, StatusKind::None, 0.21, HitResult::Hit,
                  1},
             Case{"afraid", with(basic, CritMode::OnAfraid, 2), never, StatusKind::Fear, 1,
                  HitResult::Critical, 3},
             Case{"not afraid", with(basic, CritMode::OnAfraid, 2), sure, StatusKind::None, 1, HitResult::Hit,
                  2},
             Case{"less defence", basic, sure, StatusKind::PDefence, 1, HitResult::Hit, 0.95 / 0.9},
             Case{"roped, by a bullet", basic, sure, StatusKind::Rope, 1, HitResult::Hit, 0.5},
         }) {
        Monster& monster = send();
        monster.beAttackByHurt(nullptr, AttackKind::Obstacle, monster.mMaxHp * (1 - hp), "");
        if (status != StatusKind::None)
            monster.propertyChange({.kind = status, .value = -0.5, .duration = 9}, AttackKind::Active);
        tower->attack = {1000, 0};
        tower->chances = chances;
        tower->row.BulletType = 1;
        Hit landing = hit;
        landing.attacker = tower.get();
        const double before = monster.getHp();
        const Struck struck = monster.beAttacked(landing);
        EXPECT_EQ(struck.roll, roll) << what;
        EXPECT_EQ(bool(struck), roll != HitResult::Miss) << what;
        EXPECT_NEAR(struck.damage, 900 * factor, 0.051 * 900 * factor) << what;
        EXPECT_NEAR(before - monster.getHp(), struck.damage, 1e-6) << what;
    }
}

TEST_F(MonsterTest, SomeTowersHitItHarder) {
    lay(1, {CORNER});
    struct Case {
        int type;
        AttackKind kind;
        double factor;
    };
    for (const auto& [type, kind, factor] :
         {Case{1, AttackKind::Basic, 1.5}, Case{2, AttackKind::Basic, 1}, Case{1, AttackKind::Trigger, 1},
          Case{1, AttackKind::Active, 1}}) {
        tower->row.Type = type;
        tower->attack = {1000, 0};
        EXPECT_NEAR(send().beAttacked({tower.get(), kind}).damage, 900 * factor, 46 * factor) << type;
    }
}

TEST_F(MonsterTest, SomeTowersStunIt) {
    lay(1, {CORNER});
    const auto stunned = [&](const char* id, int type, AttackKind kind) {
        tower->row.Type = type;
        int count = 0;
        for (int i = 0; i < 200; ++i) {
            Monster& monster = send(id);
            monster.beAttacked({tower.get(), kind});
            count += !monster.canMove();
            monster.remove();
        }
        return count;
    };
    EXPECT_NEAR(stunned("M00019", 9, AttackKind::Basic), 60, 25);
    EXPECT_NEAR(stunned("M00217", 3, AttackKind::Basic), 60, 25) << "a boss, too";
    EXPECT_EQ(stunned("M00019", 9, AttackKind::Trigger), 0);
    EXPECT_EQ(stunned("M00019", 5, AttackKind::Basic), 0);
    EXPECT_EQ(stunned("M00001", 9, AttackKind::Basic), 0);
}

TEST_F(MonsterTest, SomeTowersSlowItForLonger) {
    lay(1, {CORNER});
    const TowerBuffRow* slow = nullptr;
    for (const auto& row : tables().TowerBuff)
        if (row.effect() == BuffEffect::SlowByPercent && !row.Percent) slow = &row;
    ASSERT_TRUE(slow);
    for (const auto& [id, type, kind, more] : {std::tuple{"M00013", 2, AttackKind::Basic, 2},
                                               {"M00013", 2, AttackKind::Trigger, 0},
                                               {"M00013", 1, AttackKind::Basic, 0},
                                               {"M00001", 2, AttackKind::Basic, 0}}) {
        Monster& monster = send(id);
        tower->row.Type = type;
        applyBuff(*slow, kind, *tower, battle->random, monster);
        go(monster, slow->Time + more - 0.1);
        EXPECT_TRUE(monster.buffExist(StatusKind::SlowByPercent)) << id << type;
        go(monster, 0.2);
        EXPECT_FALSE(monster.buffExist(StatusKind::SlowByPercent)) << id << type;
    }
}

TEST_F(MonsterTest, NothingHurtsWhoIsUnderTheGround) {
    lay(1, {CORNER});
    Monster& worm = send("M00210");
    EXPECT_FALSE(worm.beAttacked({tower.get(), AttackKind::Active}));
    EXPECT_FALSE(worm.beAttackByHurt(nullptr, AttackKind::Obstacle, 10, ""));
    EXPECT_EQ(worm.getHp(), worm.mMaxHp);
    EXPECT_TRUE(worm.beAttackByHurt(nullptr, AttackKind::Tool, 10, "")) << "but traps and tools";
}

TEST_F(MonsterTest, DiesOnceAndIsPaid) {
    Battle& field = lay(1, {CORNER});
    Monster& monster = send("M00001", 1);
    const int gold = field.gold;
    const Ref<Monster> held = &monster;
    tower->attack = {1e6, 0};
    EXPECT_TRUE(monster.beAttacked({tower.get(), AttackKind::Basic}).killed());
    EXPECT_EQ(field.gold, gold + monster.csv.GetMoney);
    EXPECT_GT(field.score, 0);
    EXPECT_EQ(tower->gained, tables().globalCsv.at(1).PowerKill);
    EXPECT_TRUE(field.monsters->hasNoMonsters());
    EXPECT_EQ(account().game.tower("T0101").normal_monster.size(), 1u);
    send("M00001", 1).beAttackByHurt(nullptr, AttackKind::Tool, 1e6, "");
    EXPECT_EQ(account().game.tower("ZD").normal_monster.size(), 1u) << "the prey of a trap";

    const int score = field.score;
    EXPECT_FALSE(monster.beAttacked({tower.get(), AttackKind::Basic}));
    monster.die();
    monster.remove(true);
    EXPECT_EQ(field.score, score);
    EXPECT_FALSE(monster.alive());
    EXPECT_LT(monster.getDisplayPosition().x, 0) << "far outside";
}

TEST_F(MonsterTest, WhatItWasChangedIntoPays) {
    Battle& field = lay(1, {CORNER});
    Monster& monster = send("M00001", 1);
    monster.propertyChange({.kind = StatusKind::HitAddPower, .value = 3, .duration = 9}, AttackKind::Basic);
    monster.propertyChange({.kind = StatusKind::SavingPot, .duration = 9}, AttackKind::Basic);
    tower->attack = {1, 0};
    monster.beAttacked({tower.get(), AttackKind::Basic});
    EXPECT_EQ(tower->gained, 3);
    const int gold = field.gold;
    kill(monster);
    EXPECT_EQ(field.gold, gold + 2 * monster.csv.GetMoney);
}

TEST_F(MonsterTest, SomeTowersEndWhatItGaveItself) {
    lay(1, {CORNER});
    int ended = 0;
    for (const MonsterRow& row : tables().MonsterCsv)
        for (const int type : counterTypes(row.KeBuff)) {
            Monster& monster = send(row.ID);
            const StatusKind kind = tables().Restrain.at({row.KeBuff, type}).BuffProperty;
            monster.propertyChange({.kind = kind, .duration = 9}, AttackKind::Active);
            if (!monster.buffExist(kind)) continue;
            tower->row.Type = type;
            monster.beAttacked({tower.get(), AttackKind::Basic});
            EXPECT_FALSE(monster.buffExist(kind)) << row.ID << ' ' << type;
            ++ended;
        }
    EXPECT_GT(ended, 0);
}

TEST_F(MonsterTest, WhoPlaysItsDeathShowsNoLife) {
    lay(1, {CORNER});
    draw(tables().MonsterCsv.at("M00113").ModelFile, {{"MoveL", -1}, {"DeathL", 1}});
    for (const int killFly : {0, 1}) {
        Monster& boss = send("M00113");
        HpBar& bar = boss.mDisplay->getHpBar();
        for (const double part : {0.5, 2.0}) {
            tower->attack = {boss.mMaxHp * part, 0};
            boss.beAttacked({.attacker = tower.get(), .kind = AttackKind::Active, .killFly = killFly});
            go(boss, 0.1);
        }
        ASSERT_EQ(boss.life(), Life::Dying);
        go(boss, 0.2);
        EXPECT_FLOAT_EQ(boss.mDisplay->getArmature().scaleY(), float(boss.csv.Scale)) << "it starts no more";
        EXPECT_EQ(bar.get<Node>("GreenBar").scaleX(), 0);
        EXPECT_EQ(bar.visible(), !killFly) << "only its body flies off";
    }
}

TEST_F(MonsterTest, NothingIsSeenOfWhoHasGone) {
    // An aim, a shot or a spell may still know it.
    Battle& field = lay(1, {CORNER});
    const Ref<Monster> monster = &send();
    monster->beSkillSelected();
    monster->remove();
    monster->resetColor();
    monster->propertyChange({.kind = StatusKind::Freeze, .duration = 9}, AttackKind::Active);
    monster->heal(10, "Speed_Hit");
    monster->bounce(100, AttackKind::Trigger);
    monster->pushBack(10);
    monster->continueMoving();
    monster->mDisplay->attachCCSEffect("Speed_Hit");
    monster->mDisplay->setMorph(true);
    monster->mDisplay->playAnimation("Cast", Direction::Left, [] { FAIL() << "it plays on"; });
    seconds(0.1);
    const MonsterLayers& layers = field.monsters->layers;
    for (const Ref<Node>& layer : {layers.shadows, layers.bodies, layers.frontEffects, layers.bars})
        EXPECT_TRUE(layer->children().empty());
}

TEST_F(MonsterTest, ABlastReachesItsNeighboursAndTheirs) {
    Battle& field = lay(1, {CORNER});
    std::vector<Ref<Monster>> row;
    for (int i = 0; i < 4; ++i) {
        row.push_back(&send("M00001", 1));
        row[i]->setAllPosition({40 + float(i) * 50 + (i == 3 ? 100 : 0), 40});
        row[i]->propertyChange({.kind = StatusKind::MorphBoom, .value = 1e6, .duration = 9, .interval = 60},
                               AttackKind::Basic);
    }
    kill(*row[0]);
    EXPECT_FALSE(row[1]->alive() || row[2]->alive());
    EXPECT_TRUE(row[3]->alive());
    EXPECT_EQ(field.monsters->mNormalNumber, 1);
}

TEST_F(MonsterTest, SilenceSpreadsFromTheDead) {
    lay(1, {CORNER});
    Monster &silent = send("M00001", 1), &near = send(), &far = send();
    far.setAllPosition({400, 40});
    silent.propertyChange({.kind = StatusKind::NoSkillInfect, .value = 160, .duration = 5},
                          AttackKind::Active);
    EXPECT_TRUE(near.canUseSkill());
    kill(silent);
    EXPECT_FALSE(near.canUseSkill());
    EXPECT_TRUE(far.canUseSkill());
}

TEST_F(MonsterTest, MummiesRiseWhereTheyFell) {
    Battle& field = lay(1, {CORNER});
    Monster& mummy = send("M00207", 3);
    go(mummy, 1);
    const MapPoint place = mummy.getPosition();
    kill(mummy);
    EXPECT_FALSE(mummy.alive());
    EXPECT_FALSE(field.monsters->hasNoMonsters()) << "it is still falling";
    steps(2);
    ASSERT_EQ(field.monsters->mNormalNumber, 1);
    Monster& risen = *field.monsters->begin();
    EXPECT_EQ(risen.csv.ID, "M00201");
    EXPECT_EQ(risen.getPosition(), place);
    EXPECT_EQ(risen.getHp(), risen.csv.hp(0) * 3);
    risen.moveBack(10);
    EXPECT_NEAR(risen.getPosition().x, place.x - 10, 0.01);
}

// --- Statuses ---

TEST_F(MonsterTest, StatusesChangeItForATime) {
    lay(1, {CORNER});
    Monster& monster = send();
    const double speed = monster.stats().mCurrentSpeed;
    const auto give = [&](StatusKind kind, double value, double duration, const std::string& tag) {
        monster.propertyChange({.kind = kind, .value = value, .duration = duration, .tag = tag},
                               AttackKind::Basic);
    };
    give(StatusKind::SlowByPercent, -0.5, 1, "a");
    give(StatusKind::SlowByPercentNoColor, -0.2, 2, "b");
    EXPECT_DOUBLE_EQ(monster.stats().mCurrentSpeed, speed * 0.4);
    go(monster, 0.5);
    give(StatusKind::SlowByPercent, -0.5, 1, "a"); // begins anew
    go(monster, 0.9);
    EXPECT_TRUE(monster.buffs.isExistBuff(StatusKind::SlowByPercent));
    go(monster, 0.2);
    EXPECT_FALSE(monster.buffs.isExistBuff(StatusKind::SlowByPercent));
    EXPECT_DOUBLE_EQ(monster.stats().mCurrentSpeed, speed) << "the end of one slow ends the effect of all";

    monster.propertyChangeWithBuff("Buff_Monster7", tables().MonsterSkillCsv.at("MA2001"));
    give(StatusKind::MDefence, -0.5, 9, "Tool");
    EXPECT_DOUBLE_EQ(monster.stats().mCurrentSpeed, speed * 1.5);
    monster.buffs.clearBuff();
    EXPECT_DOUBLE_EQ(monster.stats().mCurrentSpeed, speed);
    EXPECT_TRUE(monster.buffs.isExistBuff(StatusKind::MDefence)) << "only what monsters have given ends";

    give(StatusKind::Dizzy, 0, 1, "a");
    give(StatusKind::Freeze, 0, 2, "b");
    go(monster, 1.5);
    EXPECT_FALSE(monster.canMove() || monster.canUseSkill());
    go(monster, 0.6);
    EXPECT_TRUE(monster.canMove() && monster.canUseSkill());

    Monster& boss = send("M00113");
    boss.propertyChange({.kind = StatusKind::Dizzy, .duration = 1}, AttackKind::Trigger);
    EXPECT_TRUE(boss.canMove());
    boss.propertyChange({.kind = StatusKind::Dizzy, .duration = 1}, AttackKind::Active);
    EXPECT_FALSE(boss.canMove());
}

TEST_F(MonsterTest, InFearItRunsToAndFro) {
    lay(1, {{11, 18}});
    Monster& monster = send();
    monster.moveForward(200);
    const float place = monster.getPosition().x;
    monster.propertyChange({.kind = StatusKind::Fear, .value = 40, .duration = 10}, AttackKind::Basic);
    float least = place, most = place;
    for (int i = 0; i < 580; ++i) {
        monster.update(1 / 60.0);
        least = std::min(least, monster.getPosition().x);
        most = std::max(most, monster.getPosition().x);
    }
    EXPECT_LT(least, place);
    EXPECT_GE(least, place - 40.01f);
    EXPECT_GT(most, place);
    EXPECT_LE(most, place + 40.01f);
    go(monster, 2);
    EXPECT_EQ(monster.getMoveDirection(), Direction::Right);
    EXPECT_GT(monster.getPosition().x, place + 40);
}

// --- Look ---

TEST_F(MonsterTest, LooksWhereItGoes) {
    // Once around: right, up, left, down, and right again.
    lay(1, {{11, 13, 33, 31, 11}});
    const MonsterRow& row = tables().MonsterCsv.at("M00001");
    draw(row.ModelFile, {{"MoveL", -1}});
    Monster& monster = send();
    std::vector<int> mirrored;
    for (double distance : {1, 160, 160, 160, 160}) {
        monster.moveForward(distance);
        mirrored.push_back(monster.mDisplay->getArmature().scaleX() < 0);
    }
    // Art looks to the left. Who turns up or down goes on looking to the side.
    EXPECT_THAT(mirrored, testing::ElementsAre(1, 1, 0, 0, 1));
}

TEST_F(MonsterTest, StandsWhileItsAnimationSaysSo) {
    lay(1, {CORNER});
    const MonsterRow& row = tables().MonsterCsv.at("M00001");
    draw(row.ModelFile, {{"MoveL", -1}, {"CastL", 1}}, "onStopBegin");
    Monster& monster = send();
    seconds(0.4);
    EXPECT_TRUE(monster.canMove());
    seconds(0.2);
    EXPECT_FALSE(monster.canMove());
    monster.mDisplay->playAnimation("Cast", Direction::Right);
    EXPECT_TRUE(monster.canMove()) << "another animation knows nothing of it";
}

TEST_F(MonsterTest, LastingEffectsGoWithTheLastHit) {
    Battle& field = lay(1, {CORNER});
    const auto& effects = tables().MonsterEffectCsv;
    const std::string hit = "SlashSmall_Hit", lasting = "Speed_Hit";
    draw(effects.at(hit).file(), {{"a", 1}});
    draw(effects.at(lasting).file(), {{"a", -1}});
    Monster& monster = send();
    const auto shown = [&] {
        return field.monsters->layers.frontEffects->children().size()
               + field.monsters->layers.backEffects->children().size();
    };
    monster.mDisplay->attachCCSEffect(lasting);
    monster.mDisplay->attachCCSEffect(hit);
    monster.mDisplay->attachCCSEffect(hit); // begins anew
    EXPECT_EQ(shown(), 2u);
    monster.remove();
    seconds(0.9);
    EXPECT_EQ(shown(), 2u);
    seconds(0.2);
    EXPECT_EQ(shown(), 0u);
}

TEST_F(MonsterTest, LastingEffectsEndInTime) {
    Battle& field = lay(1, {CORNER});
    const EffectRow& syrup = tables().MonsterEffectCsv.at("Syrup_Hit");
    draw(syrup.file(), {{"a", -1}});
    for (const char* id : {"M00001", "M00210"}) { // a worm has no pace of its own
        Monster& monster = send(id);
        const std::vector<Ref<Node>>& shown = field.monsters->layers.frontEffects->children();
        monster.mDisplay->attachCCSEffect(syrup.ID);
        go(monster, syrup.Duration - 0.1);
        EXPECT_EQ(shown.size(), 1u) << id;
        go(monster, 0.2);
        EXPECT_EQ(shown.size(), 0u) << id;
    }
}

TEST_F(MonsterTest, HitsOfWhoFallsDuringAPauseEnd) {
    Battle& field = lay(1, {CORNER});
    const std::string hit = "SlashSmall_Hit";
    draw(tables().MonsterEffectCsv.at(hit).file(), {{"a", 1}});
    Monster& monster = send();
    monster.mDisplay->attachCCSEffect(hit);
    field.monsters->pause();
    monster.remove();
    field.monsters->resume();
    seconds(1.1);
    EXPECT_TRUE(field.monsters->layers.frontEffects->children().empty());
    EXPECT_TRUE(field.monsters->layers.backEffects->children().empty());
}

// --- All of them ---

TEST_F(MonsterTest, MonstersComeAndGoWhileAllAreWalked) {
    Battle& field = lay(1, {CORNER});
    std::vector<Ref<Monster>> all;
    for (int i = 0; i < 5; ++i) all.push_back(&send());
    std::vector<int> seen;
    for (Monster& monster : *field.monsters) {
        seen.push_back(monster.UUID - all[0]->UUID);
        if (seen.size() == 2) {
            all[0]->remove();
            all[1]->remove();
            all[2]->remove();
            send();
        }
    }
    EXPECT_THAT(seen, testing::ElementsAre(0, 1, 3, 4));
    EXPECT_EQ(field.monsters->mNormalNumber, 3);
}

TEST_F(MonsterTest, AThiefComesAfterALongStreakAndEscapes) {
    enum class End { Killed, Escapes, PushedOverThePortal };
    for (const End end : {End::Killed, End::Escapes, End::PushedOverThePortal}) {
        const bool killed = end == End::Killed;
        Battle& field = build({.level = 1, .bt = "ExM10101"});
        field.startGame();
        for (int i = 0; i < 500; ++i) field.monsters->spawnRandBoss(35);
        EXPECT_EQ(field.monsters->mBossNumber, 0);
        field.monsters->spawnMonster("M00001", 1, 1, {1, 2}, false);
        for (int i = 0; i < 500; ++i) field.monsters->spawnRandBoss(100);
        ASSERT_EQ(field.monsters->mBossNumber, 1) << "one and no more";
        for (const Monster& thief : *field.monsters)
            if (thief.isBoss()) { EXPECT_EQ(thief.vigour.rate, 2) << "as strong as who came last"; }
        EXPECT_EQ(account().game.ckp, 100);

        account().game.bear = "";
        Ref<Monster> thief;
        for (Monster& monster : *field.monsters)
            if (monster.csv.ID == "ExM10101") thief = &monster;
        if (killed) kill(*thief);
        const MapPoint portal = field.map->getPathGridReverse(1, 1)->getPosition();
        for (int i = 0; i < 60 * 60 && field.monsters->mBossNumber; ++i) {
            steps(1);
            if (end == End::PushedOverThePortal && distance(thief->getPosition(), portal) < 20)
                thief->moveForward(CELL / 2);
        }
        EXPECT_EQ(field.monsters->mBossNumber, 0);
        EXPECT_EQ(account().game.bear, killed ? "ExM10101" : "");
        EXPECT_EQ(std::ranges::count(account().game.miss_mon, "ExM10101"), 0) << int(end);
    }
}

TEST_F(MonsterTest, AThiefOfAnotherKindLeavesABox) {
    Battle& field = build(1);
    for (const auto& [id, box] :
         {std::pair{"ExM10101", false}, {"ExM10102", false}, {"ExM10103", true}, {"M00113", true}}) {
        field.drops->addDrop(speciesOf(id).loot, {300, 300});
        const Node* const left = field.monsters->mLayer->children().back().get();
        EXPECT_EQ(dynamic_cast<const Armature*>(left) != nullptr, box) << id;
    }
}

TEST_F(MonsterTest, BoxesFallAtTheWinAndAreCollected) {
    struct Case {
        int boxes;
        bool thief, tapped;
        double time; ///< until all is collected
    };
    draw("Eff/UI/eff_box_prompt/eff_box_prompt.ExportJson", {{"a", -1}});
    for (const auto& [boxes, thief, tapped, time] :
         {Case{-1, false, false, 0}, Case{0, false, false, 0}, Case{2, false, false, 2},
          Case{2, true, false, 2}, Case{1, false, true, 1}}) {
        Battle& field = build({.level = 1, .cnt = boxes});
        if (thief) field.drops->addDrop(Loot::Coin, {300, 300});
        field.gameOver(true);
        int done = 0;
        field.drops->dropBox({200, 200}, [&] { ++done; });
        EXPECT_EQ(done, time == 0) << boxes;
        for (float x = 160; tapped && x <= 240; x += 20) {
            engine().touches.began(1, MapPoint{x, 200}.inWindow());
            engine().touches.ended(1, MapPoint{x, 200}.inWindow());
        }
        seconds(time - 0.1);
        EXPECT_EQ(done, time == 0) << boxes;
        seconds(0.3);
        EXPECT_EQ(done, 1) << boxes;
        EXPECT_EQ(field.drops->collected(), std::max(boxes, 0) + thief) << "no more than the server grants";
    }
}
