#include "src/common/Config.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"
#include "tables/Rules.h"
#include "tables/Tables.h"
#include "tests/LoadedTables.h"
#include "tests/common/Screens.h"
#include "tools/run/ServerProgram.h"

/// The game, and its servers as a program of their own.
class HttpTest : public Screens {
protected:
    std::unique_ptr<ServerProgram> program;
    std::unique_ptr<Endpoints> connection;

    void SetUp() override {
        Screens::SetUp();
        const auto accounts = engine().files.createFolder("accounts");
        const int price = tables().NormalShop.at(QUICK_GOLD).UseNumber;
        const Json settings{{"testPlatform", true}, {"computerPlayers", 10}, {"startDiamonds", price}};
        writeFile(accounts / "settings.json", settings.dump());
        program = std::make_unique<ServerProgram>(accounts);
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
        request({nobody, [&](const Reply& reply) { answer = reply; }});
        EXPECT_TRUE(wait([&] { return answer.has_value(); })) << testing::PrintToString(texts());
        return answer.value_or(Reply{{}, "no reply"});
    }
};

/// Whatever is wrong with a field makes "HintInvalidParam", or another refusal than the one expected here.
TEST_F(HttpTest, ServersUnderstandAllThatTheGameAsks) {
    EXPECT_EQ(ask([](const OnReply& done) { server().checkDevice(done); }).error, "");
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
        {"names", "", [](auto& done) { server().createUserClickRandom(done); }},
        {"name", "", [](auto& done) { server().commitDisplayNameIcon(" 葱 & =b ", 3, done); }},
        {"players", "",
         [](auto& done) {
             server().getFriendInfo({1, server().Uin}, done);
         }},
        {"gold", "", [](auto& done) { server().fastPurchase(Endpoints::Gold, done); }},
        {"stamina", "HintInsufficientDiamond",
         [](auto& done) { server().fastPurchase(Endpoints::Stamina, done); }},
        {"tries", "HintInvalidOperation", [](auto& done) { server().buyTollgateChallengeChance(1, done); }},
        {"code", "HintInvalidCDKEY", [](auto& done) { server().exchangeCDKey("a&b", done); }},
        {"feedback", "", [](auto& done) { server().sendFeedback("a&sign=b", done); }},
        {"notices", "", [](auto& done) { server().getNotice(done); }},
        {"level", "", [](auto& done) { server().enterTollgate(1, done); },
         [&](const Json& entry) { germ = entry.at("germ"); }},
        {"victory", "", [&](auto& done) { server().gameEnd("game_end", report(1), done); },
         [&](const Json&) { // the next levels open the other modes
             for (int level = 2; level <= 15; ++level) {
                 germ = ask([&](auto& done) { server().enterTollgate(level, done); }).data.at("germ");
                 ask([&](auto& done) { server().gameEnd("game_end", report(level), done); });
             }
         }},
        {"endless", "", [](auto& done) { server().startEndless(done); },
         [&](const Json& entry) { germ = entry.at("germ"); }},
        {"its end", "", [&](auto& done) { server().gameEnd("endless_game_end", report(10001), done); }},
        {"sweep", "HintNothreeStar", [](auto& done) { server().Raid(1, 2, done); }},
        {"ranking", "", [](auto& done) { server().getTollgateRank(1, done); }},
        {"endless ranking", "", [](auto& done) { server().getInfinityWorldRank(done); }},
        {"events", "", [](auto& done) { server().getActivityStage(done); }},
        {"goods", "HintInsufficientDiamond", [](auto& done) { server().buyGoods("Time_1", done); }},
        {"offers", "", [](auto& done) { server().getLimitShop(done); },
         [&](const Json& shop) { offer = shop.at("limit_shop").at(3).at("type_id"); }},
        {"an offer", "", [&](auto& done) { server().buyLimitShopItem(offer, done); }},
        {"draw", "", [](auto& done) { server().lotteryReward("Lottery_11", done); }},
        {"order", "", [](auto& done) { server().getOrder("Dmd_201", "2", done); },
         [&](const Json& opened) { order = opened.at("bill_no"); }},
        {"delivery", "", [&](auto& done) { server().queryOrder(0, order, done); }},
        {"receipt", "",
         [](auto& done) { server().buyEnd(R"({"transaction":"1","product":"x.2"})", "Dmd_201", done); }},
        {"mail", "", [](auto& done) { server().getMail(done); }},
        {"a mail", "HintMailNotExist", [](auto& done) { server().getMailAttach("1", done); }},
        {"all mails", "", [](auto& done) { server().getMassAttachMail(Endpoints::SystemMail, done); }},
        {"task", "HintMissionUnfinish", [](auto& done) { server().getTaskReward(101, done); }},
        {"login reward", "", [](auto& done) { server().getLoginReward(1, done); }},
        {"achievement", "HintAchievementUnfinish",
         [](auto& done) { server().getAchievementReward(1000, "1001", done); }},
        {"chest", "HintActivityRewardUnfinish", [](auto& done) { server().getActivityReward(100, done); }},
        {"team", "HintTowerPosError", [&](auto& done) { server().changeTower(five, done); }},
        {"levels", "", [&](auto& done) { server().characterUpgrade(id, 1, done); }},
        {"promotion", "HintTowerNotExist", [](auto& done) { server().characterAdvance("0", done); }},
        {"one click", "", [&](auto& done) { server().CharacterAutoUpgrade1(id, done); }},
        {"new hero", "HintInsufficientMaterial", [](auto& done) { server().composeTower("T0701", done); }},
        {"oil", "",
         [&](auto& done) {
             server().upgradeEquipment(id, weapon, {{"DJ013", 1}}, done);
         }},
        {"legion", "", [](auto& done) { server().getMainPvpInfo(0, done); }},
        {"opponents", "", [](auto& done) { server().getPvpEnemy(done); }},
        {"challenge", "HintEnemyRankChange", [](auto& done) { server().startBattle(0, 1, 99, 11, done); }},
        {"its result", "HintBattleDataError", [](auto& done) { server().pvpResult(0, true, done); }},
        {"rank reward", "", [](auto& done) { server().getPvpReward(done); }},
        {"lords", "HintTowerPosError", [&](auto& done) { server().changeCorps(five, done); }},
        {"corps", "", [&](auto& done) { server().upgradeCorps(id, 2, done); }},
        {"merit shop", "", [](auto& done) { server().getPvpShopItems(false, done); },
         [&](const Json& shop) { meritOffer = shop.at("corps_shop").at(0).at("type_id"); }},
        {"merit offer", "HintMeritPointNotEnough",
         [&](auto& done) { server().buyPvpShopItem(meritOffer, 1, done); }},
    };
    for (const auto& [what, error, request, use] : cases) {
        SCOPED_TRACE(what);
        const Reply reply = ask(request);
        EXPECT_EQ(reply.error, error);
        if (reply && use) use(reply.data);
    }

    server().setGiftClose(1);
    server().syncGuildStep("Tollgate1012", 1);
    wait([] { return !engine().http.busy(); });
    const Json kept = ask([](const OnReply& done) {
                          server().getUserInfo({"gift_close", "step_guide"}, done);
                      }).data;
    EXPECT_EQ(kept.at("gift_close"), 1);
    EXPECT_THAT(kept.at("step_guide"), testing::Contains(Json{{"key", "Tollgate1012"}, {"val", 1}}));
}
