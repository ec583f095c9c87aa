#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/ToolManager.h"
#include "src/battle/monsters/MonsterManager.h"
#include "tables/Prizes.h"
#include "tables/Rules.h"
#include "tests/battle/SceneField.h"
#include "tests/battle/TowerField.h"

class ToolTest : public TowerField {
protected:
    ToolManager& tools() { return *battle->tools; }
    GameBattleMain::Display& display() { return *battle->hud->display; }
    void tapTool(int number) { tap(display().get<Node>(text("Skill_", number)).windowPosition()); }
    Battle& begin(int freezes, int slows) {
        account().player.updateBackpack({{"property", {{"DJ202", freezes}, {"DJ003", slows}}}});
        account().guideSteps = {{"Tollgate6", 1}, {"Tollgate14", 1}};
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
        steps(1);
        return *battle;
    }
};

TEST_F(ToolTest, FreezesAllForAWhile) {
    begin(150, 0);
    EXPECT_EQ(display().get<Label>("SkillQuantity2").text(), "99");
    Monster &one = place({200, 680}), &boss = place({400, 680}, "M00106");
    ASSERT_TRUE(boss.isBoss());
    for (Monster* monster : {&one, &boss}) monster->continueMoving();
    tapTool(2);
    EXPECT_FALSE(one.canMove() || boss.canMove());
    EXPECT_EQ(tools().number(ToolManager::Freeze), 149);
    steps(1);
    EXPECT_FALSE(display().get<Button>("Skill_2").enabled());
    seconds(tables().ToolCsv.at(ICE_TOOL).cd - 1);
    battle->gamePause();
    seconds(5);
    battle->gameResume();
    tapTool(2);
    EXPECT_EQ(tools().number(ToolManager::Freeze), 149) << "it cools down, but not in a pause";
    seconds(1.1);
    tapTool(2);
    EXPECT_EQ(tools().number(ToolManager::Freeze), 148);
}

TEST_F(ToolTest, SlowsWavesAndNewcomers) {
    addArt();
    begin(0, 1);
    tapTool(1);
    EXPECT_TRUE(battle->monsters->mSlowTool);
    const Monster& late = place({200, 680});
    EXPECT_TRUE(late.buffExist(StatusKind::SlowByPercentNoColor));
    const double lasts = tables().ToolCsv.at(SLOW_TOOL).toolEff2;
    seconds(lasts - 2);
    tools().useToolFree(ToolManager::Slow); // for as long again
    seconds(lasts - 0.1);
    EXPECT_TRUE(battle->monsters->mSlowTool);
    seconds(0.2);
    EXPECT_FALSE(battle->monsters->mSlowTool);
    EXPECT_FALSE(late.buffExist(StatusKind::SlowByPercentNoColor));
}

TEST_F(ToolTest, TheNextMonstersAreHeldBack) {
    addArt();
    const auto arrivals = [this](bool slow) {
        BattleField::build(1).startGame();
        if (slow) tools().useToolFree(ToolManager::Slow);
        seconds(8);
        return battle->monsters->mNormalNumber;
    };
    EXPECT_LT(arrivals(true), arrivals(false));
}

class ToolShopTest : public SceneField {
protected:
    ToolShopTest() { settings["startDiamonds"] = 5 * findGoods("Freeze_1")->UseNumber / 2; }
};

TEST_F(ToolShopTest, BuysOneInTheMiddleOfABattle) {
    account().guideSteps["Tollgate14"] = 1;
    Ref<Node> shop;
    GameScene::screens.open = [&](const std::string& screen, const Json&) {
        EXPECT_EQ(screen, "ShopUI");
        shop = make<Node>();
        scene().add(shop);
        return shop;
    };
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    Battle& battle = *field()->battle();
    const int given = battle.tools->number(ToolManager::Freeze);
    EXPECT_GT(given, 0) << "a new player tries what the lesson shows";
    for (int i = 0; i < given; ++i) account().game.addUseProp("DJ202");
    const auto pressTool = [&](const std::string& answer) {
        tap(battle.hud->display->get<Button>("Skill_2").windowPosition());
        EXPECT_TRUE(battle.isPause());
        press(answer);
    };
    pressTool("Cancel");
    EXPECT_TRUE(battle.isPlaying());

    for (int bought = 1; bought <= 2; ++bought) {
        pressTool(ok());
        EXPECT_TRUE(wait([&] { return account().game.use_props.at(0).num == given + bought; }));
        EXPECT_TRUE(battle.isPlaying());
        EXPECT_EQ(battle.tools->number(ToolManager::Freeze), 0);
        seconds(tables().ToolCsv.at(ICE_TOOL).cd + 0.2);
    }
    pressTool(ok());
    EXPECT_TRUE(wait([&] { return std::ranges::count(texts(), getMessage("HintInsufficientDiamond")); }));
    press(ok());
    ASSERT_TRUE(shop);
    EXPECT_TRUE(battle.isPause());
    shop->remove();
    EXPECT_TRUE(battle.isPlaying());
}

TEST_F(ToolShopTest, TheButtonsStayTrueAfterTheReport) {
    account().guideSteps["Tollgate14"] = 1;
    bool shown = false;
    GameScene::screens.showResult = [&](GameScene&, const GameScene::Outcome&) { shown = true; };
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    Battle& battle = *field()->battle();
    const int held = battle.tools->number(ToolManager::Freeze);
    battle.tools->useTool(ToolManager::Freeze);
    battle.gameOver(false);
    ASSERT_TRUE(wait([&] { return shown; }));
    EXPECT_EQ(battle.tools->number(ToolManager::Freeze), held - 1);
}

/// Two fingers can do that.
TEST_F(ToolShopTest, AnOfferOutlivesItsBattle) {
    account().guideSteps["Tollgate14"] = 1;
    BattleFlow::normalStart();
    ASSERT_TRUE(begins());
    for (const std::string& answer : {ok(), std::string("Cancel")}) {
        const Weak<Battle> battle = field()->battle();
        while (battle->tools->number(ToolManager::Freeze)) account().game.addUseProp("DJ202");
        tap(battle->hud->display->get<Button>("Skill_2").windowPosition());
        field()->flow.restart();
        ASSERT_TRUE(wait([&] { return !battle; }));
        press(answer);
        ASSERT_TRUE(begins());
    }
    EXPECT_EQ(asked("buy_goods"), 0);
}
