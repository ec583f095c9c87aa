#include "engine/Sprite.h"
#include "engine/Window.h"
#include "src/account/GuildHelper.h"
#include "src/battle/BackgroundLayer.h"
#include "src/battle/LevelPreview.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/common/GameEvents.h"
#include "tables/Tables.h"
#include "tests/account/Levels.h"
#include "tests/battle/BattleField.h"
#include "tests/battle/SceneField.h"

TEST_F(Screens, GroundsFillTheLongestAndTheWidestWindow) {
    addArt();
    for (const auto& [width, height] : {std::pair{100, 300}, {300, 100}}) {
        const Size window = Window({.width = width, .height = height, .offscreen = true}).points();
        for (const std::string& ground :
             {BackgroundLayer::picture("1"), BackgroundLayer::picture("2"), BackgroundLayer::picture("3"),
              BackgroundLayer::picture("20000"), std::string("bg/pvpBG1.png")}) {
            const Size size = make<Sprite>(ground)->size();
            EXPECT_TRUE(size.width >= window.width && size.height >= window.height)
                << ground << " in " << window.width << " x " << window.height;
        }
    }
}

TEST_F(BattleField, StatusGoesItsWay) {
    using enum BattleStatus;
    struct Case {
        BattleStatus from, to;
        bool accepted;
        bool blocked; ///< whether menus keep touches from the field afterwards
    };
    for (const auto& [from, to, accepted, blocked] :
         {Case{Prepare, Start, true, false}, Case{Prepare, Pause, false, false},
          Case{Prepare, Over, true, true}, Case{Start, Pause, true, true}, Case{Start, Over, true, true},
          Case{Pause, Start, true, false}, Case{Pause, Pause, false, true}, Case{Pause, Over, true, true},
          Case{Over, Over, false, true}, Case{Over, Pause, false, true}, Case{Over, Prepare, true, false}}) {
        SCOPED_TRACE(text(int(from), " to ", int(to)));
        Battle& one = build(1);
        if (from != Prepare) one.changeStatus(Start);
        if (from != Start) one.changeStatus(from);
        ASSERT_EQ(one.status(), from);
        EXPECT_EQ(one.changeStatus(to), accepted);
        EXPECT_EQ(one.status(), accepted ? to : from);
        EXPECT_EQ(one.ui->touchEnabled(), blocked);
    }
    build(1).changeStatus(Over);
    EXPECT_ANY_THROW(battle->changeStatus(Start));
    EXPECT_FALSE(battle->gameResume()) << "a lesson or a card may end after the battle";
}

TEST_F(BattleField, EveryLevelCanBeShownAndBegun) {
    int levels = 0;
    for (const TollgateRow& row : tables().TollgateScv) {
        if (tables().WaveCsv.find(row.ID).empty() && row.ID != 10001) continue;
        SCOPED_TRACE(row.ID);
        ++levels;
        scene().add(getSceneCapture(row.ID));
        build(row.ID).startGame();
        steps(2);
        scene().removeChildren();
    }
    EXPECT_GE(levels, 187);
    EXPECT_FALSE(engine().halted());
}

TEST_F(SceneField, ALevelIsEnteredReportedAndPlayedAgain) {
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    Battle* const first = field()->battle();
    first->score = 900;
    bool shown = false;
    GameScene::screens.showResult = [&](GameScene&, const GameScene::Outcome& outcome) {
        shown = true;
        EXPECT_TRUE(outcome.win);
        EXPECT_EQ(outcome.bestScore, 0) << "the best before this battle";
    };
    first->gameOver(true, MapPoint{200, 200});
    first->gameOver(false); // a kill and a leak in the same step
    EXPECT_EQ(asked("game_end"), 1) << "before the boxes fall: who leaves now has won";
    ASSERT_TRUE(wait([&] { return shown; }));
    EXPECT_EQ(asked("game_end"), 1);
    EXPECT_EQ(account().tollgate.getScore(1), 900);

    field()->flow.playAgain();
    ASSERT_TRUE(begins(first));
    EXPECT_EQ(asked("game_end"), 1);
    EXPECT_EQ(asked("enter_tollgate"), 2);
    EXPECT_EQ(field()->battle()->score, 0);
}

TEST_F(SceneField, WeakTeamsHurtLess) {
    openEndless();
    account().tollgate.setTollgate(6);
    account().guideSteps["Tollgate6"] = 1;
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    EXPECT_LT(field()->battle()->entry.hurtFactor, 1);
}

TEST_F(SceneField, GameAndServerFindTheSameChests) {
    openEndless();
    BattleFlow::startInfinity();
    ASSERT_TRUE(begins());
    Battle& battle = *field()->battle();
    while (battle.waves->state().current < 8) {
        steps(1);
        for (Monster& monster : *battle.monsters)
            monster.beAttackByHurt(nullptr, AttackKind::Obstacle, 1e9, "");
    }
    clock.time += 300; // or the server would not believe it
    const int chests = battle.drops->collected();
    EXPECT_GT(chests, 0);
    std::optional<GameScene::Outcome> result;
    GameScene::screens.showResult = [&](GameScene&, const GameScene::Outcome& outcome) { result = outcome; };
    battle.terminal->onHurt(100);
    ASSERT_TRUE(wait([&] { return result.has_value(); }));
    int given = 0;
    for (const Json& drop : result->drop_list)
        if (drop.contains("effect")) // what a thief leaves, perhaps gold
            ++given;
        else if (drop.at("drop_id") != "gold") // which the waves pay
            given += drop.at("count").get<int>();
    EXPECT_GE(given, chests);
}

TEST_F(SceneField, ANewModeIsExplainedInItsOwnBattles) {
    openEndless();
    winLevels(1, 5);
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    EXPECT_FALSE(GuildHelper::isDone(Lessons::Endless));
    const Battle* const ordinary = field()->battle();
    BattleFlow::startInfinity();
    ASSERT_TRUE(begins(ordinary));
    EXPECT_TRUE(GuildHelper::isDone(Lessons::Endless));
}

TEST_F(SceneField, TheMenuLeadsOutOfTheBattle) {
    BattleFlow::normalStart();
    ASSERT_TRUE(wait([&] { return field(); }));
    engine().device.raise(AppEvent::Background);
    steps(1);
    EXPECT_FALSE(engine().director.paused()) << "it has not begun";
    ASSERT_TRUE(wait([] { return engine().director.paused(); })) << "nobody is there to fight";
    engine().device.raise(AppEvent::Foreground);
    steps(1);
    press("Continue");
    EXPECT_TRUE(field()->battle()->isPlaying());

    engine().events.send(MSG_BACKGROUND);
    EXPECT_TRUE(engine().director.paused());
    press("Continue");
    EXPECT_TRUE(field()->battle()->isPlaying());
    EXPECT_FALSE(engine().director.paused());

    field()->menu()->open();
    const Battle* const first = field()->battle();
    press("Restart");
    ASSERT_TRUE(begins(first));
    EXPECT_EQ(logged(R"("success":2)"), 1);
    EXPECT_EQ(asked("enter_tollgate"), 2);

    field()->menu()->open();
    press("Leave");
    ASSERT_TRUE(wait([&] { return !field(); }));
    EXPECT_EQ(logged(R"("success":1)"), 1);
    EXPECT_FALSE(engine().director.paused());
}

TEST_F(SceneField, AnEventWithoutATextIsCalledAsItsRowSays) {
    messageLanguage = "none";
    GameScene::start({.level = 20001});
    ASSERT_TRUE(begins());
    field()->menu()->open();
    EXPECT_THAT(texts(), testing::Contains(tables().TollgateScv.at(20001).Information));
}

TEST_F(SceneField, NoBattleIsGivenUpForOneThatCannotBegin) {
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    account().apply({{"update_tollgate",
                      {{{"id", 1},
                        {"max_score", 1},
                        {"max_star", 1},
                        {"star_seq", {0, 1, 1}},
                        {"remain_times", 0},
                        {"addition_times", 0}}}}});
    field()->menu()->open();
    press("Restart");
    EXPECT_THAT(texts(), testing::Contains(getMessage("HintTollgateRestriction")));
    EXPECT_EQ(all<Layout>(scene()).back()->get<Node>("Box").scaleX(), 1)
        << "nothing pops in while all stands";
    press(ok());
    press("Continue");
    EXPECT_TRUE(field()->battle()->isPlaying());
    EXPECT_EQ(asked("game_end"), 0);
}

TEST_F(SceneField, EveryRunHasTheThiefThatTheServerPays) {
    openEndless();
    BattleFlow::startInfinity();
    const Battle* last = nullptr;
    for (int run = 0; run < 8; ++run) {
        ASSERT_TRUE(begins(last));
        last = field()->battle();
        const auto entry = std::ranges::find_if(log.rbegin(), log.rend(), [](const std::string& line) {
            return line.starts_with("I:local/get_endless_germ");
        });
        EXPECT_THAT(*entry, testing::HasSubstr(text(R"(\"bt\":\")", last->entry.bt, R"(\")")));
        field()->menu()->open();
        press("Restart");
    }
}

TEST_F(SceneField, AFailedReportCanBeSentAgain) {
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    const int64_t germ = std::exchange(account().game.germ, 1); // the server knows of no such battle
    field()->battle()->gameOver(false);
    pressSoon("Again");
    ASSERT_TRUE(wait([&] { return asked("game_end") == 2; }));
    account().game.germ = germ;
    pressSoon("Again");
    pressSoon("Leave");
    EXPECT_EQ(asked("game_end"), 3);
    EXPECT_TRUE(wait([&] { return !field(); }));
}
