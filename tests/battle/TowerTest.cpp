#include "base/Json.h"
#include "src/battle/Fate.h"
#include "src/battle/extras/Fever.h"
#include "tests/battle/TowerField.h"

class TowerTest : public TowerField {
protected:
    /// What a bond makes of an attack.
    static double bond(const char* id) { return 1 + tables().fateCsv.at(id).Number[0] / 100; }
};

// --- Stats ---

TEST_F(TowerTest, WearsAndIsAsStrongAsItsBuildLevelSays) {
    const TowerRecord record = onion(7);
    const TowerRow& row = *record.csv;
    double attack = row.PAttack.at(7);
    for (int level = 1; level <= 3; ++level) {
        attack += record.mEquips[size_t(level) - 1].csv->PAttack.at(1);
        Tower& hero = build(level, 80 + level, record);
        EXPECT_DOUBLE_EQ(hero.stats().pAtt, attack) << level;
        EXPECT_DOUBLE_EQ(hero.stats().hit, record.calcHitLv(1) + 9500) << level;
        EXPECT_EQ(hero.stats().mAtt, 0);
        const TowerStats before = hero.stats();
        hero.refreshStats();
        EXPECT_EQ(hero.stats().pAtt, before.pAtt) << "nothing piles up";
    }
}

TEST_F(TowerTest, BondsAndBuffsChangeItsStatsInOrder) {
    TowerRecord record = onion();
    const double plain = build(1, 81, record).stats().pAtt;
    record.fateData = {1, 0, 1, 0, 0};
    Tower& hero = build(1, 82, record);
    const double bound = plain * bond("Fate1") * bond("Fate12");
    EXPECT_DOUBLE_EQ(hero.stats().pAtt, bound);

    const auto change = [&](StatusKind kind, double value, const char* tag, bool stacks) {
        hero.propertyChange({.kind = kind, .value = value, .duration = 1, .tag = tag, .stacks = stacks},
                            AttackKind::Trigger);
    };
    const double speed = hero.getCD();
    for (int i = 0; i < 4; ++i) change(StatusKind::PAttack, -0.1, "a", true); // three times at most
    for (int i = 0; i < 2; ++i) change(StatusKind::Speed, 1, "b", false);
    change(StatusKind::CritRate, 5, "b", false); // the tag is taken
    EXPECT_DOUBLE_EQ(hero.stats().pAtt, bound * 0.7);
    EXPECT_DOUBLE_EQ(hero.getCD(), speed / 2);
    EXPECT_DOUBLE_EQ(hero.getPlaySlow(), hero.csv().AtkTime / (hero.getCD() - 0.1));
    hero.buff.disperseDebuff("");
    EXPECT_DOUBLE_EQ(hero.stats().pAtt, bound);
    seconds(0.9);
    EXPECT_DOUBLE_EQ(hero.getCD(), speed / 2);
    seconds(0.2);
    EXPECT_DOUBLE_EQ(hero.getCD(), speed);
    EXPECT_FALSE(hero.buff.getIfIsDebuffed());
}

TEST_F(TowerTest, StatusesOfAKindShowOneAfterTheOther) {
    addArt();
    Tower& hero = build();
    const size_t bare = hero.display.front->children().size();
    const auto signs = [&] { return hero.display.front->children().size() - bare; };
    const auto stun = [&](double time, const char* tag, const char* effect) {
        hero.propertyChange(
            {.kind = StatusKind::Stop, .value = -1, .duration = time, .tag = tag, .effect = effect},
            AttackKind::Trigger);
    };
    stun(1, "bear", "Stun_Hit");
    stun(3, "knight", "Stun02_Tower");
    stun(2, "ghost", "Stun_Hit");
    for (const size_t shown : {1, 1, 1, 0}) {
        EXPECT_EQ(signs(), shown);
        EXPECT_EQ(hero.buff.getIsStop(), bool(shown));
        seconds(1.1);
    }
}

TEST_F(TowerTest, ABondOfItsPlayerHelpsFromTheNextLevelOn) {
    account().player.initTower(*parseJson(R"({"hero": [{"id": "7", "no": "T0101", "equipment": []}],
                                               "select": [{"id": "7", "pos": 1}]})"));
    const TowerRecord& owned = account().player.towers.at("7");
    Tower& hero = build(1, 82, owned);
    const double plain = build(2, 83, owned).stats().pAtt;
    account().player.updateFate(Json{"Fate11", "Fate1"});
    hero.upGradeFree();
    EXPECT_DOUBLE_EQ(hero.stats().pAtt, plain * bond("Fate1"));
}

TEST_F(TowerTest, BondsOfAnArmyEndAtTheFirstThatIsNotActive) {
    const TowerRow& lord = tables().TowerCsv.at("T0101"); // Fate1, Fate11, Fate12
    const auto bonds = [&](const std::set<std::string>& active) {
        std::vector<std::string> ids;
        for (const FateRow* bond : armyBonds(lord, active)) ids.push_back(bond->ID);
        return ids;
    };
    EXPECT_THAT(bonds({"Fate11", "Fate12"}), testing::ElementsAre());
    EXPECT_THAT(bonds({"Fate1", "Fate12", "Fate2"}), testing::ElementsAre("Fate1"));
    EXPECT_THAT(bonds({"Fate1", "Fate11", "Fate12"}), testing::ElementsAre("Fate1", "Fate11", "Fate12"));
}

// --- Facing ---

TEST_F(TowerTest, TurnsToOneOfTwelveDirections) {
    Tower& hero = build(1, 55);
    struct Case {
        float x, y;
        int direction;
        std::array<const char*, 4> endings; ///< by mode
        bool right;
    };
    for (const auto& [x, y, direction, endings, right] : {
             Case{0, 10, 7, {"", "_LT", "_LT", "_T"}, true}, Case{-1, 10, 1, {"", "_LT", "_LT", "_T"}, false},
             Case{-10, 10, 2, {"", "_LT", "_LT", "_LT"}, false}, Case{-10, 0, 3, {"", "_LT", "", ""}, false},
             Case{-10, -1, 4, {"", "_LB", "", ""}, false},
             Case{-10, -10, 5, {"", "_LB", "_LB", "_LB"}, false},
             Case{-1, -10, 6, {"", "_LB", "_LB", "_B"}, false},
             Case{10, 10, 8, {"", "_LT", "_LT", "_LT"}, true}, Case{10, 1, 9, {"", "_LT", "", ""}, true},
             Case{10, 0, 10, {"", "_LB", "", ""}, true}, Case{10, -10, 11, {"", "_LB", "_LB", "_LB"}, true},
             Case{0, -10, 12, {"", "_LB", "_LB", "_B"}, true},
             Case{0, 0, 10, {"", "_LB", "", ""}, true}, // its own place
         }) {
        SCOPED_TRACE(text(x, ", ", y));
        hero.judgeRotationFlag(hero.getPosition() + MapPoint{x, y});
        EXPECT_EQ(hero.rotationFlag, direction);
        for (int mode = 0; mode < 4; ++mode) EXPECT_EQ(hero.judgeAnimationDirection(mode), endings[mode]);
        EXPECT_EQ(hero.node->scaleX() < 0, right);
    }
    EXPECT_EQ(build(1, 71).rotationFlag, 12) << "those at the left edge look into the field";
}

// --- Targets ---

TEST_F(TowerTest, LooksWhereItTurnsWhileItGrows) {
    Tower& hero = build(3);
    hero.propertyChange({.kind = StatusKind::Big, .duration = 9, .tag = "big"}, AttackKind::Basic);
    steps(5);
    hero.turnTo(hero.getPosition() + MapPoint{CELL, 0});
    seconds(1);
    EXPECT_FLOAT_EQ(hero.node->scaleX(), -1.15f);
}

TEST_F(TowerTest, ChoosesWhomToStrike) {
    // The onion reaches 120 points, 136 with its trigger skill, and only what is on the ground.
    Tower& hero = build(2);
    const MapPoint here = hero.getPosition();
    // Its place is that of the middle of its body.
    const auto placeAt = [&](float x, const char* id = "M00001") -> Monster& {
        Monster& monster = place(here, id);
        monster.setAllPosition(here + (here - monster.getDisplayPosition()) + MapPoint{x, 0});
        return monster;
    };
    Monster &ghost = placeAt(10), &far = placeAt(121), &first = placeAt(119), &near = placeAt(5),
            &worm = placeAt(0, "M00210");
    ghost.propertyChange({.kind = StatusKind::Hide, .duration = 99}, AttackKind::Active);
    const auto chosen = [&] {
        const auto skill = hero.findTargetForAttack();
        return std::pair(skill, skill ? hero.getTarget() : nullptr);
    };
    using testing::Pair;
    EXPECT_THAT(chosen(), Pair(AttackKind::Basic, &first))
        << "the first that it sees within reach, not the nearest";
    battle->focus->choose(near);
    EXPECT_THAT(chosen(), Pair(AttackKind::Basic, &near)) << "the player's choice goes first";
    battle->focus->choose(far);
    EXPECT_THAT(chosen(), Pair(AttackKind::Basic, &near)) << "then the target that it has";
    battle->focus->choose(worm);
    EXPECT_THAT(chosen(), Pair(AttackKind::Basic, &near)) << "it cannot see under the ground";
    battle->focus->lose(worm);
    hero.skill(AttackKind::Trigger).mTriggerCount = hero.skill(AttackKind::Trigger).csv.TriggerTimes;
    hero.setTarget(nullptr);
    EXPECT_THAT(chosen(), Pair(AttackKind::Trigger, &far)) << "its trigger skill reaches further";
    kill(far);
    kill(first);
    kill(near);
    EXPECT_THAT(chosen(), Pair(std::nullopt, nullptr));
}

TEST_F(TowerTest, SomeoneBesideAFallenTargetTakesItsPlace) {
    Tower& hero = build();
    Monster &target = place({300, 700}), &beside = place({360, 700}), &away = place({400, 700});
    ASSERT_TRUE(hero.findTargetForAttack());
    ASSERT_EQ(hero.getTarget(), &target);
    EXPECT_TRUE(hero.judgeTargetExist(false));
    kill(target);
    EXPECT_TRUE(hero.judgeTargetExist(false));
    EXPECT_EQ(hero.getTarget(), &beside);
    kill(beside);
    away.moveup(1, 50);
    EXPECT_FALSE(hero.judgeTargetExist(false)) << "in the air";
    EXPECT_TRUE(away.alive());
}

// --- Attacks and power ---

TEST_F(TowerTest, StrikesAtItsPaceAndSmitesAfterSix) {
    Tower& hero = build(3);
    Monster& monster = place({280, 740});
    const double pace = hero.getCD();
    std::vector<double> pauses; ///< between two strikes, each of which gives power
    int stunned = 0;            ///< at this strike
    for (double power = 0, last = 0, now = 0; now < 9 * pace; now += 1 / 60.0) {
        steps(1);
        if (!stunned && monster.buffExist(StatusKind::Dizzy)) stunned = int(pauses.size());
        if (hero.getNowPower() == power) continue;
        EXPECT_EQ(hero.getNowPower(), power + 2);
        power = hero.getNowPower();
        pauses.push_back(now - std::exchange(last, now));
    }
    // The smite takes the turn of a seventh attack, which follows at once.
    EXPECT_EQ(stunned, 6);
    ASSERT_GE(pauses.size(), 9u);
    for (size_t i = 1; i < pauses.size(); ++i) EXPECT_NEAR(pauses[i], i == 7 ? 0.3 : pace, 0.1) << i;
}

TEST_F(TowerTest, StandsStillWhileTheBattleDoes) {
    Tower& hero = build();
    Monster& monster = place({280, 740});
    battle->gamePause();
    seconds(2);
    EXPECT_EQ(monster.getHp(), monster.mMaxHp);
    battle->gameResume();
    hero.propertyChange({.kind = StatusKind::Stop, .value = -1, .duration = 1, .tag = "stun"},
                        AttackKind::Basic);
    seconds(0.9);
    EXPECT_EQ(monster.getHp(), monster.mMaxHp);
    seconds(3);
    EXPECT_LT(monster.getHp(), monster.mMaxHp);
}

TEST_F(TowerTest, PowerIsForTheLastBuildLevelAndForOneCast) {
    Tower &young = build(2, 82), &hero = build(3, 84);
    fillPower(young);
    EXPECT_EQ(young.getNowPower(), 0);
    const MapPoint aim{300, 740};
    EXPECT_FALSE(hero.useSkill(aim)) << "without power";
    fillPower(hero);
    for (const StatusKind silence : {StatusKind::Stop, StatusKind::NoSkill}) {
        hero.propertyChange({.kind = silence, .value = -1, .duration = 9, .tag = "s"}, AttackKind::Basic);
        EXPECT_FALSE(hero.useSkill(aim)) << wordOf(silence);
        hero.buff.disperseDebuff("");
    }
    place(aim);
    const double fever = battle->fever->points();
    EXPECT_TRUE(hero.useSkill(aim));
    EXPECT_GT(battle->fever->points(), fever);
    EXPECT_FALSE(hero.useSkill(aim));
    EXPECT_EQ(hero.getNowPower(), 0);
    EXPECT_FALSE(hero.beSelected());
    seconds(1);
    EXPECT_TRUE(hero.beSelected()) << "the cast is over";
    EXPECT_EQ(account().game.tower("T0101").use_skill, 1);
}

TEST_F(TowerTest, HandoutsOfPowerFillABar) {
    Tower &young = build(2, 82), &hero = build(3, 84);
    battle->towers->addPowerToTowers(50, AttackType::Magic);
    seconds(1);
    EXPECT_EQ(hero.getNowPower(), 0);
    battle->towers->addPowerToTowers(50, AttackType::Physical);
    seconds(0.4);
    EXPECT_GT(hero.getNowPower(), 20);
    battle->towers->addPowerToTowers(30);
    seconds(1);
    EXPECT_NEAR(hero.getNowPower(), 80, 1e-6);
    EXPECT_EQ(young.getNowPower(), 0);
}

// --- Gold ---

TEST_F(TowerTest, PricesAreRoundedUpExactly) {
    Grid grid(1, 2, GridType::Build);
    for (const auto& [price, percent, result] : {std::tuple{70, 100, 70},
                                                 {100, 55, 55},
                                                 {180, 55, 99},
                                                 {340, 55, 187},
                                                 {97, 55, 54},
                                                 {70, 90, 63},
                                                 {42, 80, 34},
                                                 {120, 70, 84}}) {
        grid.pricePercent = percent;
        EXPECT_EQ(TowerMng::priceOn(grid, price), result) << price << " * " << percent;
    }
}

TEST_F(TowerTest, IsRaisedAndSoldForGold) {
    battle->map->getGrid(82)->pricePercent = 50;
    for (const int cell : {82, 84}) {
        const int share = cell == 82 ? 50 : 100;
        Tower& hero = build(1, cell);
        const auto cost = [&](int price) { return (price * share + 99) / 100; };
        const int first = cost(hero.csv().Upgrade1), second = cost(hero.csv().Upgrade2);
        battle->gold = first - 1;
        EXPECT_FALSE(hero.upGrade());
        battle->gold = first + second;
        EXPECT_TRUE(hero.upGrade());
        EXPECT_TRUE(hero.upGrade()) << "before the first has been shown";
        EXPECT_FALSE(hero.upGrade());
        EXPECT_EQ(battle->gold, 0);
        EXPECT_EQ(hero.getLevel(), 3);
        seconds(0.5);
        const int worth = (hero.csv().NormalPrice + first + second) * 4 / 5;
        hero.sell();
        hero.sell();
        EXPECT_EQ(battle->gold, cost(worth));
        EXPECT_FALSE(hero.upGrade() || hero.beSelected() || hero.beginThrow());
        EXPECT_EQ(battle->towers->towers.size(), 1u);
        seconds(0.5);
        EXPECT_TRUE(battle->towers->towers.empty());
        EXPECT_EQ(battle->map->getGrid(cell)->type, GridType::Build);
    }
}

TEST_F(TowerTest, FreeLevelsCountForTheSale) {
    Tower& hero = build();
    hero.upGradeFree(5);
    EXPECT_EQ(hero.getLevel(), 3);
    const TowerRow& row = hero.csv();
    EXPECT_EQ(hero.getSellPrice(), (row.NormalPrice + row.Upgrade1 + row.Upgrade2) * 4 / 5);
    EXPECT_EQ(build(3, 82).getSellPrice(), hero.getSellPrice()) << "one that was given away at this level";
}

TEST_F(TowerTest, SaysThatItCanBeRaised) {
    Tower& hero = build();
    battle->gold = hero.getUpgradePrice() - 1;
    steps(1);
    const auto marked = [&] { return bool(hero.display.front->child(CAN_UPGRADE_MARK)); };
    EXPECT_FALSE(marked());
    ++battle->gold;
    steps(1);
    EXPECT_TRUE(marked());
    battle->gold = 0;
    steps(1);
    EXPECT_FALSE(marked());
}

// --- What happens to it ---

TEST_F(TowerTest, ACakeDoesNothingForAWhile) {
    Tower& hero = build(3);
    Monster& monster = place({280, 740});
    fillPower(hero);
    ASSERT_TRUE(hero.useSkill({280, 740}));
    steps(2);
    hero.propertyChange({.kind = StatusKind::Cake, .duration = 2, .tag = "witch"}, AttackKind::Basic);
    battle->gold = 1000;
    fillPower(hero);
    EXPECT_FALSE(hero.upGrade() || hero.useSkill({280, 740}));
    const double hp = monster.getHp();
    seconds(1.8);
    EXPECT_TRUE(hero.getTransfiguration());
    EXPECT_EQ(monster.getHp(), hp);
    seconds(1);
    EXPECT_FALSE(hero.getTransfiguration());
    EXPECT_LT(monster.getHp(), hp);
}

TEST_F(TowerTest, ACakeThatIsBewitchedAgainIsOneCake) {
    addArt();
    Tower& hero = build();
    for (const double pause : {0.0, 1.0, 1.0}) {
        hero.propertyChange({.kind = StatusKind::Cake, .duration = 2, .tag = "witch"}, AttackKind::Basic);
        seconds(pause);
    }
    EXPECT_TRUE(hero.display.front->child(CAKE));
    seconds(2);
    EXPECT_FALSE(hero.getTransfiguration());
    EXPECT_FALSE(hero.display.front->child(CAKE));
}

TEST_F(TowerTest, OnceTakenItIsGone) {
    Tower& hero = build();
    const Ref<Tower> held = &hero;
    hero.propertyChange({.kind = StatusKind::Immunity, .duration = 0.05, .tag = "i"}, AttackKind::Basic);
    EXPECT_FALSE(hero.beginThrow());
    seconds(0.2);
    battle->gold = 1000;
    hero.upGrade(); // its effect ends after the throw has begun
    EXPECT_TRUE(hero.beginThrow());
    EXPECT_FALSE(hero.beginThrow());
    Monster& monster = place({280, 740});
    seconds(2);
    EXPECT_EQ(monster.getHp(), monster.mMaxHp);

    // A lever has carried it away from where it was built.
    battle->map->getGrid(84)->setTower(nullptr);
    Tower& other = build(1, 84);
    battle->map->getGrid(82)->setTower(&hero);
    hero.disappear();
    hero.disappear();
    EXPECT_EQ(battle->map->getGrid(84)->getTower(), &other);
    EXPECT_EQ(battle->map->getGrid(82)->getTower(), nullptr);
    EXPECT_THAT(battle->towers->towers, testing::ElementsAre(Ref(&other)));
}

TEST_F(TowerTest, ShinesThroughWhoHidesItsFace) {
    write(tables().MonsterCsv.at("M00001").ModelFile, {{"MoveL", "", true}});
    const MapPoint face = build().getGrid().getPosition();
    const auto opacity = [&](float below) {
        const Monster& monster = place(face - MapPoint{0, below});
        seconds(0.5);
        return monster.mDisplay->getArmature().opacity();
    };
    EXPECT_LT(opacity(10), 255);
    EXPECT_EQ(opacity(80), 255) << "it hides only the feet";
}

TEST_F(TowerTest, RestsWhenTheBattleIsOver) {
    Tower& hero = build(3);
    Monster& monster = place({280, 740});
    battle->gameOver(false);
    fillPower(hero);
    seconds(2);
    EXPECT_EQ(monster.getHp(), monster.mMaxHp);
    EXPECT_EQ(battle->towers->towers.size(), 1u) << "it is counted in the report";
}

TEST_F(TowerTest, OnlyWhoStandsIsGladOfTheWin) {
    Tower &cake = build(1, 82), &sold = build(1, 84);
    cake.propertyChange({.kind = StatusKind::Cake, .duration = 9, .tag = "witch"}, AttackKind::Basic);
    sold.sell();
    battle->gameOver(true);
    EXPECT_TRUE(cake.display.armature().visible());
    EXPECT_EQ(cake.display.armature().current(), "FocusOn");
    seconds(1);
    EXPECT_THAT(battle->towers->towers, testing::ElementsAre(Ref(&cake)));
}
