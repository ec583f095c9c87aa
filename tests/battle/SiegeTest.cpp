#include "src/battle/extras/DieCountDown.h"
#include "src/battle/extras/ToolManager.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/obstacles/BlockMng.h"
#include "tables/Tables.h"
#include "tests/battle/MonsterField.h"

using testing::ElementsAre;

/// Levels whose paths begin at fortresses.
class SiegeTest : public MonsterField {
protected:
    void SetUp() override {
        MonsterField::SetUp();
        addArt();
    }

    Fortress& fortress(int path) { return *battle->waves->fortresses.at(size_t(path) - 1); }
    void raze(int path) { fortress(path).beAttackByHurt(nullptr, AttackKind::Trigger, 1e9, ""); }
    /// A castle that has fallen, with one monster left.
    Monster& endSiege(const std::string& last) {
        build(10).startGame();
        Monster& monster = send(last);
        monster.stopMoving();
        raze(1);
        return monster;
    }
    bool isWon() const {
        EXPECT_TRUE(battle->isOver());
        return battle->terminal->goals()[0].figure->current().starts_with("Run_");
    }
    /// Lets the battle run for so long, or until it is over. Nobody gets far; the answer is the paths that
    /// they came from.
    std::set<int> watch(double time) {
        std::set<int> paths;
        for (int i = 0; i < std::lround(time * 60) && !battle->isOver(); ++i) {
            steps(1);
            for (Monster& monster : *battle->monsters) {
                paths.insert(monster.way.mPath);
                kill(monster);
            }
        }
        return paths;
    }
};

TEST_F(SiegeTest, ACastleFallsFromTheLastPathToTheFirst) {
    build(30).startGame();
    std::set<int> open;
    for (int path = 3; path >= 1; --path) {
        SCOPED_TRACE(path);
        open.insert(path);
        EXPECT_EQ(watch(20), open) << "fallen ones still let monsters out";
        for (int each = 1; each <= 3; ++each) EXPECT_EQ(fortress(each).alive(), each == path) << each;
        EXPECT_TRUE(battle->focus->choose(fortress(path)));
        if (path == 1) break;
        raze(path);
        EXPECT_FALSE(battle->focus->target());
        EXPECT_FALSE(fortress(path - 1).alive()) << "its shield stands until it is awake";
    }
    Monster& last = send();
    last.stopMoving();
    raze(1);
    seconds(10);
    EXPECT_FALSE(battle->isOver());
    EXPECT_EQ(battle->monsters->mNormalNumber, 1) << "nobody else comes";
    kill(last);
    seconds(3);
    EXPECT_TRUE(battle->isOver());
    EXPECT_EQ(battle->terminal->HP, battle->level.runOut);
}

TEST_F(SiegeTest, AnEarlyFallWakesTheNextFortress) {
    build(21).startGame();
    steps(1);
    raze(2);
    EXPECT_EQ(watch(20), (std::set{1, 2}));
    EXPECT_TRUE(fortress(1).alive());
    raze(1);
    watch(3);
    EXPECT_TRUE(battle->isOver());
}

TEST_F(SiegeTest, ACastleIsWonOnceTheLastMonsterIsGone) {
    for (const char* last : {"M00001", "M00113"}) { // the boss takes his time to die, and the clock runs on
        SCOPED_TRACE(last);
        const Ref<Monster> monster(&endSiege(last));
        battle->clock->count = 1;
        steps(59);
        kill(*monster);
        EXPECT_FALSE(battle->isOver());
        steps(1);
        EXPECT_EQ(isWon(), !monster->isBoss());
    }
    for (const int life : {1, 2}) {
        SCOPED_TRACE(life);
        Monster& last = endSiege("M00001");
        battle->terminal->HP = life;
        last.leak();
        steps(1);
        EXPECT_EQ(isWon(), life > 1);
    }
}

TEST_F(SiegeTest, ACastleHoldsBackAndRests) {
    build(10).startGame();
    std::vector<double> arrivals;
    int known = 0;
    for (int step = 0; step < 60 * 300 && arrivals.size() < 52; ++step) {
        steps(1);
        int count = 0;
        for (Monster& monster : *battle->monsters) {
            monster.stopMoving();
            if (++count > known) arrivals.push_back(step / 60.0);
        }
        known = count;
        if (step != 60 * 200) continue;
        EXPECT_EQ(arrivals.size(), 40u);
        for (Monster& monster : *battle->monsters) kill(monster);
        while (!battle->monsters->hasNoMonsters()) steps(1);
        known = 0;
    }
    ASSERT_EQ(arrivals.size(), 52u);
    EXPECT_GE(arrivals[50] - arrivals[49], 3) << "after the fiftieth";
    EXPECT_LT(arrivals[49] - arrivals[48], 3);
}

TEST_F(SiegeTest, ABossComesAfterHisWarningOrFromTheNextFortressAtOnce) {
    /// Seconds from the warning until he comes, and his path.
    const auto awaitBoss = [this] {
        double warned = 0;
        for (double time = 0; time < 300; time += 1 / 60.0) {
            steps(1);
            if (!warned && battle->waves->state().bossWarnings) warned = time;
            for (Monster& monster : *battle->monsters) {
                if (monster.isBoss()) return std::pair(time - warned, monster.way.mPath);
                kill(monster);
            }
        }
        return std::pair(300., 0);
    };
    std::set<int> paths;
    for (const int level : {9, 19, 29, 39, 49, 59, 69, 79, 89}) {
        build(level).startGame();
        const auto [after, path] = awaitBoss();
        EXPECT_NEAR(after, path == 1 ? 3 : 0, 0.05) << level << " from path " << path;
        paths.insert(path);
    }
    EXPECT_GT(paths.size(), 1u);

    build(2021).startGame();
    steps(1);
    raze(2);
    EXPECT_THAT(awaitBoss(), testing::Pair(testing::Lt(0.05), 1)) << "a fallen one still has its turn";
}

TEST_F(SiegeTest, AnEscortWakesTheFortressesOnItsWay) {
    build(9).startGame();
    std::vector<int> woken;
    while (!battle->isOver() && woken.size() < 100) {
        for (const int path : watch(1))
            if (!std::ranges::count(woken, path)) woken.push_back(path);
        for (const Ref<Fortress>& each : battle->waves->fortresses) EXPECT_FALSE(each->alive());
    }
    EXPECT_THAT(woken, ElementsAre(1, 2, 3));
    EXPECT_EQ(battle->terminal->HP, battle->level.runOut);
}

TEST_F(SiegeTest, AnEndlessRunGrowsFromWaveToWave) {
    build({.level = 10001, .germ = 7, .cnt = 3}).startGame();
    std::map<int, std::vector<MonsterType>> waves;
    std::map<int, std::set<int>> paths; ///< by the path that was open last
    std::set<int> known;
    for (int step = 0; battle->waves->state().current <= 12; ++step) {
        ASSERT_LT(step, 60 * 400);
        const int wave = battle->waves->state().current;
        steps(1);
        for (Monster& monster : *battle->monsters) {
            if (!known.insert(monster.UUID).second) continue;
            waves[wave].push_back(monster.csv.Type);
            paths[step < 60 * 120 ? 3 : step < 60 * 240 ? 2 : 1].insert(monster.way.mPath);
            kill(monster);
        }
    }
    for (int wave = 1; wave <= 12; ++wave) {
        SCOPED_TRACE(wave);
        EXPECT_GE(waves[wave].size(), 20u) << "some split";
        EXPECT_EQ(waves[wave][0] == MonsterType::Boss, wave % 3 == 0);
        EXPECT_LE(std::ranges::count(waves[wave], MonsterType::Elite), 2);
    }
    EXPECT_EQ(paths, (std::map<int, std::set<int>>{{3, {3}}, {2, {2, 3}}, {1, {1, 2, 3}}}));
    EXPECT_EQ(battle->waves->getBlockLevel(), 5 + 12 * 13 / 2);
    EXPECT_EQ(battle->drops->collected(), 3) << "no more chests than the server allows";
    battle->terminal->onHurt(100);
    seconds(1);
    EXPECT_TRUE(battle->isOver());
}

TEST_F(SiegeTest, NothingDelaysThePathsOfAnEndlessRun) {
    build({.level = 10001}).startGame();
    battle->tools->useToolFree(ToolManager::Slow);
    watch(119.5);
    EXPECT_FALSE(fortress(2).isWoken());
    watch(1);
    EXPECT_TRUE(fortress(2).isWoken());
    EXPECT_FALSE(fortress(1).isWoken());
}
