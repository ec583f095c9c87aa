#include "src/battle/extras/Mission.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/obstacles/MoveBlock.h"
#include "tests/battle/TowerField.h"

/// The rail of level 9 and its lever.
class ObstacleLeverTest : public TowerField {
protected:
    void SetUp() override {
        TowerField::SetUp();
        addArt();
        BattleField::build(9).changeStatus(BattleStatus::Start);
        for (const Ref<Block>& block : battle->blocks->blockList)
            if (auto* const found = dynamic_cast<MoveBlock*>(block.get())) lever = found;
        ASSERT_TRUE(lever);
    }
    const RailTowerPos& cart() const { return battle->blocks->towerPosAll.at(0); }
    Grid& end(bool last) {
        const std::vector<int>& rail = battle->map->rails().at(cart().path);
        return *battle->map->getGrid(last ? rail.back() : rail.front());
    }
    void pull() { tap(lever->getArmaturePosition()); }
    Tower& ride() {
        Tower& hero = build(1, end(false).getID());
        pull();
        EXPECT_TRUE(lever->isMoving());
        return hero;
    }
    MoveBlock* lever = nullptr;
};

TEST_F(ObstacleLeverTest, SendsAHeroToTheOtherEndAndBack) {
    pull();
    EXPECT_FALSE(lever->isMoving()) << "nobody is there";
    Tower& hero = ride();
    const GridType before = end(true).type;
    for (const bool last : {true, false}) {
        SCOPED_TRACE(last);
        EXPECT_EQ(end(!last).type, GridType::Road) << "nobody else can be built there";
        seconds(0.5);
        EXPECT_NE(hero.getPosition(), end(!last).getPosition());
        EXPECT_EQ(cart().bg->position(), hero.getPosition().inMapLayer());
        pull(); // changes nothing
        seconds(30);
        EXPECT_FALSE(lever->isMoving());
        EXPECT_EQ(hero.getPosition(), end(last).getPosition());
        EXPECT_EQ(end(last).getTower(), &hero);
        EXPECT_EQ(end(last).type, GridType::Tower);
        EXPECT_FALSE(end(!last).getTower());
        EXPECT_EQ(end(!last).type, before);
        pull();
    }
}

TEST_F(ObstacleLeverTest, EveryRideFromTheFirstCellBeginsAlike) {
    const Tower& hero = ride();
    for (int i = 0; i < 4; ++i) {
        SCOPED_TRACE(i);
        const MapPoint from = end(false).getPosition();
        steps(1);
        EXPECT_EQ(hero.getPosition(), from);
        steps(5);
        EXPECT_NEAR(distance(hero.getPosition(), from), 10, 0.01) << "a long burst";
        for (int pulls = 0; pulls < 2; ++pulls) {
            seconds(30);
            pull();
        }
    }
}

TEST_F(ObstacleLeverTest, TheCartComesBackWithoutItsHero) {
    for (const bool thrown : {true, false}) {
        SCOPED_TRACE(thrown);
        Tower& hero = ride();
        const Ref<Tower> kept(&hero);
        seconds(1);
        ASSERT_TRUE(hero.beginThrow());
        if (thrown) hero.standsOn()->setTower(nullptr);
        seconds(0.1);
        EXPECT_FALSE(lever->isMoving());
        EXPECT_EQ(cart().bg->position(), end(false).getPosition().inMapLayer());
        hero.disappear();
        EXPECT_EQ(end(false).type, GridType::Build);
    }
    ride(); // the rail is not lost
}

TEST_F(ObstacleLeverTest, WaitsForTheBattle) {
    build(1, end(false).getID());
    for (const BattleStatus status : {BattleStatus::Prepare, BattleStatus::Start}) {
        battle->changeStatus(status);
        pull();
        EXPECT_EQ(lever->isMoving(), battle->isPlaying());
    }
}

TEST_F(ObstacleLeverTest, StopsWithTheBattle) {
    Tower& hero = ride();
    seconds(1);
    battle->gameOver(false);
    seconds(0.1);
    const MapPoint place = hero.getPosition();
    seconds(2);
    EXPECT_EQ(hero.getPosition(), place);
}
