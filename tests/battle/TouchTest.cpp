#include "base/Json.h"
#include "src/battle/SkillControl.h"
#include "src/battle/TouchLayer.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/battle/towers/TowerSell.h"
#include "tests/battle/TowerField.h"

/// One road along row 9, and a finger.
class TouchTest : public TowerField {
protected:
    void SetUp() override {
        TowerField::SetUp();
        account().player.initTower(*parseJson(
            R"({"hero": [{"id": "2", "no": "T0101", "equipment": []}], "select": [{"id": "2", "pos": 1}]})"));
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        battle->gold = 1000;
    }
    static Point middle(int cell) {
        return {(float(cell % 10) - 0.5f) * CELL, (float(cell / 10) - 0.5f) * CELL};
    }
    void down(Point at) {
        clock.time += 1;
        engine().touches.began(1, at);
    }
    void move(Point at) { engine().touches.moved(1, at); }
    void up(Point at) { engine().touches.ended(1, at); }
    void drag(Point from, Point to) {
        down(from);
        move(to);
        up(to);
    }
    void tap(int cell) { drag(middle(cell), middle(cell)); }
    static bool tinted(const Monster& monster) { return monster.mDisplay->getArmature().color() != WHITE; }
    /// A tower of the last level that can cast.
    Tower& ready(int cell = 84, const char* hat = "1B3S1T1") {
        const TowerRecord record = onion(1, {"1B1S1T1", "1B2S1T1", hat});
        Tower& hero = build(3, cell, record);
        fillPower(hero);
        return hero;
    }
};

TEST_F(TouchTest, TheFieldIsClosedWhileTheBattleCountsDown) {
    lay(1, {{91, 98}}).countDown();
    const auto clicks = countSounds("music/Common_S_Clik.mp3");
    tap(54);
    EXPECT_FALSE(battle->towerSelect->isOpened());
    EXPECT_EQ(clicks(), 1);
    battle->startGame();
    tap(54);
    EXPECT_TRUE(battle->towerSelect->isOpened());
}

TEST_F(TouchTest, TapsOpenAndCloseMenus) {
    TowerSelect& builds = *battle->towerSelect;
    TowerSell& sells = *battle->towerSell;
    Tower &one = build(1, 34), &other = build(1, 37);
    seconds(0.5);

    tap(54);
    EXPECT_TRUE(builds.isOpened());
    tap(34);
    EXPECT_FALSE(builds.isOpened());
    EXPECT_FALSE(sells.isOpened()) << "the touch that closes the build menu does nothing else";

    tap(34);
    EXPECT_EQ(sells.tower(), &one);
    tap(37);
    EXPECT_EQ(sells.tower(), &other) << "this menu moves on";
    tap(37);
    EXPECT_FALSE(sells.isOpened());

    drag(middle(54), middle(55));
    EXPECT_FALSE(builds.isOpened()) << "the finger has left the cell";

    // A finger that trembles, and a second one.
    tap(54);
    ASSERT_TRUE(builds.isOpened());
    engine().touches.began(1, middle(54));
    engine().touches.ended(1, middle(54));
    EXPECT_FALSE(builds.isOpened());
    engine().touches.began(1, middle(54));
    engine().touches.ended(1, middle(54));
    EXPECT_FALSE(builds.isOpened()) << "it has only trembled";
    down(middle(54));
    engine().touches.began(2, middle(34));
    engine().touches.ended(2, middle(34));
    EXPECT_FALSE(sells.isOpened());
    up(middle(54));
    EXPECT_TRUE(builds.isOpened()) << "the first finger is not disturbed";

    // The battle stops under the finger.
    tap(57);
    down(middle(54));
    battle->gamePause();
    battle->gameResume();
    up(middle(54));
    EXPECT_FALSE(builds.isOpened());
    tap(54);
    EXPECT_TRUE(builds.isOpened());
}

TEST_F(TouchTest, TowersCanBeBuiltBeforeTheStart) {
    lay(1, {{91, 98}});
    battle->gold = 1000;
    tap(84);
    ASSERT_TRUE(battle->towerSelect->isOpened());
    const Point card = battle->towerSelect->towerIcon[0]->windowPosition();
    drag(card, card);
    EXPECT_TRUE(battle->map->getGrid(84)->getTower());
    battle->startGame();
    EXPECT_TRUE(battle->isPlaying());
}

TEST_F(TouchTest, SwipesUpwardsRaise) {
    struct Case {
        int level;
        Point way;
        bool slides;
        int after;
        bool opensMenu;
    };
    for (const auto& [level, way, slides, after, opensMenu] :
         {Case{1, {0, 41}, true, 2, false}, Case{1, {0, 40}, true, 1, true},
          Case{2, {300, 300}, true, 3, false}, Case{1, {0, 41}, false, 1, true},
          Case{3, {0, 41}, true, 3, true}, Case{1, {41, 0}, true, 1, false}}) {
        SCOPED_TRACE(text(level, ": ", way.x, ", ", way.y));
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        battle->gold = 1000;
        battle->touch->setSlideEnabled(slides);
        Tower& hero = build(level, 34);
        const Point from = middle(34) - Point{0, 20};
        drag(from, from + way);
        EXPECT_EQ(hero.getLevel(), after);
        EXPECT_EQ(battle->towerSell->isOpened(), opensMenu);
    }
}

TEST_F(TouchTest, DragsAimAndCast) {
    Tower& hero = ready();
    const auto power = [&] { return hero.getNowPower(); };
    const Point road = middle(94), far = middle(97);
    Monster &near = place({280, 680}), &other = place({600, 680});

    down(middle(84));
    move(middle(84) + Point{10, 10});
    EXPECT_FALSE(battle->skills->tower());
    move(road);
    EXPECT_EQ(battle->skills->tower(), &hero);
    EXPECT_TRUE(battle->skills->inRange());
    EXPECT_TRUE(tinted(near));
    EXPECT_FALSE(tinted(other));
    other.setAllPosition({300, 680});
    near.setAllPosition({600, 680});
    steps(1);
    EXPECT_TRUE(tinted(other)) << "it has walked into the aim";
    EXPECT_FALSE(tinted(near));

    move(far);
    EXPECT_FALSE(battle->skills->inRange());
    EXPECT_FALSE(tinted(other));
    up(far);
    EXPECT_EQ(power(), 100);
    EXPECT_FALSE(battle->skills->tower());

    // While the tower is silenced nothing would happen.
    down(middle(84));
    move(road);
    EXPECT_TRUE(tinted(other));
    hero.propertyChange({.kind = StatusKind::NoSkill, .value = -1, .duration = 0.5, .tag = "hush"},
                        AttackKind::Basic);
    steps(1);
    EXPECT_FALSE(battle->skills->isValid());
    EXPECT_FALSE(tinted(other));
    seconds(0.7);
    EXPECT_TRUE(battle->skills->isValid());
    EXPECT_TRUE(tinted(other));
    engine().touches.cancelled(1);

    // Whom it would strike can be seen before the power is there.
    Tower& weak = build(3, 85);
    down(middle(85));
    move(road);
    EXPECT_TRUE(battle->skills->isValid());
    EXPECT_TRUE(tinted(other));
    up(road);
    EXPECT_FALSE(weak.isCasting());
    weak.disappear();

    // Out of the field, a touch that the system takes away, a battle that stops: all end the aim.
    const std::vector<std::function<void()>> ends = {[&] {
                                                         move({280, 40});
                                                     },
                                                     [&] { engine().touches.cancelled(1); },
                                                     [&] { battle->gamePause(), battle->gameResume(); }};
    for (const auto& end : ends) {
        down(middle(84));
        move(road);
        end();
        EXPECT_FALSE(battle->skills->tower());
        move(road);
        up(road);
        EXPECT_EQ(power(), 100);
    }

    // The tower goes under the finger.
    Tower& sold = ready(86);
    down(middle(86));
    move(middle(96));
    sold.sell();
    steps(1);
    EXPECT_FALSE(battle->skills->tower());
    up(middle(96));

    drag(middle(84), road);
    EXPECT_LT(power(), 100);
    EXPECT_FALSE(battle->towerSell->isOpened());
}

TEST_F(TouchTest, EachSkillHasItsAim) {
    const char *const lightning = "1B3S1T1", *const ice = "2B3S1T1", *const bullets = "4B3S1T1",
                      *const shotgun = "6B3S1T1", *const power = "7B3S1T1";
    struct Case {
        const char* hat;
        MapPoint aim;
        bool valid;
    };
    for (const auto& [hat, aim, valid] :
         {Case{lightning, {280, 660}, true}, Case{lightning, {280, 400}, true},
          Case{lightning, {280, 399}, false}, Case{ice, {280, 660}, true},
          Case{ice, {280, 520}, false}, // only for the road
          Case{ice, {478, 718}, true},  // a cell is in reach as a whole
          Case{bullets, {280, 100}, true}, Case{shotgun, {280, 700}, true}, Case{power, {400, 600}, true}}) {
        SCOPED_TRACE(text(hat, ": ", aim.x, ", ", aim.y));
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        ready(84, hat);
        down(middle(84));
        move(aim.inWindow());
        EXPECT_EQ(battle->skills->inRange(), valid);

        // Back on the tower: what strikes from there on has no aim.
        move(middle(84));
        EXPECT_EQ(bool(battle->skills->tower()), hat != bullets && hat != shotgun);
        up(middle(84));
    }
}

TEST_F(TouchTest, TapsOnTheRoadPickTargetsAndTreasures) {
    Monster &one = place({200, 680}), &other = place({400, 680});
    const auto tapOn = [&](Monster& monster) {
        down(monster.getArmaturePosition());
        up(monster.getArmaturePosition());
    };
    tapOn(one);
    EXPECT_EQ(battle->focus->target(), &one);
    tapOn(other);
    EXPECT_EQ(battle->focus->target(), &other);
    tapOn(other);
    EXPECT_FALSE(battle->focus->target());

    // Who flies over building ground is chosen, at its body and at its shadow; beside it, the menu opens.
    Monster& flyer = place(MapPoint{280, 280}, "M00101");
    ASSERT_TRUE(flyer.flies());
    for (const bool chosen : {true, false}) {
        tap(44);
        EXPECT_EQ(battle->focus->target() == &flyer, chosen);
        EXPECT_FALSE(battle->towerSelect->isOpened());
    }
    tap(46);
    EXPECT_TRUE(battle->towerSelect->isOpened());
    tap(46);

    draw("Eff/UI/eff_box_prompt/eff_box_prompt.ExportJson", {{"a", -1}});
    for (int i = 0; i < 2; ++i) battle->drops->addDrop(Loot::Box, {560, 680});
    const auto collected = [&] {
        seconds(1.1);
        return battle->drops->collected();
    };
    for (float x = 520; x <= 600; x += 20) down({x, 680}), up({x, 680});
    EXPECT_EQ(collected(), 2) << "without a tap they would lie for another second";

    battle->drops->addDrop(Loot::Box, {560, 680});
    const Point box = battle->monsters->mLayer->children().back()->position();
    Monster& above = place({box.x, box.y});
    tapOn(above);
    EXPECT_EQ(battle->focus->target(), &above);
    EXPECT_EQ(collected(), 3) << "the one above it is chosen, and it is collected";
}
