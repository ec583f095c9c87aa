#include "tests/battle/KindField.h"

class KindBlueBerryTest : public KindField {
protected:
    Tower& seer(int level = 1) { return build(level, 85, hero(7)); }
};

TEST_F(KindBlueBerryTest, TheBeamStaysUntilNobodyIsInReach) {
    Tower& fighter = seer();
    Monster &first = stand(ROAD), &second = stand({ROAD.x + 60, ROAD.y});
    while (!fighter.kind->isAttacking()) steps(1);
    const double early = lost(first);
    seconds(1);
    EXPECT_GT(lost(first), early);
    EXPECT_EQ(lost(second), 0);
    battle->gamePause();
    const double held = lost(first);
    seconds(1);
    EXPECT_EQ(lost(first), held);
    battle->gameResume();

    first.setAllPosition({ROAD.x, 100});
    seconds(0.6);
    EXPECT_GT(lost(second), 0) << "without raising her staff again";
    second.setAllPosition({ROAD.x, 100});
    seconds(0.1);
    EXPECT_FALSE(fighter.kind->isAttacking());
    EXPECT_EQ(inFlight(), 0u);
}

TEST_F(KindBlueBerryTest, TheBeamEndsWithWhatStopsHer) {
    const std::pair<const char*, std::function<void(Tower&)>> ends[] = {
        {"stunned",
         [](Tower& her) {
             her.propertyChange({.kind = StatusKind::Stop, .duration = 9, .tag = "m"}, AttackKind::Basic);
         }},
        {"raised", [](Tower& her) { her.upGradeFree(); }},
        {"sold", [](Tower& her) { her.sell(); }},
        {"thrown", [](Tower& her) { her.beginThrow(); }},
        {"a cake",
         [](Tower& her) {
             her.propertyChange({.kind = StatusKind::Cake, .duration = 9, .tag = "m"}, AttackKind::Basic);
         }},
        {"over", [this](Tower&) { battle->gameOver(true); }},
    };
    for (const auto& [name, end] : ends) {
        Tower& fighter = seer();
        const Ref<Tower> held = &fighter;
        Monster& monster = stand(ROAD);
        while (!fighter.kind->isAttacking()) steps(1);
        end(fighter);
        seconds(0.1);
        const double before = lost(monster);
        EXPECT_FALSE(fighter.kind->isAttacking()) << name;
        seconds(0.3);
        EXPECT_EQ(lost(monster), before) << name;
        kill(monster);
        fighter.disappear();
    }
}

TEST_F(KindBlueBerryTest, SheSeesWhoHidesAroundHerFromTheSecondLevelOn) {
    Tower& fighter = seer();
    Monster &near = stand({ROAD.x + 180, ROAD.y}), &far = stand({ROAD.x + 190, ROAD.y});
    for (Monster* one : {&near, &far})
        one->propertyChange({.kind = StatusKind::Hide, .duration = 60}, AttackKind::Active);
    seconds(1);
    EXPECT_TRUE(near.stats().mIsHidden);
    fighter.upGradeFree();
    seconds(1);
    EXPECT_FALSE(near.stats().mIsHidden);
    EXPECT_TRUE(far.stats().mIsHidden);
}

TEST_F(KindBlueBerryTest, HerSightStaysWhereItBegan) {
    Tower& fighter = seer(2);
    fighter.setPosition({ROAD.x + 160, ROAD.y - 80}); // a cart carries her
    Monster &old = stand({ROAD.x - 120, ROAD.y}), &now = stand({ROAD.x + 240, ROAD.y});
    for (Monster* one : {&old, &now})
        one->propertyChange({.kind = StatusKind::Hide, .duration = 60}, AttackKind::Active);
    seconds(1);
    EXPECT_FALSE(old.stats().mIsHidden);
    EXPECT_TRUE(now.stats().mIsHidden);
}

TEST_F(KindBlueBerryTest, HerBeamFallsSilentWithTheScene) {
    std::filesystem::create_directories(folder / "music");
    writeFile(folder / "music/laser_hit.mp3", "");
    std::set<int> endless;
    engine().audio.onSound([&](int sound, const std::string& file, bool loop) {
        if (file.empty()) endless.erase(sound);
        if (loop) endless.insert(sound);
    });
    Tower& fighter = seer();
    stand(ROAD);
    while (!fighter.kind->isAttacking()) steps(1);
    EXPECT_EQ(endless.size(), 1u);
    engine().director.replace(makeLayer());
    steps(1);
    EXPECT_THAT(endless, testing::IsEmpty());
    engine().audio.onSound([](int, const std::string&, bool) {});
}

TEST_F(KindBlueBerryTest, SheStrikesWormsUnderTheGround) {
    Monster& worm = stand(ROAD, "M00210");
    build(3, 84);
    seconds(2);
    EXPECT_EQ(lost(worm), 0);
    seer();
    seconds(2);
    EXPECT_GT(lost(worm), 0);
}

TEST_F(KindBlueBerryTest, HerSkillHelpsTheTowersWhereItIsCast) {
    Tower &fighter = seer(3), &friendly = build(1, 52), &apart = build(1, 55);
    for (const MapPoint place : {friendly.getPosition(), MapPoint{40, 40}}) {
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill(place));
        seconds(1.2);
    }
    EXPECT_TRUE(friendly.buff.getIfIsDebuffed());
    EXPECT_FALSE(apart.buff.getIfIsDebuffed());
    EXPECT_TRUE(fighter.buff.getIfIsDebuffed()) << "herself where there is none";
}
