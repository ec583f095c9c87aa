#include "src/account/PlayerAccount.h"
#include "src/battle/Formula.h"
#include "tests/battle/MonsterField.h"

class GoalTest : public MonsterField {};

TEST_F(GoalTest, WhoGetsThroughTakesLife) {
    Battle& field = lay(1, {{11, 12}, {22, 12}});
    EXPECT_EQ(field.terminal->goals().size(), 1u) << "two paths with one end have one goal";
    account().game.miss_mon.clear();
    field.startGame();
    const int gold = field.gold;
    send("M00001", 1);
    seconds(3);
    EXPECT_LT(field.terminal->HP, 10);
    EXPECT_EQ(field.gold, gold);
    ASSERT_FALSE(account().game.miss_mon.empty());
    EXPECT_FALSE(field.isOver());

    send("M00113", 1); // a boss takes all
    seconds(10);
    EXPECT_TRUE(field.isOver());
    EXPECT_LE(field.terminal->HP, 0);
    const int left = field.terminal->HP;
    field.terminal->onHurt(1);
    EXPECT_EQ(field.terminal->HP, left);
}

TEST_F(GoalTest, LooksAsSheFeels) {
    std::map<std::string, double> looks;
    for (int stage = 1; stage <= 7; ++stage) looks[text("Idle_", stage)] = looks[text("Run_", stage)] = -1;
    draw("Wujian/Finish_OnionGirl/Finish_OnionGirl_Act.ExportJson", looks);
    for (int i = 1; i <= 6; ++i) countSounds(text("music/Princess_M_Voice0", i, ".mp3"));
    TerminalMng& goal = *lay(1, {{11, 12}}).terminal;
    std::string stages, voices;
    while (goal.HP > 0) {
        const auto heard = countSounds("music/mark.mp3");
        goal.onHurt(1);
        stages += goal.goals()[0].figure->current().back();
        voices += text(heard());
    }
    EXPECT_EQ(stages, "1223445567");
    EXPECT_EQ(voices, "0101101011") << "she cries out whenever her look changes";
    goal.setHp(-89);
    EXPECT_EQ(goal.goals()[0].life->get<Label>("Life").text(), "0");

    goal.setHp(10);
    goal.play("Run_");
    goal.setHp(6);
    EXPECT_EQ(goal.goals()[0].figure->current(), "Run_3") << "she goes on with what she does";
}

TEST_F(GoalTest, OnEscortLevelsSheWalksToTheEnd) {
    // The last fortress in the list stands 8 cells from the first, the other one near the end of the way.
    Battle& field = lay(9, {{22, 28, 98}, {38, 98}});
    EscortWalk& escort = *field.terminal->escort;
    std::vector<std::pair<int, double>> woken;
    double time = 0;
    escort.stops.clear();
    for (int cell : {22, 88, 38})
        escort.stops.push_back({cell, [&, cell] { woken.push_back({cell, time}); }});
    field.startGame();

    // Someone on her way who does not move.
    const Ref<Monster> sleeper = &send();
    sleeper->setAllPosition({440, 120});
    sleeper->stopMoving();
    const Node& figure = *field.terminal->goals()[0].figure;
    EXPECT_FALSE(figure.visible());
    int gift = 0;
    while (!field.isOver() && time < 100) {
        field.gold = 0;
        steps(1);
        gift = std::max(gift, field.gold);
        time += 1 / 60.0;
        for (Monster& monster : *field.monsters)
            if (&monster != sleeper.get()) kill(monster);
    }
    ASSERT_EQ(woken.size(), 2u);
    EXPECT_EQ(woken[0].first, 22);
    EXPECT_NEAR(woken[0].second, 4 * 80 / 40, 2) << "a head start of four cells";
    EXPECT_EQ(gift, Formula::ESCORT_GOLD) << "for each rest";
    EXPECT_FALSE(sleeper->alive());
    EXPECT_EQ(field.terminal->HP, field.level.runOut - 1);
    EXPECT_TRUE(field.isOver());
    EXPECT_EQ(field.map->getGrid({figure.position().x, figure.position().y})->getID(), 98);
}

TEST_F(GoalTest, WhereNobodyStandsTheWayIsMarked) {
    addArt();
    // The beginning of a loop, and where she walks to.
    for (const auto& [level, path, cell] :
         {std::tuple{17, std::vector{11, 18, 98, 91, 11}, 11}, {9, {22, 28, 98}, 98}}) {
        Battle& field = lay(level, {path});
        const Point place = field.map->getGrid(cell)->getPosition().inMapLayer();
        seconds(2);
        EXPECT_TRUE(std::ranges::any_of(all<Armature>(*field.under), [&](const Armature* mark) {
            return mark->playing() && mark->position() == place;
        })) << level;
    }
}
