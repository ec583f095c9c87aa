#include "base/Json.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/gifts/ItemBlock.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "src/battle/towers/TowerSelect.h"
#include "tests/battle/TowerField.h"

/// Gifts above a field with a road along row 9, a tower and an obstacle.
class GiftTest : public TowerField {
protected:
    static constexpr int ROAD = 97, FREE = 64, TOWER = 84, OBSTACLE = 66;
    Tower* hero = nullptr;
    Monster* victim = nullptr; ///< on the road, out of his reach
    Ref<ItemBlock> item;

    void SetUp() override {
        TowerField::SetUp();
        addArt();
        account().player.initTower(*parseJson(
            R"({"hero": [{"id": "1", "no": "T0101", "equipment": []}], "select": [{"id": "1", "pos": 1}]})"));
    }
    void drop(const std::string& id) {
        lay(1, {{91, 98}}, {{OBSTACLE, "Level1_1x1ob1"}}).changeStatus(BattleStatus::Start);
        hero = &build(2, TOWER);
        victim = &place({520, 680});
        item = battle->gifts->createItemBlockById(id);
        seconds(3);
    }
    static Point middle(int cell) {
        return MapPoint{(float(cell % 10) - 0.5f) * CELL, (float(cell / 10) - 0.5f) * CELL}.inWindow();
    }
    void drag(int cell) {
        engine().touches.began(1, item->position());
        engine().touches.moved(1, middle(cell));
        engine().touches.ended(1, middle(cell));
    }
    bool used() const { return !item->parent(); }
};

TEST_F(GiftTest, EachHelpsInItsPlace) {
    struct Case {
        const char* id;
        std::vector<int> wrong;
        int right;
        std::function<bool()> helped;
    };
    const auto towerOf = [&](int level) {
        return [=, this] {
            const Tower* const built = battle->map->getGrid(FREE)->getTower();
            return built && built->getLevel() == level;
        };
    };
    const auto bursts = [this] {
        seconds(3);
        return victim->getHp() < victim->mMaxHp && battle->map->getGrid(ROAD)->type == GridType::Road;
    };
    for (const auto& [id, wrong, right, helped] :
         {Case{"Supply001", {ROAD, FREE, OBSTACLE}, TOWER, [&] { return hero->getLevel() == 3; }},
          Case{"Supply002", {ROAD, FREE, OBSTACLE}, TOWER, [&] { return hero->getLevel() == 3; }},
          Case{"Bomb001", {TOWER, OBSTACLE}, ROAD, bursts}, Case{"Bomb002", {TOWER, OBSTACLE}, ROAD, bursts},
          Case{"Bomb003", {TOWER, OBSTACLE}, ROAD, bursts},
          Case{"Paratrooper001", {ROAD, TOWER, OBSTACLE}, FREE, towerOf(1)},
          Case{"Paratrooper002", {ROAD, TOWER, OBSTACLE}, FREE, towerOf(2)},
          Case{"Paratrooper003", {ROAD, TOWER, OBSTACLE}, FREE, towerOf(3)},
          Case{"Paratrooper004", {ROAD, TOWER, OBSTACLE}, FREE, towerOf(3)}}) {
        SCOPED_TRACE(id);
        drop(id);
        const Point from = item->position();
        for (int cell : wrong) {
            drag(cell);
            EXPECT_FALSE(used()) << "on " << cell;
            EXPECT_FALSE(item->takes(item->position())) << "it glides back first";
            seconds(1.6);
            EXPECT_NEAR(item->position().x, from.x, 1e-3);
        }
        drag(right);
        EXPECT_TRUE(used());
        EXPECT_TRUE(helped());
    }
}

TEST_F(GiftTest, ATouchIsEnoughForSome) {
    struct Case {
        const char* id;
        std::function<bool()> helped;
    };
    Fever* fever = nullptr;
    for (const auto& [id, helped] :
         {Case{"DragFever001", [&] { return fever->isRunning(); }},
          Case{"DragZoppy01", [&] { return std::abs(fever->points() - 50) < 1e-6; }},
          Case{"DragAllEnergy001", [&] { return std::abs(hero->getNowPower() - 50) < 1e-6; }},
          Case{"DragProtect001", [&] { return hero->buff.getIsImmunity() && !hero->buff.getIsStop(); }},
          Case{"Deceleration02", [&] { return battle->monsters->mSlowTool.has_value(); }},
          Case{"Frozen02", [&] { return victim->buffExist(StatusKind::Freeze); }}}) {
        SCOPED_TRACE(id);
        drop(id);
        fever = battle->fever.get();
        hero->upGradeFree();
        battle->monsters->spawnMonster("M00001", 1, 1, {0, 1000}, false);
        hero->propertyChange({.kind = StatusKind::Stop, .value = -1, .duration = 60, .tag = "x"},
                             AttackKind::Active);
        battle->gamePause();
        tap(item->position());
        EXPECT_FALSE(helped()) << "in a pause";
        battle->gameResume();
        tap(item->position());
        seconds(1.5);
        EXPECT_TRUE(helped());
        EXPECT_TRUE(used());
    }
}

TEST_F(GiftTest, ABeamToTheFeverTakesItsTime) {
    for (const auto& [named, taken] : {std::pair{0.5, 0.5}, {0.1, 0.2}, {0., 0.3}}) {
        SCOPED_TRACE(named);
        drop("DragFever001");
        KillPropRow row = item->csvData;
        row.LineTime = named;
        item->remove();
        item = battle->gifts->createItemBlock(row);
        seconds(3);
        tap(item->position());
        seconds(taken - 0.05);
        EXPECT_FALSE(battle->fever->isRunning());
        seconds(0.1);
        EXPECT_TRUE(battle->fever->isRunning());
    }
}

TEST_F(GiftTest, WhatNobodyTakesFallsOn) {
    drop("Supply001");
    const auto other = Ref(battle->gifts->createItemBlockById("Supply001"));
    const Point from = item->position();

    // Held, it never ends; a finger that the system takes away lets go.
    engine().touches.began(1, from);
    engine().touches.moved(1, middle(TOWER));
    engine().touches.began(2, other->position());
    seconds(20);
    EXPECT_FALSE(used());
    engine().touches.cancelled(1);
    seconds(1);
    EXPECT_EQ(hero->getLevel(), 2);
    EXPECT_LE(item->position().y, from.y);
    EXPECT_FALSE(other->parent());
    battle->gamePause();
    const Point paused = item->position();
    seconds(5);
    EXPECT_EQ(item->position(), paused);
    battle->gameResume();
    seconds(9);
    EXPECT_TRUE(used());

    KillPropRow hasty = item->csvData;
    hasty.DisplayTime = 0;
    item = battle->gifts->createItemBlock(hasty);
    seconds(9.9);
    EXPECT_FALSE(used()) << "nobody could take it in no time";
    seconds(0.2);
    EXPECT_TRUE(used());

    // Towers of the last level, cakes and those that leave cannot be raised.
    const std::vector<std::function<void()>> spoilers = {
        [&] { hero->upGradeFree(); },
        [&] {
            hero->propertyChange({.kind = StatusKind::Cake, .value = -1, .duration = 60}, AttackKind::Active);
        },
        [&] { hero->beginThrow(); }};
    for (const auto& spoil : spoilers) {
        drop("Supply001");
        spoil();
        drag(TOWER);
        EXPECT_FALSE(used());
    }

    // A lesson lets one wait.
    drop("Supply001");
    item->carryTo(0.5, {320, 300});
    seconds(20);
    EXPECT_EQ(item->position(), (Point{320, 300}));
    battle->gamePause();
    battle->gifts->setTouched(false);
    drag(ROAD);
    battle->gameResume();
    seconds(20);
    EXPECT_EQ(item->position(), (Point{320, 300}));
}
