#include "src/account/Account.h"
#include "src/battle/GameMap.h"
#include "src/battle/GameScene.h"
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
            Connection::Screens{}, [this](const std::string& address, const std::string& body, auto done) {
                const std::string endpoint = address.substr(address.find('/') + 1);
                asked.push_back(endpoint);
                lastBody = body;
                if (refuses)
                    return engine().later([=] { done(R"({"result": 1, "error": "HintNetError"})"); });
                servers->post(endpoint, body, done);
            });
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
};

TEST_F(SceneTest, ALevelIsEnteredFoughtAndReported) {
    GameScene::normalStart();
    ASSERT_TRUE(wait([&] { return scene() && scene()->battle() && scene()->battle()->isPlaying(); }));
    EXPECT_THAT(asked, ElementsAre("enter_tollgate"));
}
