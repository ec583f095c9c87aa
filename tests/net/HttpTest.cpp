#include "src/net/Reply.h"
#include "src/frame/Config.h"
#include "tests/LoadedTables.h"
#include "tests/frame/Screens.h"
#include "tests/server/Program.h"

#include "src/net/Endpoints.h"

/// The game, and its servers as a program of their own.
class HttpTest : public Screens {
protected:
    std::unique_ptr<Program> program;
    std::unique_ptr<Endpoints> connection;

    void SetUp() override {
        Screens::SetUp();
        const auto accounts = engine().files.createFolder("accounts");
        writeFile(accounts / "settings.json", R"({"testPlatform": true, "computerPlayers": 10})");
        program = std::make_unique<Program>(accounts);
        config().ServerURL = text("127.0.0.1:", program->port());
        connection = std::make_unique<Endpoints>();
    }
    void TearDown() override {
        connection.reset();
        program.reset();
        config().ServerURL.clear();
        Screens::TearDown();
    }

    Reply ask(const std::function<void(const OnReply&)>& request) {
        std::optional<Reply> answer;
        request([&](const Reply& reply) { answer = reply; });
        EXPECT_TRUE(wait([&] { return answer.has_value(); })) << testing::PrintToString(texts());
        return answer.value_or(Reply{{}, "no reply"});
    }
};

/// Whatever is wrong with a field makes "HintInvalidParam", or another refusal than the one expected here.
TEST_F(HttpTest, ServersUnderstandAllThatTheGameAsks) {
    EXPECT_EQ(ask([](const OnReply& done) { server().CheckDevice(done); }).error, "");
    const Json login = ask([](const OnReply& done) { server().Login(done); }).data;
    ASSERT_TRUE(login.contains("tower"));
    const Json& hero = login.at("tower").at("hero").at(0);
    const std::string id = hero.at("id"), weapon = hero.at("equipment").at(0).begin().key();
    const std::vector<std::string> five(5, id);

    std::string offer, meritOffer, order;
    int64_t germ = 0;
    const auto report = [&](int level) {
        const Json none = Json::array();
        return Json{{"success", 0},
                    {"data",
                     {{"tollgate_id", level},
                      {"germ", germ},
                      {"use_props", none},
                      {"data_statistics", none},
                      {"gain_star", {0, 1, 1}},
                      {"gain_score", 5}}}};
    };
    struct Case {
        const char *what, *error;
        std::function<void(const OnReply&)> request;
        std::function<void(const Json&)> use = {};
    };
    const std::vector<Case> cases{
        {"names", "", [](auto& done) { server().CreateUserClickRandom(done); }},
        {"name", "", [](auto& done) { server().commitDisnameIcon(" 葱 & =b ", 3, done); }},
        {"players", "",
         [](auto& done) {
             server().GetFriendInfo({1, server().Uin}, done);
         }},
        {"gold", "", [](auto& done) { server().FastPurchase(Endpoints::Gold, done); }},
        {"stamina", "HintInsufficientDiamond",
         [](auto& done) { server().FastPurchase(Endpoints::Stamina, done); }},
        {"tries", "HintInvalidOperation", [](auto& done) { server().BuyTollgateChallengeChance(1, done); }},
        {"code", "HintInvalidCDKEY", [](auto& done) { server().ExchangeCDKey("a&b", done); }},
        {"feedback", "", [](auto& done) { server().SendFeedback("a&sign=b", done); }},
        {"notices", "", [](auto& done) { server().GetNotice(done); }},
        {"level", "", [](auto& done) { server().enterTollgate(1, done); },
         [&](const Json& entry) { germ = entry.at("germ"); }},
        {"victory", "", [&](auto& done) { server().GameEnd("game_end", report(1), done); }},
        {"next level", "", [](auto& done) { server().enterTollgate(2, done); },
         [&](const Json& entry) { germ = entry.at("germ"); }}, // the next two heroes make five
        {"next victory", "", [&](auto& done) { server().GameEnd("game_end", report(2), done); }},
        {"endless", "", [](auto& done) { server().startEndless(done); },
         [&](const Json& entry) { germ = entry.at("germ"); }},
        {"its end", "", [&](auto& done) { server().GameEnd("endless_game_end", report(10001), done); }},
        {"sweep", "HintNothreeStar", [](auto& done) { server().Raid(1, 2, done); }},
        {"ranking", "", [](auto& done) { server().GetTollgateRank(1, done); }},
        {"endless ranking", "", [](auto& done) { server().getInfinityWorldRank(done); }},
        {"events", "", [](auto& done) { server().GetActivityStage(done); }},
        {"goods", "HintInsufficientDiamond", [](auto& done) { server().BuyGoods("Time_1", done); }},
        {"offers", "", [](auto& done) { server().GetLimitShop(done); },
         [&](const Json& shop) { offer = shop.at("limit_shop").at(5).at("type_id"); }},
        {"an offer", "", [&](auto& done) { server().BuyLimitShopItem(offer, done); }},
        {"draw", "", [](auto& done) { server().LotteryReward("Lottery_11", done); }},
        {"order", "", [](auto& done) { server().GetOrder("Dmd_201", "2", done); },
         [&](const Json& opened) { order = opened.at("bill_no"); }},
        {"delivery", "", [&](auto& done) { server().QueryOrder(0, order, done); }},
        {"receipt", "",
         [](auto& done) { server().BuyEnd(R"({"transaction":"1","product":"x.2"})", "Dmd_201", done); }},
        {"mail", "", [](auto& done) { server().GetMail(done); }},
        {"a mail", "HintMailNotExist", [](auto& done) { server().GetMailAttach("1", done); }},
        {"all mails", "", [](auto& done) { server().GetMassAttachMail(Endpoints::SystemMail, done); }},
        {"task", "HintMissionUnfinish", [](auto& done) { server().GetTaskReward(101, done); }},
        {"login reward", "", [](auto& done) { server().GetLoginReward(1, done); }},
        {"achievement", "HintAchievementUnfinish",
         [](auto& done) { server().GetAchievementReward(1000, "1001", done); }},
        {"chest", "HintActivityRewardUnfinish", [](auto& done) { server().GetActivityReward(100, done); }},
        {"team", "HintTowerPosError", [&](auto& done) { server().ChangeTower(five, done); }},
        {"levels", "", [&](auto& done) { server().CharacterUpgrade(id, 1, done); }},
        {"promotion", "HintInsufficientMaterial", [&](auto& done) { server().CharacterAdvance(id, done); }},
        {"one click", "", [&](auto& done) { server().CharacterAutoUpgrade1(id, done); }},
        {"new hero", "HintInsufficientMaterial", [](auto& done) { server().composeTower("T0701", done); }},
        {"oil", "",
         [&](auto& done) {
             server().UpgradeQuipment(id, weapon, {{"DJ013", 1}}, done);
         }},
        {"legion", "", [](auto& done) { server().GetMainPvpInfo(0, done); }},
        {"opponents", "", [](auto& done) { server().GetPvpEnemy(done); }},
        {"challenge", "HintEnemyRankChange", [](auto& done) { server().startBattle(0, 1, 99, 11, done); }},
        {"its result", "HintBattleDataError", [](auto& done) { server().PVPResult(0, true, done); }},
        {"rank reward", "", [](auto& done) { server().GetPvpReward(done); }},
        {"lords", "HintTowerPosError", [&](auto& done) { server().ChangeCorps(five, done); }},
        {"corps", "", [&](auto& done) { server().UpgradeCorps(id, 2, done); }},
        {"merit shop", "", [](auto& done) { server().GetPvpShopItems(false, done); },
         [&](const Json& shop) { meritOffer = shop.at("corps_shop").at(0).at("type_id"); }},
        {"merit offer", "HintMeritPointNotEnough",
         [&](auto& done) { server().BuyPvpShopItem(meritOffer, 1, done); }},
    };
    for (const auto& [what, error, request, use] : cases) {
        SCOPED_TRACE(what);
        const Reply reply = ask(request);
        EXPECT_EQ(reply.error, error);
        if (reply && use) use(reply.data);
    }

    server().SetGiftClose(1);
    server().SyncGuildStep("Tollgate1012", 1);
    wait([] { return !engine().http.busy(); });
    const Json kept = ask([](const OnReply& done) {
                          server().GetUserInfo({"gift_close", "step_guide"}, done);
                      }).data;
    EXPECT_EQ(kept.at("gift_close"), 1);
    EXPECT_THAT(kept.at("step_guide"), testing::Contains(Json{{"key", "Tollgate1012"}, {"val", 1}}));
}
