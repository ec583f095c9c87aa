#include "src/battle/obstacles/BlockMng.h"
#include "tests/battle/TowerField.h"

/// Skills of monsters, as changed copies of those in the table. Row 9 is the road.
class MonsterSkillTest : public TowerField {
protected:
    std::deque<MonsterSkillRow> rows;
    Monster* caster = nullptr;

    void SetUp() override {
        TowerField::SetUp();
        write(tables().MonsterCsv.at("M00001").ModelFile,
              {{"MoveL", "", true}, {"ChantL", "", true}, {"CastL", "onEffect"}});
        caster = &place({280, 680});
    }
    MonsterSkillRow& copy(const char* id) { return rows.emplace_back(tables().MonsterSkillCsv.at(id)); }
    void run(double time) {
        for (int i = 0; i < std::lround(time * 60); ++i) {
            for (Monster& monster : *battle->monsters) monster.update(1 / 60.0);
            steps(1);
        }
    }
    /// Stands still for 0.5 s and casts for 0.3, in the middle of which it strikes.
    MonsterSkillRow& slow(const char* id) {
        MonsterSkillRow& row = copy(id);
        row.IdleAnimation = "Chant";
        row.IdleTime = 0.5;
        row.CasterAnimation = "Cast";
        row.CasterFrontEffect = row.CasterBackEffect = row.IdleEffect = "";
        return row;
    }
};

TEST_F(MonsterSkillTest, EachIsUsedWhenItsTriggerSays) {
    const auto nothing = [](Monster&) {};
    const auto hurt = [](double part) {
        return [=](Monster& monster) {
            monster.beAttackByHurt(nullptr, AttackKind::Obstacle, monster.mMaxHp * part, "");
        };
    };
    const struct {
        const char* what;
        SkillTrigger trigger;
        double data;
        std::function<void(Monster&)> happens;
        double time;
        bool used;
    } cases[]{
        {"at once", SkillTrigger::Schedule, 0, nothing, 0.1, true},
        {"never", SkillTrigger::None, 0, hurt(0.9), 5, false},
        {"still strong", SkillTrigger::BelowHp, 0.5, hurt(0.4), 1, false},
        {"weak", SkillTrigger::BelowHp, 0.5, hurt(0.6), 0.1, true},
        {"not hit", SkillTrigger::Attacked, 0, nothing, 5, false},
        {"hit", SkillTrigger::Attacked, 0, hurt(0.1), 0, true},
        {"a short peace", SkillTrigger::NotAttacked, 2, nothing, 1.5, false},
        {"a long one", SkillTrigger::NotAttacked, 2, nothing, 2.5, true},
        {"one that a blow has broken", SkillTrigger::NotAttacked, 2,
         [this](Monster& monster) {
             run(1.5);
             monster.beAttacked({.attacker = tower.get(), .kind = AttackKind::Basic});
         },
         1, false},
        {"alive", SkillTrigger::Die, 0, hurt(0.9), 5, false},
        {"dead", SkillTrigger::Die, 0, hurt(1), 0, true},
    };
    for (const auto& [what, trigger, data, happens, time, used] : cases) {
        MonsterSkillRow& row = slow("MS0301");
        row.Trigger = trigger;
        row.TriggerData = data;
        const Ref<Monster> monster = &place({280, 680});
        monster->mSkills = {{&row, 0}};
        happens(*monster);
        run(time);
        EXPECT_EQ(bool(monster->mSkill), used) << what;
        monster->mSkills.clear();
        const bool dead = !monster->alive();
        run(1);
        EXPECT_FALSE(monster->mSkill) << what;
        EXPECT_EQ(monster->life() == Life::Gone, dead) << what;
        monster->remove();
    }
}

TEST_F(MonsterSkillTest, ChoosesWhomItCanReach) {
    // The caster stands on cell 94.
    const auto spread = [this](const char* what, auto change, const std::set<int>& expected) {
        for (const Ref<Tower>& hero : std::vector(battle->towers->towers)) hero->disappear();
        for (int cell : {83, 84, 85, 104, 102, 64, 86}) build(1, cell);
        MonsterSkillRow& row = copy("MS0901");
        row.Range = 2;
        row.TargetNumber = 9;
        row.IdleAnimation = row.CasterAnimation = row.IdleEffect = "";
        row.BuffProperty = StatusKind::Stop;
        row.Delta = -1;
        row.Duration = 9;
        change(row);
        useMonsterSkill(*caster, row);
        std::set<int> reached;
        for (const Ref<Tower>& hero : battle->towers->towers)
            if (hero->buff.getIsStop()) reached.insert(hero->getGrid().getID());
        EXPECT_EQ(reached, expected) << what;
    };
    const auto at = [this](int cell) -> Tower& { return *battle->map->getGrid(cell)->getTower(); };
    spread("circle", [](MonsterSkillRow&) {}, {83, 84, 85, 104});
    spread("nearest", [](MonsterSkillRow& row) { row.TargetNumber = 2; }, {84, 104});
    spread("column", [](MonsterSkillRow& row) { row.TargetArea = SkillArea::Column, row.Range = 3; },
           {84, 104, 64});
    spread("row", [](MonsterSkillRow& row) { row.TargetArea = SkillArea::Row; }, {});
    spread("ahead", [](MonsterSkillRow& row) { row.TargetArea = SkillArea::View; }, {85, 86});
    spread("debuffed",
           [&](MonsterSkillRow& row) {
               row.TargetStatus = SkillFilter::NoDebuff;
               at(84).buff.propChange(
                   {.kind = StatusKind::HitRate, .value = -0.1, .duration = 9, .tag = "x"});
           },
           {83, 85, 104});
    const auto other = make<Node>();
    spread("chosen by another, or leaving",
           [&](MonsterSkillRow&) {
               at(84).mLock = other.get();
               at(104).beginThrow();
           },
           {83, 85});
}

TEST_F(MonsterSkillTest, WeakensTowersAndTakesThemAway) {
    const struct {
        const char* id;
        double time; ///< until it has happened
        std::function<bool(Tower&)> happened;
    } cases[]{
        {"MS0201", 0.7, [](Tower& hero) { return hero.buffExist(StatusKind::HitRate); }},
        {"MS0603", 0.7, [](Tower& hero) { return hero.getTransfiguration(); }},
        {"MS1501", 1.4, [](Tower& hero) { return hero.buff.getIsStop(); }},
        {"MS1001", 0.7, [](Tower& hero) { return hero.isTaken() && !hero.standsOn(); }},
        {"MS1001", 1.8, [](Tower& hero) { return !hero.alive(); }},
        {"MS0602", 1.1, [](Tower& hero) { return !hero.alive(); }},
        {"MS1601", 0.7, [](Tower& hero) { return hero.isTaken() && hero.alive(); }},
        {"MS1601", 3.8, [](Tower& hero) { return !hero.alive(); }},
    };
    for (const auto& [id, time, happened] : cases) {
        const Ref<Tower> hero = &build();
        const Ref<Monster> monster = &place({280, 680});
        monster->beAttackByHurt(nullptr, AttackKind::Obstacle, monster->mMaxHp / 2, "");
        MonsterSkillRow& row = slow(id);
        row.TargetArea = SkillArea::Circle;
        ASSERT_TRUE(useMonsterSkill(*monster, row));
        EXPECT_TRUE(hero->mLock);
        run(0.4);
        EXPECT_FALSE(happened(*hero)) << id << " comes too early";
        run(time - 0.4);
        EXPECT_TRUE(happened(*hero)) << id;
        EXPECT_TRUE(hero->isTaken() || hero->getPosition() == hero->getGrid().getPosition()) << id;
        run(0.5);
        EXPECT_FALSE(hero->mLock) << id;
        EXPECT_EQ(monster->life() == Life::Gone, row.CasterType == SkillCaster::DieCaster) << id;
        EXPECT_EQ(monster->getHp() > 0.8 * monster->mMaxHp, row.Type == MonsterSkillType::Eat) << id;
        run(3);
        hero->disappear();
        monster->remove();
        EXPECT_FALSE(battle->map->getGrid(84)->getTower());
    }
}

TEST_F(MonsterSkillTest, DustSettlesAlsoWhenItsTowerHasGone) {
    const auto seen = [this] { return battle->towers->layer->children().size(); };
    const size_t before = seen();
    Tower& hero = build();
    MonsterSkillRow& toss = slow("MS1501");
    ASSERT_TRUE(useMonsterSkill(*caster, toss));
    run(0.8);
    ASSERT_GT(seen(), before + 1);
    hero.disappear();
    run(1);
    EXPECT_EQ(seen(), before);
}

TEST_F(MonsterSkillTest, NobodyTakesAnImmuneTower) {
    Tower& hero = build();
    hero.buff.propChange({.kind = StatusKind::Immunity, .duration = 9, .tag = "x"});
    for (const char* id : {"MS1001", "MS0602"}) {
        MonsterSkillRow& row = slow(id);
        row.TargetArea = SkillArea::Circle;
        EXPECT_TRUE(useMonsterSkill(*caster, row));
        run(2);
        EXPECT_FALSE(hero.isTaken()) << id;
    }
}

TEST_F(MonsterSkillTest, HelpsItsFriends) {
    Monster &friendly = place({340, 680}), &far = place({600, 680});
    for (Monster* monster : {caster, &friendly, &far})
        monster->beAttackByHurt(nullptr, AttackKind::Obstacle, monster->mMaxHp / 2, "");
    MonsterSkillRow& haste = slow("MS0302");
    haste.TargetArea = SkillArea::Other;
    useMonsterSkill(*caster, haste);
    run(1);
    EXPECT_FALSE(caster->buffExist(StatusKind::SlowByPercentNoColor));
    EXPECT_TRUE(friendly.buffExist(StatusKind::SlowByPercentNoColor));
    EXPECT_FALSE(far.buffExist(StatusKind::SlowByPercentNoColor));
    friendly.buffs.clearBuff();
    EXPECT_FALSE(friendly.buffExist(StatusKind::SlowByPercentNoColor))
        << "some towers end what monsters give";

    // Those who come near during the wind-up are helped, too, if it reaches farther then.
    haste.ExtraRange = 5;
    haste.TargetNumber = 5;
    useMonsterSkill(*caster, haste);
    run(1);
    EXPECT_TRUE(far.buffExist(StatusKind::SlowByPercentNoColor));

    // Through a hole in the ground.
    MonsterSkillRow& jump = slow("MS0801");
    jump.Distance = 100;
    const float place = caster->getPosition().x;
    useMonsterSkill(*caster, jump);
    run(1);
    EXPECT_NEAR(caster->getPosition().x, place + 100, 0.1);
}

TEST_F(MonsterSkillTest, CallsOthersToPlacesOnItsPath) {
    MonsterManager& monsters = *battle->monsters;
    write(tables().MonsterEffectCsv.at("SandySoilCoffin_Cast").file(), {{"play", "onSpawn"}});
    write(tables().MonsterEffectCsv.at("SpiderEgg_Cast").file(), {{"play", ""}}); // hatches at its end
    const struct {
        SummonPlace place;
        int count;
        const char* egg;
        std::vector<float> expected;
    } cases[]{
        {SummonPlace::Start, 2, "SandySoilCoffin_Cast", {40, 40}},
        {SummonPlace::CurPos, 1, "SpiderEgg_Cast", {289.5}},
        {SummonPlace::Front, 2, "SandySoilCoffin_Cast", {360, 440}},
        {SummonPlace::Front, 9, "SandySoilCoffin_Cast", {360, 440, 520}}, // not at the goal
        {SummonPlace::Back, 3, "SandySoilCoffin_Cast", {200, 120}},       // nor at the start
        {SummonPlace::Round, 3, "SandySoilCoffin_Cast", {200, 280, 360}},
        {SummonPlace::Round, 2, "SandySoilCoffin_Cast", {200, 280}},
    };
    for (const auto& [place, count, egg, expected] : cases) {
        Monster& mother = send();
        mother.moveForward(250);
        MonsterSkillRow& row = copy("MS0002");
        row.IdleAnimation = row.CasterAnimation = row.CasterFrontEffect = "";
        row.SummonPos = place;
        row.SummonNum = count;
        row.TargetEffect = egg;
        EXPECT_TRUE(useMonsterSkill(mother, row));
        EXPECT_EQ(monsters.mSpawnNumber, int(expected.size())) << "nobody has won yet";
        mother.remove();
        seconds(0.5);
        EXPECT_EQ(monsters.mSpawnNumber, 0);
        std::vector<float> found;
        for (Monster& monster : monsters) {
            if (monster.csv.ID != row.SummonID) continue;
            found.push_back(monster.getPosition().x);
            monster.remove();
        }
        EXPECT_EQ(found, expected) << int(place) << ": " << count;
    }
}

TEST_F(MonsterSkillTest, WalksOnAfterAWindUpThatNoCastFollows) {
    MonsterSkillRow& row = slow("MS0001");
    row.CasterAnimation = "";
    ASSERT_TRUE(useMonsterSkill(*caster, row));
    const auto plays = [this] { return caster->mDisplay->getArmature().current(); };
    run(0.4);
    EXPECT_EQ(plays(), "ChantL");
    run(0.2);
    EXPECT_EQ(plays(), "MoveL");
}

TEST_F(MonsterSkillTest, SplitsOnce) {
    MonsterSkillRow& row = copy("MS0203");
    row.CasterFrontEffect = "";
    const double rate = caster->vigour.rate;
    EXPECT_TRUE(useMonsterSkill(*caster, row));
    EXPECT_EQ(caster->life(), Life::Gone);
    std::vector<MapPoint> places;
    for (Monster& half : *battle->monsters) {
        places.push_back(half.getPosition());
        EXPECT_NEAR(half.vigour.rate, rate * 0.6, 1e-6);
        EXPECT_TRUE(half.mSkills.empty());
    }
    ASSERT_EQ(places.size(), 2u);
    EXPECT_NEAR(places[0].x - places[1].x, 2 * 0.28f * CELL, 0.01f);
}

TEST_F(MonsterSkillTest, CanBeBrokenOffAtAnyMoment) {
    const auto freeze = [](Monster& monster, Tower&) {
        monster.propertyChange({.kind = StatusKind::Freeze, .duration = 0.2}, AttackKind::Active);
    };
    const auto toss = [](Monster& monster, Tower&) { monster.bounce(50, AttackKind::Trigger); };
    const auto kill = [](Monster& monster, Tower&) { monster.remove(true); };
    const auto sell = [](Monster&, Tower& hero) { hero.disappear(); };
    const auto turn = [](Monster& monster, Tower&) {
        monster.mDisplay->playAnimation("Chant", Direction::Right, [] {});
    };
    const std::string effect = "Spray_Cast";
    write(tables().MonsterEffectCsv.at(effect).file(), {{"play", "onEffect"}});
    const struct {
        const char* what;
        double time; ///< the wind-up ends at 0.5, the cast strikes at 0.65 and ends at 0.8
        std::function<void(Monster&, Tower&)> breaks;
        bool late; ///< an effect on the caster gives it to the target, 0.15 s after the strike
        bool reaches;
    } cases[]{
        {"nothing happens", 0.3, [](Monster&, Tower&) {}, false, true},
        {"frozen in the wind-up", 0.3, freeze, false, false},
        {"frozen in the cast", 0.6, freeze, false, false},
        {"frozen after it", 0.7, freeze, false, true},
        {"tossed in the cast", 0.6, toss, false, false},
        {"dead in the wind-up", 0.3, kill, false, false},
        {"dead in the cast", 0.6, kill, false, false},
        {"dead before the effect strikes", 0.7, kill, true, false},
        {"frozen before the effect strikes", 0.7, freeze, true, true},
        {"no target left", 0.3, sell, false, false},
        {"the target goes in the cast", 0.6, sell, false, false},
        {"its body does something else", 0.6, turn, false, false},
    };
    for (const auto& [what, time, breaks, late, reaches] : cases) {
        const Ref<Tower> hero = &build();
        const Ref<Monster> monster = &send();
        monster->setAllPosition({280, 680});
        MonsterSkillRow& row = slow("MS1302");
        if (late) row.CasterFrontEffect = effect;
        ASSERT_TRUE(useMonsterSkill(*monster, row));
        run(time);
        breaks(*monster, *hero);
        run(0.9 - time);
        EXPECT_EQ(hero->buff.getIsStop(), reaches) << what;
        EXPECT_FALSE(hero->mLock) << what;
        EXPECT_FALSE(hero->alive() && hero->display.front->child(SURPRISE_MARK)) << what;
        run(0.3);
        EXPECT_EQ(monster->canMove() && monster->canUseSkill(), monster->alive()) << what;
        hero->disappear();
        monster->remove();
    }
}

TEST_F(MonsterSkillTest, EatsAnObstacleBesideIt) {
    lay(1, {{91, 98}}, {{85, "Level1_1x1ob1"}}).changeStatus(BattleStatus::Start);
    Block& block = *battle->map->getGrid(85)->getBlock();
    Monster& monster = place({280, 600});
    monster.beAttackByHurt(nullptr, AttackKind::Obstacle, monster.mMaxHp / 2, "");
    battle->focus->choose(block);
    const int gold = battle->gold;
    EXPECT_TRUE(useMonsterSkill(monster, slow("MS0601")));
    run(0.7);
    EXPECT_FALSE(battle->focus->target() || block.alive()) << "nobody can strike it on its way";
    run(0.5);
    EXPECT_FALSE(battle->map->getGrid(85)->getBlock());
    EXPECT_EQ(battle->gold, gold);
}
