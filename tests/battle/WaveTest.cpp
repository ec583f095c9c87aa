#include "base/Json.h"
#include "src/account/PlayerAccount.h"
#include "tests/account/Levels.h"
#include "tests/battle/MonsterField.h"

using testing::ElementsAre;

class WaveTest : public MonsterField {
protected:
    struct Arrival {
        double time;
        std::string id;
    };
    /// Lets the battle run for so long, or until it is over; each monster lives for half a second.
    std::vector<Arrival> watch(double time) {
        std::vector<Arrival> arrivals;
        for (int i = 0; i < std::lround(time * 60) && !battle->isOver(); ++i) {
            steps(1);
            ++mStep;
            for (Monster& monster : *battle->monsters) {
                const auto [born, isNew] = mBorn.try_emplace(monster.UUID, mStep);
                if (isNew) arrivals.push_back({i / 60.0, monster.csv.ID});
                if (mStep == born->second + 30) kill(monster);
            }
        }
        return arrivals;
    }

private:
    int mStep = 0;
    std::map<int, int> mBorn; ///< steps
};

TEST_F(WaveTest, WavesFollowEachOtherUntilTheBattleIsWon) {
    build(1).startGame();
    const std::vector<Arrival> arrivals = watch(120);
    // A wave begins 3 s after the last monster has died.
    const std::vector<WaveMonster> expected = waveMonsters(tables().WaveCsv.find(1), 3.5);
    ASSERT_EQ(arrivals.size(), expected.size());
    double time = 0;
    for (size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(arrivals[i].time, time += expected[i].delay, 0.1) << i;
    EXPECT_TRUE(battle->isOver());
    EXPECT_EQ(battle->terminal->HP, battle->level.runOut);
}

TEST_F(WaveTest, TheNextWaveCanBeCalledForGold) {
    struct Case {
        double after; ///< times the pause between two monsters
        int gold;
    };
    const double pause = waveMonsters(tables().WaveCsv.find(1), 0)[1].delay;
    // The fourth of seven monsters opens the call; with the last one it is worth nothing any more.
    for (const auto& [after, gold] : {Case{2.9, 0}, Case{3.1, 193}, Case{4.5, 100}, Case{6.1, 0}}) {
        build(1).startGame();
        watch(after * pause);
        account().game.next_wave = 0;
        const int before = battle->gold;
        EXPECT_EQ(battle->waves->state().canCall, after > 3) << after;
        const int earned = battle->waves->setNextWave();
        EXPECT_EQ(earned, battle->gold - before);
        EXPECT_NEAR(earned, gold, 2) << after;
        EXPECT_EQ(battle->waves->state().current, 2);
        EXPECT_FALSE(battle->waves->state().canCall);
        EXPECT_EQ(account().game.next_wave, gold > 0) << after;
        // The waves come side by side, and none of them loses anyone.
        EXPECT_EQ(watch(6.2 * pause).size(), size_t(6 - std::floor(after)) + 7) << after;
    }
}

TEST_F(WaveTest, ABossComesAfterItsWarning) {
    build(13).startGame();
    for (int i = 0; i < 7; ++i) battle->waves->setNextWave();
    std::vector<double> boss;
    for (const Arrival& arrival : watch(14))
        if (tables().MonsterCsv.at(arrival.id).Type == MonsterType::Boss) boss.push_back(arrival.time);
    ASSERT_EQ(boss.size(), 1u);
    EXPECT_NEAR(boss[0], 3, 0.05);
}

TEST_F(WaveTest, MonstersOfEarlierLevelsAreKnown) {
    const auto ids = [](const std::vector<const MonsterRow*>& monsters) {
        std::vector<std::string> names;
        for (const MonsterRow* monster : monsters) names.push_back(monster->ID);
        return names;
    };
    auto found = build(2).waves->getMonsterWavesInfo();
    EXPECT_THAT(ids(found.first), ElementsAre("M00001"));
    EXPECT_THAT(ids(found.all), ElementsAre("M00001", "M00104", "M00105", "M00013"));

    winLevel(1);
    found = build(2).waves->getMonsterWavesInfo();
    EXPECT_THAT(ids(found.first), ElementsAre());
    EXPECT_THAT(ids(found.all), ElementsAre("M00104", "M00105", "M00013"));
}
