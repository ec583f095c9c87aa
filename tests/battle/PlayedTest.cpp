#include "base/Json.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "tests/battle/BattleField.h"
#include "tools/defender/Defender.h"

/// Whole battles, played by touches.
class PlayedTest : public BattleField {
protected:
    void SetUp() override {
        BattleField::SetUp();
        addArt();
        const auto piece = [](const char* id) { return Json{id, 0}; };
        account().player.initTower(
            {{"hero",
              {{{"id", "1"},
                {"no", "T0101"},
                {"lvl", 1},
                {"equipment",
                 {{{"2", piece("1B1S1T1")}}, {{"3", piece("1B2S1T1")}}, {{"4", piece("1B3S1T1")}}}}}}},
             {"select", {{{"id", "1"}, {"pos", 1}}}}});
    }

    void act() {
        const std::optional<Gesture> gesture = nextGesture(*battle);
        if (!gesture) return;
        engine().touches.began(0, gesture->from);
        steps(1);
        engine().touches.moved(0, gesture->to);
        steps(1);
        engine().touches.ended(0, gesture->to);
    }
    struct Course {
        int life, score, gold;
        uint64_t random; ///< what the rules would draw next
        bool operator==(const Course&) const = default;
    };
    Course play(int level, int64_t seed = 1) {
        build(BattleEntry{.level = level, .germ = seed});
        battle->countDown();
        for (int i = 0; i < 1200 && !battle->isOver(); ++i) {
            seconds(0.5);
            clock.time += 0.5;
            if (battle->isPlaying()) act();
        }
        EXPECT_TRUE(battle->isOver());
        return {battle->terminal->HP, battle->score, battle->gold, battle->random.bits()};
    }
};

TEST_F(PlayedTest, ANewPlayerWinsTheFirstLevelsOnly) {
    for (int level : {1, 2, 3}) EXPECT_GT(play(level).life, 0) << level;
    EXPECT_LE(play(8).life, 0);
}

TEST_F(PlayedTest, AStrongTeamWinsCastlesAndEscorts) {
    Json heroes = Json::array(), team = Json::array();
    for (const auto& [id, pieces] : {std::pair{"T0101", std::array{"1B1S1T1", "1B2S1T1", "1B3S1T1"}},
                                     {"T0201", {"2B1S1T1", "2B2S1T1", "2B3S1T1"}},
                                     {"T0301", {"3B1S1T1", "3B2S1T1", "3B3S1T1"}},
                                     {"T0401", {"4B1S1T1", "4B2S1T1", "4B3S1T1"}}}) {
        const std::string number = text(heroes.size() + 1);
        Json equipment = Json::array();
        for (size_t i = 0; i < 3; ++i) equipment.push_back({{text(i + 2), Json{pieces[i], 0}}});
        heroes.push_back({{"id", number}, {"no", id}, {"lvl", 20}, {"equipment", equipment}});
        team.push_back({{"id", number}, {"pos", heroes.size()}});
    }
    account().player.initTower({{"hero", heroes}, {"select", team}});
    for (const int level : {9, 10}) EXPECT_GT(play(level).life, 0) << level;
    EXPECT_TRUE(battle->waves->isEnd()) << "the castle has fallen in time";
}

TEST_F(PlayedTest, TheSameSeedAndTouchesGiveTheSameBattle) {
    const Course course = play(4, 7);
    EXPECT_GT(course.score, 0);
    engine().looks.bits(); // what is only seen may differ
    EXPECT_EQ(play(4, 7), course);
}
