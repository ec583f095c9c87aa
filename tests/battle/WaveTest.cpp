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
    std::vector<double> times;
    for (const Arrival& arrival : watch(120)) times.push_back(std::round(arrival.time * 10) / 10);
    // Seven monsters 1.6 s apart, and 3 s after the last one has died eight more ...
    EXPECT_THAT(times, ElementsAre(0, 1.6, 3.2, 4.8, 6.4, 8, 9.6, 13.1, 14.7, 16.3, 17.9, 19.5, 21.1, 22.7,
                                   24.3, 27.8, 29.4, 31, 32.6, 34.2, 35.8, 37.4));
    EXPECT_TRUE(battle->isOver());
    EXPECT_EQ(battle->terminal->HP, battle->level.runOut);
}

TEST_F(WaveTest, TheNextWaveCanBeCalledForGold) {
    struct Case {
        double after; ///< seconds after the start
        int gold;
    };
    // The fourth of seven monsters comes after 4.8 s and opens the call; the last one after 9.6 s.
    for (const auto& [after, gold] : {Case{4.7, 0}, Case{4.9, 195}, Case{7.2, 99}, Case{9.7, 0}}) {
        build(1).startGame();
        watch(after);
        account().game.next_wave = 0;
        const int before = battle->gold;
        EXPECT_EQ(battle->waves->state().canCall, after > 4.8) << after;
        const int earned = battle->waves->setNextWave();
        EXPECT_EQ(earned, battle->gold - before);
        EXPECT_NEAR(earned, gold, 2) << after;
        EXPECT_EQ(battle->waves->state().current, 2);
        EXPECT_FALSE(battle->waves->state().canCall);
        EXPECT_EQ(account().game.next_wave, gold > 0) << after;
        // The waves come side by side, and none of them loses anyone.
        EXPECT_EQ(watch(10).size(), size_t(after < 9.6 ? 6 - std::floor(after / 1.6) : 0) + 7) << after;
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
    newAccount();
    auto found = build(2).waves->getMonsterWavesInfo();
    EXPECT_THAT(ids(found.first), ElementsAre("M00001"));
    EXPECT_THAT(ids(found.all), ElementsAre("M00001", "M00104", "M00105", "M00013"));

    winLevel(1);
    found = build(2).waves->getMonsterWavesInfo();
    EXPECT_THAT(ids(found.first), ElementsAre());
    EXPECT_THAT(ids(found.all), ElementsAre("M00104", "M00105", "M00013"));
    newAccount();
}
