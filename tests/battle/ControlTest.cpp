#include "src/battle/Control.h"

#include "engine/EditBox.h"
#include "src/battle/extras/Fever.h"
#include "tests/battle/TowerField.h"

class ControlTest : public TowerField {
protected:
    void TearDown() override {
        Control::power = false;
        Control::pvpFac = 1;
        engine().director.setTimeScale(1);
        TowerField::TearDown();
    }
    Layout& panel() {
        for (Layout* one : all<Layout>(scene()))
            if (one->child(147)) return *one;
        throw std::runtime_error("the console is closed");
    }
    void press(int button, const std::map<int, std::string>& fields = {}) {
        for (const auto& [field, words] : fields)
            dynamic_cast<EditBox&>(*panel().child(field)).setText(words);
        tap(panel().child(button)->windowPosition());
    }
};

TEST_F(ControlTest, ChangesTheRunningBattle) {
    engine().keyReleased('`');
    press(8, {{22, "500"}});
    EXPECT_EQ(battle->gold, 500);
    press(8, {{22, "much"}});
    EXPECT_EQ(battle->gold, 500);
    press(8, {{22, "999999"}});
    EXPECT_EQ(battle->gold, 999999);
    press(7, {{21, "3"}});
    EXPECT_EQ(battle->terminal->HP, 3);
    press(2);
    EXPECT_EQ(battle->fever->number(), 2);

    for (const double scale : {2., 1.}) {
        press(1);
        EXPECT_EQ(engine().director.timeScale(), scale);
    }
    press(1, {{11, "3"}});
    EXPECT_EQ(engine().director.timeScale(), 3);

    press(9); // the fields begin with something useful
    ASSERT_FALSE(battle->monsters->hasNoMonsters());
    press(9, {{23, "nobody"}});
    EXPECT_EQ(battle->monsters->mNormalNumber, 1);
    Monster& monster = *battle->monsters->begin();
    battle->focus->choose(monster);
    const double speed = monster.stats().mCurrentSpeed;
    press(5, {{11, "50"}, {13, "999999"}, {19, "77"}});
    EXPECT_EQ(monster.getHp(), 50);
    EXPECT_EQ(monster.stats().mCurrentSpeed, speed);
    const int gold = battle->gold;
    press(147);
    EXPECT_EQ(battle->gold, gold + 77);
    EXPECT_TRUE(battle->monsters->hasNoMonsters());

    // Casts cost nothing any more, also in the next battle.
    press(3);
    lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
    Tower& hero = build(3);
    seconds(0.5);
    fillPower(hero);
    place({280, 680});
    EXPECT_TRUE(hero.useSkill({280, 680}));
    EXPECT_EQ(hero.getNowPower(), Tower::MAX_POWER);
}

TEST_F(ControlTest, TheGoalOpensItWhereTheDeviceAllowsIt) {
    const auto tapGoal = [&] {
        tap(battle->map->getEndGrid(1).getPosition().inWindow());
        return all<EditBox>(scene()).size() > 0;
    };
    EXPECT_FALSE(tapGoal());
    engine().device.settings.RunningMode = 1;
    EXPECT_TRUE(tapGoal());
}

TEST_F(ControlTest, StandsWithoutABattle) {
    const auto fight = make<Node>();
    scene().removeChildren();
    scene().add(fight);
    Control developers(*fight);
    developers.showPanel();
    press(155);
    EXPECT_EQ(Control::pvpFac, 10);
    press(147); // has nothing to act on
    developers.showPanel();
    EXPECT_FALSE(panel().visible());
}
