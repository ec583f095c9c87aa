#include "src/battle/kinds/Strikes.h"
#include "tests/battle/Dummy.h"
#include "tests/battle/TowerField.h"

using testing::ElementsAre;

class KindTest : public TowerField {
protected:
    /// With the middle of its body at a place.
    Monster& placeBody(float x, float y, const std::string& id = "M00001") {
        Monster& monster = place({0, 0}, id);
        const MapPoint middle = monster.getDisplayPosition();
        monster.setAllPosition({x - middle.x, y - middle.y});
        return monster;
    }
    /// Shots that fly straight strike what they touch.
    void giveBodies() { write(tables().MonsterCsv.at("M00001").ModelFile, {{"L", "", true}}); }
    static TowerRecord summoner() {
        return {"T0201", 1, {Equip("2B1S1T1"), Equip("2B2S1T1"), Equip("2B3S1T1")}};
    }
    static TowerRecord boxer(const std::array<const char*, 3>& equips = {"3B1S1T1", "3B2S1T1", "3B3S1T1"}) {
        return {"T0301", 1, {Equip(equips[0]), Equip(equips[1]), Equip(equips[2])}};
    }
    static TowerRecord gunner(const std::array<const char*, 3>& equips = {"4B1S1T1", "4B2S1T1", "4B3S1T1"}) {
        return {"T0401", 1, {Equip(equips[0]), Equip(equips[1]), Equip(equips[2])}};
    }
    static double lost(const Monster& monster) { return monster.mMaxHp - monster.getHp(); }
    size_t inFlight() const { return battle->bullets->layer->children().size(); }
    /// A projectile of one cell in a tenth of a second.
    static Projectile dart(Point from) { return {make<Node>(), 0.1, from}; }
};

// --- Onion ---

TEST_F(KindTest, TheSwordIsGoodAgainstTheSlowOrTheWeak) {
    struct Case {
        const char* sword;
        StatusKind status;
        double factor;
        CritMode mode;
    };
    using enum StatusKind;
    for (const auto& [sword, status, factor, mode] :
         {Case{"1B1S1T1", SlowByPercent, 1, CritMode::Roll}, Case{"1B1S3T1", None, 1, CritMode::Roll},
          Case{"1B1S3T1", SlowByPercent, 1.5, CritMode::Roll},
          Case{"1B1S3T1", SlowByPercentNoColor, 1, CritMode::Roll},
          Case{"1B1S3T2", None, 1.15, CritMode::OnWeak}}) {
        Tower& hero = build(1, 84, onion(1, {sword, "1B2S1T1", "1B3S1T1"}));
        const auto target = make<Dummy>();
        target->statuses.push_back(status);
        hero.setTarget(target.get());
        hero.kind->normalSkillAttack(1);
        EXPECT_DOUBLE_EQ(target->hit.factor, factor) << sword << wordOf(status);
        EXPECT_EQ(target->hit.critMode, mode) << sword;
        EXPECT_EQ(hero.getTarget(), target.get());
        target->answer = {Struck::Killed};
        hero.kind->normalSkillAttack(1);
        EXPECT_EQ(hero.getTarget(), nullptr);
        hero.kind->normalSkillAttack(1);
    }
}

TEST_F(KindTest, TheSmiteStunsWhomItDoesNotKill) {
    for (const Struck::Result result : {Struck::None, Struck::Alive, Struck::Killed}) {
        Tower& hero = build(3, 84, onion(1, {"1B1S1T1", "1B2S3T1", "1B3S1T1"}));
        const auto target = make<Dummy>();
        target->answer = {result};
        hero.setTarget(target.get());
        hero.kind->triggerSkillAttack();
        if (result == Struck::Killed)
            EXPECT_TRUE(target->statuses.empty());
        else
            EXPECT_THAT(target->statuses, ElementsAre(StatusKind::Dizzy, StatusKind::PDefence));
        EXPECT_EQ(hero.getNowPower(), 0);
    }
    Tower& hero = build(3, 84, onion(1, {"1B1S1T1", "1B2S3T2", "1B3S1T1"}));
    hero.kind->triggerSkillAttack();
    EXPECT_EQ(hero.getNowPower(), 10) << "the other branch gives the onion power";
}

TEST_F(KindTest, LightningJumpsAndWeakens) {
    write(tables().MonsterEffectCsv.at("eff_swordsman_ChainLightning").file(), {{"Once", "", true}});
    Tower& hero = build(3, 54);
    fillPower(hero);
    std::vector<Monster*> row;
    for (int i = 0; i < 6; ++i) row.push_back(&placeBody(100 + 80 * float(i), 740));
    Monster& apart = placeBody(100, 300);
    ASSERT_TRUE(hero.useSkill({90, 740}));
    seconds(2.5);
    // Four strikes, from where it was aimed.
    std::vector<double> damage;
    for (Monster* monster : row)
        if (lost(*monster) > 0) damage.push_back(lost(*monster));
    std::ranges::sort(damage, std::greater());
    ASSERT_EQ(damage.size(), 4u);
    for (size_t i = 1; i < 4; ++i) // each draws a twentieth more or less
        EXPECT_NEAR(damage[i] / damage[0], 1 - 0.15 * double(i), 0.08) << "strike " << i + 1;
    EXPECT_EQ(lost(apart), 0);
    EXPECT_EQ(hero.getNowPower(), 0);
    EXPECT_EQ(inFlight(), 0u);
}

TEST_F(KindTest, LightningThatFindsNobodyCostsNothing) {
    Tower& hero = build(3, 54);
    fillPower(hero);
    Monster &target = placeBody(300, 740), &apart = placeBody(390, 740);
    ASSERT_TRUE(hero.useSkill({300, 740}));
    kill(target); // by another hero, before the sword comes down
    seconds(2.5);
    EXPECT_EQ(hero.getNowPower(), Tower::MAX_POWER);
    EXPECT_EQ(lost(apart), 0);
}

TEST_F(KindTest, BossesAttractTheLightning) {
    Tower& hero = build(3, 54);
    fillPower(hero);
    Monster& near = placeBody(300, 740);
    Monster& boss = placeBody(350, 740, "M00113");
    Monster& other = placeBody(250, 740);
    ASSERT_TRUE(hero.useSkill({300, 740}));
    for (int i = 0; i < 120 && !lost(boss); ++i) steps(1);
    EXPECT_GT(lost(boss), 0);
    EXPECT_EQ(lost(near) + lost(other), 0);
}

// --- Mushroom ---

TEST_F(KindTest, IceSlowsWhomItStrikes) {
    Tower& hero = build(3, 54, summoner());
    Monster &near = placeBody(300, 460), &far = placeBody(300, 700);
    hero.setTarget(&near);
    hero.kind->normalSkillAttack(1);
    seconds(1);
    EXPECT_TRUE(near.buffExist(StatusKind::SlowByPercent));
    EXPECT_GT(lost(near), 0);
    near.clearBuff(StatusKind::SlowByPercent);
    for (int i = 0; i < 9; ++i) hero.kind->triggerSkillAttack(); // some may miss
    EXPECT_TRUE(near.buffExist(StatusKind::SlowByPercent));
    EXPECT_FALSE(far.buffExist(StatusKind::SlowByPercent));
}

TEST_F(KindTest, AWallOfIceBarsTheRoadForAWhile) {
    Tower& hero = build(3, 84, summoner());
    Monster& monster = send();
    const auto walk = [&](double time) {
        for (int i = 0; i < std::lround(time * 60); ++i) {
            monster.update(1 / 60.0);
            steps(1);
        }
        return monster.getPosition().x;
    };
    const MapPoint place = battle->map->getGrid(95)->getPosition();
    fillPower(hero);
    EXPECT_TRUE(hero.useSkill({place.x, 400})) << "beside the road nothing comes of it";
    seconds(0.4);
    EXPECT_EQ(inFlight(), 0u);
    fillPower(hero);
    ASSERT_TRUE(hero.useSkill(place));
    monster.setAllPosition({place.x - 120, place.y});
    const float held = walk(2.5);
    EXPECT_LT(held, place.x);
    EXPECT_FALSE(monster.canMove());
    EXPECT_EQ(walk(0.3), held);
    EXPECT_GT(walk(3), held);
    EXPECT_EQ(inFlight(), 0u);
}

// --- Broccoli ---

TEST_F(KindTest, ThePunchIsGoodAgainstTheStunnedOrTakesSkills) {
    struct Case {
        const char* glove;
        StatusKind status;
        HitResult roll;
        double factor;
        size_t statuses; ///< afterwards
    };
    using enum HitResult;
    for (const auto& [glove, status, roll, factor, statuses] :
         {Case{"3B1S1T1", StatusKind::Dizzy, Critical, 1, 1}, Case{"3B1S3T1", StatusKind::Move, Hit, 1, 1},
          Case{"3B1S3T1", StatusKind::Dizzy, Critical, 1.35, 1},
          Case{"3B1S3T2", StatusKind::Dizzy, Hit, 1, 1},
          Case{"3B1S3T2", StatusKind::Dizzy, Critical, 1, 2}}) {
        SCOPED_TRACE(text(glove, ' ', wordOf(status)));
        Tower& hero = build(2, 84, boxer({glove, "3B2S1T1", "3B3S1T1"}));
        const auto target = make<Dummy>();
        target->statuses.push_back(status);
        target->answer.roll = roll;
        hero.setTarget(target.get());
        hero.kind->normalSkillAttack(2);
        EXPECT_DOUBLE_EQ(target->hit.factor, factor);
        EXPECT_EQ(target->hit.strike, 2);
        EXPECT_EQ(target->statuses.size(), statuses);
    }
}

TEST_F(KindTest, TheGustTossesItsTargetUp) {
    Tower& hero = build(2, 54, boxer());
    Monster& target = placeBody(300, 500);
    hero.setTarget(&target);
    hero.kind->triggerSkillAttack();
    for (int i = 0; i < 120 && !target.isBouncing(); ++i) steps(1);
    EXPECT_TRUE(target.isBouncing());
    EXPECT_GT(lost(target), 0);
}

TEST_F(KindTest, TheGreatPunchLeavesAWhirlwindOrSweepsTheField) {
    giveBodies();
    for (const bool sweeps : {false, true}) {
        Tower& hero = build(3, 54, boxer({"3B1S1T1", "3B2S1T1", sweeps ? "3B3S3T2" : "3B3S3T1"}));
        Monster &target = placeBody(300, 560), &behind = placeBody(320, 800);
        hero.setTarget(&target);
        hero.kind->skillAttack(1);
        seconds(1.5);
        EXPECT_TRUE(target.isBouncing());
        const double early = lost(target);
        EXPECT_GT(early, 0);
        seconds(1);
        EXPECT_EQ(lost(target) > early, !sweeps);
        EXPECT_EQ(lost(behind) > 0, sweeps);
        seconds(3);
        EXPECT_EQ(inFlight(), 0u);
        for (Monster* monster : {&target, &behind}) kill(*monster);
        hero.disappear();
    }
}

// --- Peanut ---

TEST_F(KindTest, ACriticalShotIsFollowedByASpecialOne) {
    for (const char* gun : {"4B1S1T1", "4B1S3T1", "4B1S3T2"}) {
        Tower& hero = build(2, 84, gunner({gun, "4B2S1T1", "4B3S1T1"}));
        const auto target = make<Dummy>();
        const auto shoot = [&](int hand) {
            hero.setTarget(target.get());
            hero.kind->normalSkillAttack(hand);
            seconds(1.5);
            EXPECT_EQ(target->hit.strike, hand);
            return !target->hit.popup.empty();
        };
        target->answer.roll = HitResult::Critical;
        EXPECT_FALSE(shoot(1));
        target->answer.roll = HitResult::Hit;
        EXPECT_EQ(shoot(2), gun == std::string("4B1S3T2")) << gun;
        EXPECT_FALSE(shoot(1)) << gun;
    }
}

TEST_F(KindTest, TheChainBulletStrikesAllOnItsWayOnce) {
    giveBodies();
    Tower& hero = build(2, 54, gunner());
    Monster &first = placeBody(300, 560), &second = placeBody(300, 720), &beside = placeBody(500, 600);
    hero.setTarget(&first);
    hero.kind->triggerSkillAttack();
    seconds(0.5);
    const double once = lost(first);
    seconds(2);
    EXPECT_GT(once, 0);
    EXPECT_EQ(lost(first), once);
    EXPECT_GT(lost(second), 0);
    EXPECT_EQ(lost(beside), 0);
}

TEST_F(KindTest, StormShotsEndBurstOrPierce) {
    giveBodies();
    struct Case {
        const char* hat;
        bool beside, behind; ///< who is hurt, too
    };
    for (const auto& [hat, hurtsBeside, hurtsBehind] :
         {Case{"4B3S1T1", false, false}, Case{"4B3S3T1", true, false}, Case{"4B3S3T2", false, true}}) {
        SCOPED_TRACE(hat);
        Tower& hero = build(3, 54, gunner({"4B1S1T1", "4B2S1T1", hat}));
        Monster &target = placeBody(300, 560), &beside = placeBody(350, 560), &behind = placeBody(320, 800);
        hero.setTarget(&target);
        hero.kind->skillAttack(1);
        seconds(2);
        EXPECT_GT(lost(target), 0);
        EXPECT_EQ(lost(beside) > 0, hurtsBeside);
        EXPECT_EQ(lost(behind) > 0, hurtsBehind);
        EXPECT_LT(lost(behind), lost(target));
        for (Monster* monster : {&target, &beside, &behind}) kill(*monster);
        hero.disappear();
    }
}

// --- Ways to strike ---

TEST_F(KindTest, AHomingShotFindsSomeone) {
    Tower& hero = build(1, 54);
    const TowerSkill& skill = hero.skill(AttackKind::Basic);
    Monster &target = placeBody(300, 740), &beside = placeBody(330, 740);
    const Ref<Monster> held = &target;
    std::vector<Target*> struck;
    const auto shoot = [&] {
        hero.setTarget(&target);
        homingShot(hero, skill, dart({300, 500}), [&](Target& one, Point) { struck.push_back(&one); });
    };
    shoot();
    seconds(0.25); // three cells take longer
    EXPECT_TRUE(struck.empty());
    target.setAllPosition({100, 100});
    seconds(0.1);
    EXPECT_THAT(struck, ElementsAre(&target)) << "wherever it has gone";

    target.setAllPosition({300, 740});
    shoot();
    kill(target);
    seconds(0.4);
    EXPECT_THAT(struck, ElementsAre(&target, &beside));
    shoot();
    EXPECT_EQ(inFlight(), 0u) << "at nobody";

    hero.setTarget(&beside); // a sword has no projectile, and hits all the same
    homingShot(hero, skill, handShot(hero), [&](Target& one, Point) { struck.push_back(&one); });
    seconds(0.1);
    EXPECT_EQ(struck.size(), 3u);
}

TEST_F(KindTest, APiercingShotStrikesEachOnce) {
    Tower& hero = build(1, 54);
    Monster &first = placeBody(300, 560), &second = placeBody(300, 720), &beside = placeBody(500, 600);
    std::map<Target*, int> tried;
    piercingShot(hero, dart({300, 480}), 0, 0.05, 90, [&](Target& one) {
        const bool misses = ++tried[&one] == 1 && &one == &second;
        return Struck{misses ? Struck::None : Struck::Alive};
    });
    seconds(0.3);
    battle->gamePause();
    const Point held = battle->bullets->layer->children().front()->position();
    seconds(1);
    EXPECT_EQ(battle->bullets->layer->children().front()->position(), held);
    battle->gameResume();
    seconds(1);
    EXPECT_EQ(tried[&first], 1);
    EXPECT_EQ(tried[&second], 2);
    EXPECT_EQ(tried[&beside], 0);
    EXPECT_EQ(inFlight(), 0u) << "it ends at the edge of the screen";
}

TEST_F(KindTest, AreasReachWhomTheyCover) {
    Tower& hero = build(1, 54);
    Monster &up = placeBody(300, 600), &right = placeBody(400, 500), &left = placeBody(200, 500);
    const MapPoint centre{300, 500};
    EXPECT_THAT(targetsWithin(hero, centre, 100), ElementsAre(&up, &right, &left));
    EXPECT_THAT(targetsWithin(hero, centre, 99), ElementsAre());
    EXPECT_THAT(targetsInCone(hero, centre, 100, 0, 60), ElementsAre(&up));
    EXPECT_THAT(targetsInCone(hero, centre, 100, 45, 90), ElementsAre(&up, &right));
    EXPECT_THAT(targetsInCone(hero, centre, 100, -170, 170), ElementsAre(&left)) << "across the lower side";
    kill(up);
    EXPECT_THAT(targetsWithin(hero, centre, 100), ElementsAre(&right, &left));
}

TEST_F(KindTest, SplashesHurtThoseAroundTheStruck) {
    Tower& hero = build(1, 54);
    const TowerSkill pumpkin("mage_basicattack0001"); // a cell around, 0.15 of the damage
    Monster &struck = placeBody(300, 740), &near = placeBody(379, 740), &far = placeBody(381, 740);
    splash(hero, hero.skill(AttackKind::Basic), struck, {300, 740}, 300);
    EXPECT_EQ(lost(near), 0) << "swords do not splash";
    splash(hero, pumpkin, struck, {300, 740}, 300);
    EXPECT_DOUBLE_EQ(lost(near), 45);
    EXPECT_EQ(lost(struck) + lost(far), 0);
}
