#include "src/battle/extras/Fever.h"

#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/SerialKill.h"
#include "tests/battle/TowerField.h"

class FeverTest : public TowerField {
protected:
    Fever& fever() { return *battle->fever; }
    void strike(Monster& monster, AttackKind kind = AttackKind::Basic) {
        monster.beAttacked({.attacker = tower.get(), .kind = kind});
    }
};

TEST_F(FeverTest, PointsMakeCharges) {
    struct Case {
        std::vector<double> added;
        double points;
        int charges;
    };
    for (const auto& [added, points, charges] : {Case{{99.5, 0.5}, 100, 0}, Case{{99.5, 0.5, 0.5}, 100.5, 1},
                                                 Case{{299.5, 10, 10}, 309.5, 3}, Case{{150, 300}, 300, 3}}) {
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        for (double each : added) fever().increase(each);
        EXPECT_DOUBLE_EQ(fever().points(), points);
        EXPECT_EQ(fever().number(), charges);
    }
}

TEST_F(FeverTest, EveryKillHeatsIt) {
    for (const char* id : {"M00001", "M00113"}) {
        const double before = fever().points();
        kill(place({200, 680}, id));
        EXPECT_GT(fever().points(), before) << id;
    }
}

TEST_F(FeverTest, AChargeBurnsAndDrivesTheTowers) {
    Tower& hero = build();
    const double before = hero.getCD(), burns = tables().globalCsv.at(1).FeverLastTime;
    fever().increase(250);
    tap(battle->hud->display->FeverButton.windowPosition());
    EXPECT_TRUE(fever().isRunning());
    EXPECT_DOUBLE_EQ(hero.getCD(), before / 2);
    EXPECT_DOUBLE_EQ(build(1, 86).getCD(), before / 2) << "built meanwhile";
    fever().increase(40); // ignored
    battle->gamePause();
    seconds(10);
    battle->gameResume();
    seconds(burns / 2);
    EXPECT_NEAR(fever().points(), 200, 1);
    fever().addFeverBonusTime(5); // burns nothing
    seconds(burns / 2 + 4.9);
    EXPECT_TRUE(fever().isRunning());
    seconds(0.2);
    EXPECT_FALSE(fever().isRunning());
    EXPECT_DOUBLE_EQ(hero.getCD(), before);
    EXPECT_DOUBLE_EQ(fever().points(), 150);
    EXPECT_EQ(fever().number(), 1);

    for (int i = 0; i < 2; ++i) tap(battle->hud->display->FeverButton.windowPosition()); // one is too many
    seconds(burns - 0.1);
    EXPECT_TRUE(fever().isRunning());
    seconds(0.2);
    EXPECT_FALSE(fever().isRunning());
    EXPECT_EQ(account().game.fever_use, 2);

    fever().increaseByValue(60);
    seconds(0.4);
    EXPECT_NEAR(fever().points(), 110, 1e-6);
    EXPECT_EQ(fever().number(), 1);
}

TEST_F(FeverTest, LightningJumpsToTwoMore) {
    addArt();
    Monster &struck = place({200, 680}), &second = place({300, 680}), &third = place({400, 680}),
            &fourth = place({420, 680}), &far = place({100, 100});
    const auto lost = [](const Monster& monster) { return monster.mMaxHp - monster.getHp(); };
    const auto strikeOften = [&] {
        for (int i = 0; i < 40; ++i) {
            strike(struck);
            seconds(0.1);
        }
        seconds(1);
    };
    strikeOften();
    EXPECT_EQ(lost(second), 0) << "without a fever";
    fever().addFeverBonusTime(60);
    tower->chances = {-1e6, 0};
    strikeOften();
    EXPECT_EQ(lost(second), 0) << "a miss";
    tower->chances = {1e6, 0};
    strikeOften();
    EXPECT_GT(lost(second), 0);
    EXPECT_NEAR(lost(third), lost(second), 1e-6);
    EXPECT_EQ(lost(fourth), 0);
    EXPECT_EQ(lost(far), 0);
}

TEST_F(FeverTest, ABlowThatKillsIsTheTowers) {
    fever().addFeverBonusTime(60);
    tower->attack = {1e9, 0};
    constexpr int KILLS = 30; // some of them with lightning
    for (int i = 0; i < KILLS; ++i) strike(place({200, 680}));
    EXPECT_DOUBLE_EQ(tower->gained, KILLS * tables().globalCsv.at(1).PowerKill);
}

TEST_F(FeverTest, LightningMayKillWhomTheTowerHits) {
    fever().addFeverBonusTime(60);
    tower->attack = {1, 0};
    int killed = 0;
    for (int i = 0; i < 60; ++i) {
        Monster& monster = place({200, 680}, "M00001", 1);
        monster.changeHp(1.1 - monster.getHp()); // neither the blow nor the lightning alone
        strike(monster);
        if (monster.life() == Life::Gone) ++killed;
        if (monster.alive()) monster.remove();
    }
    EXPECT_EQ(battle->streak->number(), killed);
}
