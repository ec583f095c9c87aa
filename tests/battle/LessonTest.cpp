#include "base/Json.h"
#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/lessons/Lessons.h"
#include "src/net/Endpoints.h"
#include "tests/battle/BattleField.h"
#include "tools/defender/Defender.h"
#include "tools/defender/Pupil.h"

/// Somebody with four heroes who does what lessons show him, after some mistakes.
class LessonTest : public BattleField {
protected:
    Random chance{1};
    Endpoints connection; ///< to nobody

    void SetUp() override {
        BattleField::SetUp();
        addArt();
        Json heroes = Json::array(), team = Json::array();
        for (const char* id : {"T0101", "T0201", "T0301", "T0401"}) {
            const std::string number = text(heroes.size() + 1);
            Json equipment = Json::array();
            for (const char* piece : tables().TowerCsv.at(id).AtkType == AttackType::Physical
                                         ? std::array{"1B1S1T1", "1B2S1T1", "1B3S1T1"}
                                         : std::array{"2B1S1T1", "2B2S1T1", "2B3S1T1"})
                equipment.push_back({{text(equipment.size() + 2), {piece, 0}}});
            heroes.push_back({{"id", number}, {"no", id}, {"lvl", 5}, {"equipment", equipment}});
            team.push_back({{"id", number}, {"pos", heroes.size()}});
        }
        account().player.initTower({{"hero", heroes}, {"select", team}});
    }

    void enter(int level) {
        build(level);
        Lesson::begin(*battle);
        if (battle->isShowMonster) battle->countDown();
    }
    void move(const Gesture& gesture) {
        engine().touches.began(0, gesture.from);
        steps(2);
        engine().touches.moved(0, gesture.to);
        steps(2);
        engine().touches.ended(0, gesture.to);
        steps(2);
    }
    Point anywhere() { return {float(chance.range(0, 639)), float(chance.range(0, 959))}; }
    Point near(Point place) {
        return place + Point{float(chance.range(-37, 37)), float(chance.range(-37, 37))};
    }
    /// Touches beside the hole and on its rim, drags that end anywhere, and sometimes what was meant.
    Gesture clumsy(const Gesture& meant) {
        switch (chance.range(1, 6)) {
        case 1: return {anywhere(), anywhere()};
        case 2: return {near(meant.from), near(meant.from)};
        case 3: return {meant.from, anywhere()};
        case 4: return {near(meant.from), near(meant.to)};
        default: return meant;
        }
    }
};

TEST_F(LessonTest, EveryLessonComesToItsEnd) {
    for (const auto& [level, teach] : LESSONS) {
        SCOPED_TRACE(level);
        enter(level);
        for (int i = 0; i < 2000 && !GuildHelper::isDone(level) && !engine().halted(); ++i) {
            clock.time += 0.5;
            seconds(0.5);
            if (i == 10) enter(level); // the game was closed in between
            if (const auto asked = nextAnswer(scene()))
                move(clumsy(*asked));
            else if (const auto next = battle->isPlaying() ? nextGesture(*battle) : std::nullopt)
                move(*next);
            if (battle->isOver()) enter(level);
        }
        ASSERT_FALSE(engine().halted());
        EXPECT_TRUE(GuildHelper::isDone(level));
        seconds(5);
        EXPECT_TRUE(battle->isPlaying()) << "the battle goes on";
        EXPECT_TRUE(battle->isShowMonster);
        EXPECT_FALSE(nextAnswer(scene()));
    }
}

TEST_F(LessonTest, HintsForAWholeBattleStay) {
    for (const int level : {9, 10}) {
        SCOPED_TRACE(level);
        enter(level);
        for (int i = 0; i < 100 && !GuildHelper::isDone(level); ++i) {
            seconds(1);
            if (const auto asked = nextAnswer(scene())) move(*asked);
        }
        ASSERT_TRUE(GuildHelper::isDone(level));
        seconds(10);
        move({{320, 480}, {320, 480}});
        EXPECT_EQ(battle->hud->display->HintNode.children().size(), 1u);
    }
}

TEST_F(LessonTest, ADoubleTapTurnsOnePage) {
    enter(3);
    seconds(1);
    const auto asked = nextAnswer(scene());
    ASSERT_TRUE(asked);
    move(*asked);
    move(*asked);
    seconds(1);
    EXPECT_FALSE(GuildHelper::isDone(3)) << "the second page has not been read";
    move(*asked);
    seconds(1);
    EXPECT_TRUE(GuildHelper::isDone(3));
}
