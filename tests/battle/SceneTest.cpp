#include "src/account/Account.h"
#include "src/battle/GameMap.h"
#include "src/battle/GameScene.h"
#include "src/frame/GameEvents.h"
#include "src/net/Endpoints.h"
#include "src/net/LocalServer.h"
#include "tests/battle/BattleField.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(BattleField, StatusGoesItsWay) {
    using enum BattleStatus;
    struct Case {
        BattleStatus from, to;
        bool accepted;
        bool blocked; ///< whether menus keep touches from the field afterwards
    };
    for (const auto& [from, to, accepted, blocked] :
         {Case{Prepare, Start, true, false}, Case{Prepare, Pause, false, true},
          Case{Prepare, Over, true, true}, Case{Start, Pause, true, true}, Case{Start, Over, true, true},
          Case{Pause, Start, true, false}, Case{Pause, Pause, false, true}, Case{Pause, Over, true, true},
          Case{Over, Over, false, true}, Case{Over, Pause, false, true}, Case{Over, Prepare, true, true}}) {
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

/// The game and its servers, from the login on.
class SceneTest : public BattleField {
protected:
    std::unique_ptr<LocalServer> servers;
    std::unique_ptr<Endpoints> connection;
    std::vector<std::string> asked; ///< endpoints
    std::string lastBody;
    bool refuses = false;

    void SetUp() override {
        BattleField::SetUp();
        writeFile(engine().files.createFolder("server") / "settings.json", R"({"computerPlayers": 10})");
        servers = std::make_unique<LocalServer>();
        connection = std::make_unique<Endpoints>(
            [this](const std::string& address, const std::string& body, auto done) {
                const std::string endpoint = address.substr(address.find('/') + 1);
                asked.push_back(endpoint);
                lastBody = body;
                if (refuses)
                    return engine().later([=] { done(R"({"result": 1, "error": "HintNetError"})"); });
                servers->post(endpoint, body, done);
            });
        GameScene::screens = {.leaveBattle = [] { engine().director.replace(makeLayer()); }};
        newAccount();
        ask([](const OnReply& done) { server().CheckDevice(done); });
        account().apply(ask([](const OnReply& done) { server().Login(done); }));
        account().apply(ask([](const OnReply& done) { server().GetUserInfo({"stage", "backpack"}, done); }));
        account().tollgate.setTollgate(1);
        asked.clear();
    }
    void TearDown() override {
        engine().director.replace(makeLayer());
        steps(1);
        connection.reset();
        servers.reset();
        BattleField::TearDown();
    }
    Json ask(const std::function<void(const OnReply&)>& request) {
        std::optional<Reply> answer;
        request([&](const Reply& reply) { answer = reply; });
        EXPECT_TRUE(wait([&] { return answer.has_value(); }));
        EXPECT_EQ(answer->error, "");
        return answer->data;
    }
    GameScene* scene() { return dynamic_cast<GameScene*>(&engine().director.scene()); }
    /// Whether another battle than this one begins.
    bool begins(const Battle* last = nullptr) {
        return wait([&] {
            Battle* const now = scene() ? scene()->battle() : nullptr;
            return now && now != last && now->isPlaying();
        });
    }
};

TEST_F(SceneTest, ALevelIsEnteredReportedAndPlayedAgain) {
    GameScene::normalStart();
    ASSERT_TRUE(begins());
    EXPECT_THAT(asked, ElementsAre("enter_tollgate"));

    Battle* const first = scene()->battle();
    first->score = 900;
    first->gameover(true);
    first->gameover(false); // a kill and a leak in the same step
    bool shown = false;
    GameScene::screens.showResult = [&](GameScene&, const GameScene::Outcome& outcome) {
        shown = true;
        EXPECT_TRUE(outcome.win);
        EXPECT_EQ(outcome.bestScore, 0) << "the best before this battle";
    };
    ASSERT_TRUE(wait([&] { return shown; }));
    EXPECT_THAT(asked, ElementsAre("enter_tollgate", "game_end"));
    EXPECT_EQ(account().tollgate.getScore(1), 900);

    scene()->playAgain();
    ASSERT_TRUE(begins(first));
    EXPECT_THAT(asked, ElementsAre("enter_tollgate", "game_end", "enter_tollgate"));
    EXPECT_EQ(scene()->battle()->score, 0);
}

TEST_F(SceneTest, TheMenuLeadsOutOfTheBattle) {
    GameScene::normalStart();
    ASSERT_TRUE(wait([&] { return scene(); }));
    engine().events.send(MSG_BACKGROUND);
    EXPECT_FALSE(engine().director.paused()) << "it has not begun";
    ASSERT_TRUE(begins());

    engine().events.send(MSG_BACKGROUND);
    EXPECT_TRUE(engine().director.paused());
    ASSERT_TRUE(press("继续"));
    EXPECT_TRUE(scene()->battle()->isPlaying());
    EXPECT_FALSE(engine().director.paused());
    EXPECT_FALSE(button("继续"));

    scene()->openMenu();
    const Battle* const first = scene()->battle();
    ASSERT_TRUE(press("重新开始"));
    EXPECT_THAT(lastBody, HasSubstr(R"("success":2)"));
    ASSERT_TRUE(begins(first));
    EXPECT_THAT(asked, ElementsAre("enter_tollgate", "game_end", "enter_tollgate"));

    // The report fails and is sent again.
    scene()->openMenu();
    refuses = true;
    ASSERT_TRUE(press("退出"));
    ASSERT_TRUE(press("再来一次"));
    refuses = false;
    ASSERT_TRUE(press("再来一次"));
    EXPECT_THAT(lastBody, HasSubstr(R"("success":1)"));
    ASSERT_TRUE(wait([&] { return !scene(); }));
}
