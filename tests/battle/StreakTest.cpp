#include "base/Json.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/extras/SerialKill.h"
#include "src/battle/extras/SerialKillBonus.h"
#include "src/battle/extras/ToolManager.h"
#include "src/battle/gifts/ItemBlock.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "tests/account/Levels.h"
#include "tests/battle/TowerField.h"

class StreakTest : public TowerField {
protected:
    void SetUp() override {
        TowerField::SetUp();
        addArt();
        engine().frames.load("ui/killnumber.plist"); // thousands are shown
        account().player.initTower(*parseJson(
            R"({"hero": [{"id": "1", "no": "T0101", "equipment": []}], "select": [{"id": "1", "pos": 1}]})"));
    }
    void kill(int times) {
        for (int i = 0; i < times; ++i) battle->kills->fallen();
    }
    size_t gifts() { return battle->gifts->layer->children().size(); }
};

TEST_F(StreakTest, RunsThroughAllStages) {
    winLevel(29);
    int count = 0;
    size_t fallen = 0;
    const auto killTo = [&](int number) {
        for (; count < number; ++count) {
            kill(1);
            fallen += gifts();
            battle->gifts->clear();
        }
    };
    struct Case {
        int kills;
        double factor;
        size_t gifts;
    };
    for (const auto& [kills, factor, drops] :
         {Case{9, 1, 0}, Case{10, 1.5, 0}, Case{20, 2, 1}, Case{40, 3, 2}, Case{70, 4.5, 3}, Case{100, 6, 4},
          Case{150, 7, 5}, Case{200, 8.5, 6}, Case{250, 8.5, 7}, Case{9499, 20.5, 191}, Case{9500, 21, 192},
          Case{10100, 21, 204}}) {
        killTo(kills);
        EXPECT_EQ(battle->streak->bonus(), factor) << kills;
        EXPECT_EQ(fallen, drops) << kills;
    }
    EXPECT_EQ(battle->streak->number(), 9999);
    EXPECT_EQ(account().game.con_kill, 9999);
    seconds(6.9);
    EXPECT_EQ(battle->streak->number(), 9999);
    seconds(0.2);
    EXPECT_EQ(battle->streak->number(), 0);
    EXPECT_EQ(battle->streak->bonus(), 1);
}

TEST_F(StreakTest, EveryEndCountsOnce) {
    Monster& struck = place({200, 680});
    tower->attack = {1e9, 0};
    struck.beAttacked({.attacker = tower.get(), .kind = AttackKind::Basic});
    place({200, 680}).changeHp(-1e9); // of a burn
    place({200, 680}).die(1);         // flies off
    EXPECT_EQ(battle->streak->number(), 3);
    place({200, 680}).remove(); // gets away
    EXPECT_EQ(battle->streak->number(), 3);

    kill(7);
    const int before = battle->score;
    const auto score = [&] {
        const int now = battle->score;
        place({200, 680}).changeHp(-1e9);
        return battle->score - now;
    };
    const int raised = score();
    battle->terminal->onHurt(1);
    EXPECT_EQ(battle->streak->number(), 0);
    EXPECT_EQ(raised, int(score() * 1.5));
    EXPECT_GT(before, 0);
}

TEST_F(StreakTest, AwardsAreForSpecialRuns) {
    using enum AttackKind;
    const auto monster = SerialKillBonus::Monster, obstacle = SerialKillBonus::Obstacle;
    struct Case {
        const char* what;
        SerialKillBonus::Unit unit;
        AttackKind kind;
        int kills;
        double pause; ///< between two of them
        bool inFever;
        int score;
    };
    for (const auto& [what, unit, kind, kills, pause, inFever, score] :
         {Case{"by skills", monster, Active, 7, 0, false, 900},
          Case{"too few", monster, Active, 4, 0, false, 0},
          Case{"too slow", monster, Active, 8, 1.3, false, 0},
          Case{"by traps", monster, Obstacle, 5, 0, false, 500},
          Case{"by bombs", monster, Tool, 5, 0, false, 500},
          Case{"by attacks", monster, Trigger, 30, 0, false, 0},
          Case{"in a fever", monster, Basic, 24, 0, true, 4200},
          Case{"obstacles", obstacle, Basic, 3, 2, false, 500},
          Case{"obstacles by skills", obstacle, Active, 5, 6, false, 500},
          Case{"skills in all", monster, Active, 50, 1.3, false, 2000}}) {
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        if (inFever) battle->fever->addFeverBonusTime(2);
        for (int i = 0; i < kills; ++i) {
            if (i && pause > 0) seconds(pause);
            battle->awards->kill(unit, kind);
        }
        seconds(3);
        EXPECT_EQ(battle->score, score) << what;
    }
}

TEST_F(StreakTest, ALeakBreaksASpecialRun) {
    for (const bool leaks : {false, true}) {
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        for (int i = 0; i < 8; ++i) {
            if (leaks && i == 4) battle->terminal->onHurt(1);
            battle->awards->kill(SerialKillBonus::Monster, AttackKind::Active);
        }
        seconds(3);
        EXPECT_EQ(battle->score > 0, !leaks);
    }
}

TEST_F(StreakTest, TheBattleEndsInTheMiddleOfEverything) {
    addArt();
    for (const bool win : {true, false}) {
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        Tower& hero = build(2);
        for (int i = 0; i < 60; ++i) place({float(20 + 10 * i), 680});
        kill(40);
        battle->fever->increase(300);
        battle->fever->clickFeverButton();
        battle->fever->increaseByNextWave(50);
        battle->tools->useToolFree(ToolManager::Slow);
        battle->tools->useToolFree(ToolManager::Freeze);
        ItemBlock& held = *battle->gifts->createItemBlockById("Supply002");
        battle->gifts->createItemBlockById("DragZoppy01");
        seconds(2);
        engine().touches.began(1, held.position());
        engine().touches.moved(1, hero.getPosition().inWindow());
        for (int i = 0; i < 20; ++i) battle->awards->kill(SerialKillBonus::Monster, AttackKind::Active);
        for (Monster& monster : *battle->monsters)
            monster.beAttacked({.attacker = tower.get(), .kind = AttackKind::Basic});
        battle->gifts->createItemBlockById("DragZoppy01")->began(); // its beam arrives after the end
        battle->gameOver(win);
        const int score = battle->score;
        engine().touches.ended(1, hero.getPosition().inWindow());
        kill(30);
        seconds(5);
        EXPECT_EQ(hero.getLevel(), 2);
        EXPECT_EQ(gifts(), 0u);
        EXPECT_EQ(battle->score, score);
        EXPECT_EQ(battle->streak->number(), 0);
        EXPECT_EQ(battle->fever->points(), 0);
        EXPECT_FALSE(battle->fever->isRunning() || battle->monsters->mSlowTool);
        EXPECT_FALSE(engine().halted());
    }
}
