#include "src/battle/extras/Mission.h"
#include "base/Json.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/obstacles/BlockMng.h"
#include "tests/battle/BattleField.h"

using testing::ElementsAre;
using enum MissionFlag;

class MissionTest : public BattleField {
protected:
    /// A copy of a level that asks for these things.
    static TollgateRow levelWith(int id, const std::vector<std::array<std::string, 3>>& missions) {
        TollgateRow level = tables().TollgateScv.at(id);
        for (size_t i = 0; i < missions.size(); ++i)
            std::tie(level.Mission[i], level.MissionProp1[i], level.MissionProp2[i]) =
                std::tuple_cat(missions[i]);
        return level;
    }
};

TEST_F(MissionTest, EachObjectiveIsJudgedByItsRule) {
    const auto builds = [](std::vector<std::string> prototypes) {
        return [=](Mission& mission) {
            for (const std::string& prototype : prototypes) mission.judgeTowerUseComplete(prototype);
        };
    };
    const auto hurt = [this](int cost) {
        return [=, this](Mission& mission) {
            battle->terminal->onHurt(cost);
            mission.judgeTerminalHpHurt();
        };
    };
    const auto left = [this](int time) {
        return [=, this](Mission& mission) {
            battle->clock->count = time;
            mission.judgeDieCountRemainComplete();
        };
    };
    const auto kills = [this](std::vector<double> times) {
        return [=, this](Mission& mission) {
            for (size_t i = 0; i < times.size(); ++i) {
                clock.time = 1000 + times[i];
                mission.judgeSerialKillComplete(int(i) + 1);
            }
        };
    };
    const auto win = [](Mission& mission) { mission.judgeTollgateComplete(); };
    const auto scores = [this](int score) {
        return [=, this](Mission&) {
            battle->score = score;
            steps(1);
        };
    };
    const auto casts = [](Mission& mission) { mission.judgeUseComplete(MissionType::UseTowerSkills); };

    struct Case {
        std::string id, prop1, prop2;
        std::function<void(Mission&)> happens;
        MissionFlag flag;
        std::string progress = {};
    };
    for (const Case& one : std::vector<Case>{
             {"", "", "", win, Open},
             {"TG001", "", "", win, Open}, // level 1 has no clock
             {"TG002", "", "", win, Achieved},
             {"TG003", "", "", win, Open},
             {"TG008", "", "", win, Achieved},
             {"TG008", "", "", hurt(1), Failed},
             {"TG009", "2", "", builds({"T0101", "T0201"}), Holding, "2/2"},
             {"TG009", "2", "", builds({"T0101", "T0201", "T0101"}), Failed, "3/2"},
             {"TG010", "T0101", "1", builds({"T0201", "T0101"}), Holding, "1/1"},
             {"TG010", "T0101", "1", builds({"T0101", "T0101"}), Failed, "2/1"},
             {"TG012", "T0101", "T0201", builds({"T0101", "T0201"}), Holding},
             {"TG012", "T0101", "T0201", builds({"T0301"}), Failed},
             {"TG013", "T0101", "", builds({"T0101"}), Failed},
             {"TG014", "T0101", "T0201", builds({"T0201"}), Failed},
             {"TG015", "7", "", hurt(2), Holding, "8/7"},
             {"TG015", "7", "", hurt(3), Failed, "7/7"},
             {"TG016", "30", "", left(30), Holding, "30/30"},
             {"TG016", "30", "", left(29), Failed, "29/30"},
             {"TG018", "500", "", scores(499), Open, "499/500"},
             {"TG018", "500", "", scores(500), Achieved, "500/500"},
             {"TG019", "3", "", kills({0, 9, 18}), Achieved, "3/3"},
             {"TG020", "2", "3", kills({0, 1, 1.9}), Achieved, "3/3"},
             {"TG020", "2", "3", kills({0, 2.5, 3}), Open, "2/3"},
             {"TG020", "2", "3", kills({0, 2.5, 3, 4}), Achieved, "3/3"},
             {"TG021", "2", "", casts, Open, "1/2"},
         }) {
        SCOPED_TRACE(text(one.id, " ", one.prop1, " ", one.progress));
        build(1);
        const TollgateRow level = levelWith(1, {{one.id, one.prop1, one.prop2}});
        Mission mission(*battle, level);
        one.happens(mission);
        EXPECT_EQ(mission.missions()[0].flag, one.flag);
        EXPECT_EQ(mission.missions()[0].getShowPercent(), one.progress);
    }
}

TEST_F(MissionTest, AStarOfAnEarlierPlayCannotBeLostButADefeatGivesNone) {
    account().tollgate.update(Json::parse(R"([{"id": 1, "max_score": 5, "max_star": 1, "star_seq": [1, 1, 0],
                                               "remain_times": 1, "addition_times": 0}])"));
    Mission& mission = *build(1).mission; // asks for a win, a skill and an unhurt goal
    battle->terminal->onHurt(1);
    EXPECT_EQ(mission.missions()[2].flag, Achieved);
    mission.judgeTollgateComplete();
    EXPECT_THAT(mission.judgeMissionStar(), ElementsAre(0, 1, 0));
    mission.failClear();
    steps(1);
    EXPECT_EQ(mission.getMissionStar(), 0);
}

TEST_F(MissionTest, BonusesNeedAllStarsClearedBlocksAndFewTowers) {
    // Its bonuses: no obstacle left, tower T0101 twice at most, all stars.
    Mission& mission = *build(1).mission;
    for (const char* prototype : {"T0101", "T0201", "T0101"}) mission.judgeTowerUseComplete(prototype);
    mission.judgeTollgateComplete();
    EXPECT_THAT(mission.judgeBonusStar(), ElementsAre(1, 0, 1));

    mission.judgeTowerUseComplete("T0101");
    for (const Ref<Block>& block : std::vector(battle->blocks->blockList)) {
        EXPECT_EQ(mission.bonuses()[0].flag, Open);
        battle->blocks->attackBlock(*block, 1e9, AttackKind::Obstacle, "", nullptr);
    }
    mission.judgeUseComplete(MissionType::UseTowerSkills);
    mission.judgeTollgateComplete();
    EXPECT_THAT(mission.judgeBonusStar(), ElementsAre(0, 1, 0));
}

TEST_F(MissionTest, ABonusNeedsAGoalThatNobodyHasHurt) {
    TollgateRow level = build(1).level;
    level.Bonuses[0] = "Bonus1";
    for (const int lost : {0, 1}) {
        battle->mission = std::make_unique<Mission>(*battle, level);
        battle->terminal->HP = level.runOut - lost;
        battle->mission->judgeTollgateComplete();
        EXPECT_EQ(battle->mission->judgeBonusStar()[0], lost);
    }
}

TEST_F(MissionTest, BuildsAreCountedForABonusThatIsWonToo) {
    account().tollgate.update(Json::parse(R"([{"id": 1, "max_score": 5, "max_star": 3, "star_seq": [0, 0, 0],
                         "addition": [0, 0, 0], "remain_times": 1, "addition_times": 0}])"));
    Mission& mission = *build(1).mission; // allows tower T0101 twice
    for (const int left : {2, 1, 0, -1}) {
        EXPECT_EQ(mission.buildsLeft("T0101"), left);
        mission.judgeTowerUseComplete("T0101");
    }
    EXPECT_THAT(mission.judgeBonusStar(), ElementsAre(0, 0, 0));
}

TEST_F(MissionTest, TheClockLosesTheBattle) {
    build(1);
    battle->startGame();
    seconds(2);
    EXPECT_EQ(battle->clock->count, 0) << "only some levels have one";

    build(17);
    EXPECT_EQ(battle->hud->display->Wave.text(), "5:00");
    seconds(3);
    EXPECT_EQ(battle->clock->count, 300) << "it waits for the start";
    battle->startGame();
    battle->terminal->HP = 1000;
    seconds(7.5);
    EXPECT_EQ(battle->hud->display->Wave.text(), "4:53");
    battle->gamePause();
    seconds(3);
    battle->gameResume();
    EXPECT_EQ(battle->clock->count, 293);
    battle->clock->count = 6;
    seconds(4.5);
    EXPECT_FALSE(battle->isOver());
    EXPECT_GE(logged("Countdown_S_Hint01"), 1);
    seconds(2);
    EXPECT_TRUE(battle->isOver());
}

/// The drawer that shows the objectives of a battle.
class ConditionTest : public MissionTest {
protected:
    static Node& part(const std::string& name) {
        for (const Layout* layout : all<Layout>(scene()))
            if (layout->find("StarConditionButtonRetract")) return layout->get<Node>(name);
        throw std::runtime_error("no drawer");
    }
    static void touch(const std::string& name) {
        const Node& node = part(name);
        tap(node.toWindow({node.size().width / 2, node.size().height / 2}));
    }
};

TEST_F(ConditionTest, ItShowsHowFarThePlayerIs) {
    build(3); // asks for a number of things
    const auto& missions = battle->mission->missions();
    const auto counted = std::ranges::find_if(
        missions, [](const MissionItem& item) { return !item.getShowPercent().empty(); });
    ASSERT_NE(counted, missions.end());
    const std::string row = text(counted - missions.begin() + 1);
    const auto number = [&] { return dynamic_cast<Label&>(part("Number" + row)).text(); };
    EXPECT_EQ(number(), counted->getShowPercent());
    EXPECT_FALSE(part("Star" + row).visible() || part("Failure" + row).visible());
    const_cast<MissionItem&>(*counted).flag = Achieved;
    steps(1);
    EXPECT_EQ(number(), "");
    EXPECT_TRUE(part("Star" + row).visible());
    const_cast<MissionItem&>(*counted).flag = Failed;
    steps(1);
    EXPECT_TRUE(part("Failure" + row).visible());
    EXPECT_FALSE(part("Star" + row).visible());
}

TEST_F(ConditionTest, ItCountsTheObstaclesDownToNone) {
    build(1).startGame();
    const auto words = [] { return dynamic_cast<Label&>(part("TTF4")).text(); };
    const std::string& bonus = battle->mission->bonuses()[0].words;
    steps(1);
    EXPECT_EQ(words(), text(bonus, " (", battle->blocks->plainLeft(), ')'));
    while (battle->waves->state().current < battle->waves->state().count) battle->waves->setNextWave();
    steps(1);
    EXPECT_TRUE(battle->hud->display->get<Node>("CleanupNode1").children().empty()) << "nothing is reached";
    for (const Ref<Block>& block : std::vector(battle->blocks->blockList))
        battle->blocks->attackBlock(*block, 1e9, AttackKind::Tool, "", nullptr);
    steps(1);
    ASSERT_EQ(battle->blocks->plainLeft(), 0);
    EXPECT_EQ(words(), bonus);
}

TEST_F(ConditionTest, ItOpensAndCloses) {
    build(1);
    battle->startGame();
    const Node& ground = part("BG");
    const auto seen = [&] { return ground.windowPosition().x > 0; };
    touch("StarConditionButton");
    seconds(0.3);
    EXPECT_TRUE(seen());
    EXPECT_FALSE(part("StarConditionButton").visible());
    touch("BG");
    seconds(0.3);
    EXPECT_FALSE(seen());
    build(20001);
    EXPECT_ANY_THROW(part("BG")) << "event stages have no stars";
    EXPECT_EQ(battle->mission->getMissionStar(), 3);
}
