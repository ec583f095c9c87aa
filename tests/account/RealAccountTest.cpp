#include "base/Json.h"
#include "src/account/PlayerAccount.h"
#include "tests/net/RealServers.h"

/// An account on the real game server.
class RealAccountTest : public RealServers {
protected:
    void logIn() {
        const Json reply = ask([](const OnReply& done) { server().Login(done); });
        newAccount();
        account().apply(reply);
        for (const std::vector<std::string>& parts :
             {std::vector<std::string>{"stage"},
              {"backpack", "mission", "achievement", "step_guide", "shop", "lottery", "competitive"}})
            take([&](const OnReply& done) { server().getUserInfo(parts, done); });
    }
    Json take(const std::function<void(const OnReply&)>& request) {
        const Json reply = ask(request);
        account().apply(reply);
        return reply;
    }
    Json win(int level) {
        const Json entry = take([&](const OnReply& done) { server().enterTollgate(level, done); });
        GameData& game = account().game;
        game.init(level, entry.at("germ"));
        game.tower("T0101").build_count = 3;
        game.addKillMonster("T0101", tables().MonsterCsv.at("M00101"));
        game.addUseProp("DJ013");
        game.gain_star = {0, 0, 1};
        game.addition = {1, 0, 1};
        game.gain_score = 4200;
        return take([&](const OnReply& done) { server().gameEnd("game_end", game.report(), done); });
    }

    /// All that can be compared of what the game knows.
    static Json picture() {
        const PlayerAccount& all = account();
        const PlayerData& player = all.player;
        Json json{{"gold", player.mGold},
                  {"gem", player.mGem},
                  {"stamina", player.mStrength},
                  {"level", player.mLevel},
                  {"exp", player.mExp},
                  {"tools", player.toolsNumber},
                  {"pieces", player.towerPiece},
                  {"materials", player.mMaterials},
                  {"bonds", player.FateData},
                  {"points", player.activity_value},
                  {"draws", player.mSingleDraws},
                  {"stamina bought", player.strengthBuyTimes - 1},
                  {"logins", {player.mLoginTimes, player.mRewardList}},
                  {"stars", all.tollgate.getTotalStar()},
                  {"open", {all.tollgate.getLastUnlock(), all.tollgate.getLastUnlockHard()}}};
        for (auto& counts : {&json["tools"], &json["pieces"], &json["materials"]})
            for (auto it = counts->begin(); it != counts->end();)
                it = *it == 0 ? counts->erase(it) : std::next(it);
        for (const auto& [id, tower] : player.towers) {
            json["towers"][id] = {tower.csv->ID, tower.upgradeLevel, tower.fateData};
            for (const Equip& piece : tower.mEquips)
                json["towers"][id].push_back({piece.UUID, piece.csv->ID, piece.exp});
        }
        for (const TowerRecord* tower : account().player.getMainTowerTeam())
            json["team"].push_back(tower->ID);
        for (const auto& [uuid, piece] : all.equip) json["bag"][uuid] = {piece.csv->ID, piece.exp};
        for (const auto& [id, task] : player.mMission) json["tasks"][text(id)] = {task.progress, task.status};
        for (const auto& [group, levels] : player.mAchievement)
            for (const auto& [level, record] : levels)
                json["achievements"][text(group, '.', level)] = {record.stat, record.status};
        for (const auto* shop : {&tables().SalesShop, &tables().NormalShop, &tables().GiftPackCsv})
            for (const GoodsRow& goods : *shop) json["sold out"][goods.ID] = all.shop.soldout(goods);
        for (int level = 1; level < 5; ++level) {
            const TollgateData::Tries tries = all.tollgate.getRemainTimes(level);
            json["levels"].push_back({all.tollgate.getScore(level), all.tollgate.getStar(level), tries.left});
        }
        return json;
    }
};

TEST_F(RealAccountTest, WhatRepliesLeaveIsWhatALoginBrings) {
    logIn();
    PlayerData* player = &account().player;
    EXPECT_EQ(player->getMainTowerTeam().at(0)->csv->ID, "T0101");
    EXPECT_EQ(player->mAchievement.size(), tables().AchievementCsv.size() / 3);
    EXPECT_FALSE(player->mMission.empty());

    win(1);
    EXPECT_EQ(account().tollgate.getLastUnlock(), 2);
    EXPECT_TRUE(player->hasNewTower);
    EXPECT_GT(player->mLevel, player->mLevelCompose);
    win(2);

    const TowerRecord* onion = player->getMainTowerTeam()[0];
    const int64_t gold = player->mGold;
    ASSERT_EQ(onion->canUpgrade(gold), UpgradeCheck::Possible);
    const std::string id = onion->ID;
    take([&](const OnReply& done) { server().characterUpgrade(id, 1, done); });
    EXPECT_EQ(onion->upgradeLevel, 2);
    EXPECT_EQ(player->mGold, gold - getUpgradeCost(1));

    const int before = onion->mEquips[0].exp;
    take([&](const OnReply& done) {
        server().upgradeEquipment(id, onion->mEquips[0].UUID, {{"DJ013", 1}}, done);
    });
    EXPECT_GT(onion->mEquips[0].exp, before);
    take([](const OnReply& done) { server().lotteryReward("Lottery_11", done); });
    EXPECT_EQ(player->getUnlockedSlots(), 5u);
    const int day = *player->mRewardList.begin();
    take([=](const OnReply& done) { server().getLoginReward(day, done); });

    for (int level = 3; level <= 15; ++level) win(level); // the next one opens the legion
    take([](const OnReply& done) { server().getMainPvpInfo(0, done); });
    EXPECT_EQ(player->lords.size(), player->towers.size());
    ASSERT_EQ(player->getMainLordTeam().size(), 5u);
    EXPECT_EQ(player->mPvpTop3Data.at(3).rank, 3);
    EXPECT_FALSE(player->mPvpEnemyData.empty());
    const std::string lord = player->getMainLordTeam()[0]->lord_id;
    take([&](const OnReply& done) { server().upgradeCorps(lord, 2, done); });
    EXPECT_EQ(player->getMainLordTeam()[0]->corps_level, 2);

    const Json left = picture();
    logIn();
    EXPECT_EQ(Json::diff(left, picture()).dump(1), "[]");
}

/// A set of equipment makes its hero stronger from the moment that he wears all of it until he takes a piece
/// off.
class SetTest : public RealAccountTest {
protected:
    SetTest() {
        for (const char* piece : {"1B1S4T1", "1B2S4T1", "1B3S4T1"})
            settings["startItems"].push_back({{"id", piece}});
    }
};

TEST_F(SetTest, CountsWhileItIsWorn) {
    logIn();
    const TowerRecord& onion = *account().player.getMainTowerTeam()[0];
    ASSERT_EQ(onion.csv->Fate[1], "Fate11");
    const std::string old = onion.mEquips[0].UUID;
    take([&](const OnReply& done) { server().CharacterAutoUpgrade1(onion.ID, done); });
    EXPECT_EQ(onion.fateData[1], 1);
    take([&](const OnReply& done) { server().replaceEquipment(onion.ID, onion.mEquips[0].UUID, old, done); });
    EXPECT_EQ(onion.fateData[1], 0);
}

class OpenGameTest : public RealAccountTest {
protected:
    OpenGameTest() { settings["startDiamonds"] = 10'000; }
    /// Sends a request that may fail or get lost.
    void quietly(const std::function<void(const OnReply&)>& request) {
        bool answered = false;
        request({nobody, [&](const Reply&) { answered = true; }});
        EXPECT_TRUE(wait([&] { return answered; }));
    }
};

/// Whatever the first request of a day is, and whatever becomes of its reply.
TEST_F(OpenGameTest, EveryMorningArrives) {
    clock.time = fromCalendar({2026, 3, 5, 22, 0, 0, 0});
    logIn();
    win(1);
    const GoodsRow& pack = *findGoods("Time_5"); // once a day
    const std::vector<std::pair<const char*, std::function<void()>>> first{
        {"thrown away", [] { server().logEvent(Behavior::HomeExit, {}, true); }},
        {"a lesson", [] { server().syncGuildStep("Tollgate1002", 1); }},
        {"lost",
         [&] {
             lost = 1;
             quietly([](const OnReply& done) { server().getActivityStage(done); });
         }},
        {"lost and sent again",
         [&] {
             lost = 1;
             take([](const OnReply& done) { server().getTollgateRank(1, done); });
         }},
        {"refused", [&] { quietly([](const OnReply& done) { server().getTaskReward(1001, done); }); }},
        {"without the account", [&] { take([](const OnReply& done) { server().getMail(done); }); }},
        {"only the player",
         [&] { take([](const OnReply& done) { server().getUserInfo({"daily_energy"}, done); }); }},
    };
    for (const auto& [name, request] : first) {
        SCOPED_TRACE(name);
        win(1);
        take([](const OnReply& done) { server().buyGoods("Time_5", done); });
        take([](const OnReply& done) { server().fastPurchase(Endpoints::Stamina, done); });
        ASSERT_TRUE(account().shop.soldout(pack));
        account().player.mPvpPlayerData.daily_times = 3;

        clock.time += 86400;
        request();
        take([](const OnReply& done) { server().getTollgateRank(1, done); });
        EXPECT_EQ(account().tollgate.getRemainTimes(1).left, tables().TollgateScv.at(1).Restrictions);
        EXPECT_FALSE(account().shop.soldout(pack));
        EXPECT_EQ(account().player.mPvpPlayerData.daily_times, 10);
        const Json left = picture();
        logIn();
        EXPECT_EQ(Json::diff(left, picture()).dump(1), "[]");
    }
}

/// Some channels ask in the background whether an order has been paid.
TEST_F(OpenGameTest, WhatWasPaidForArrivesThoughTheFirstReplyIsLost) {
    logIn();
    const std::string order =
        take([](const OnReply& done) { server().getOrder("HeroPackage", "", done); }).at("bill_no");
    lost = 1;
    quietly([&](const OnReply& done) { server().queryOrderSilently(order, done); });
    take([&](const OnReply& done) { server().queryOrderSilently(order, done); });
    const Json left = picture();
    logIn();
    EXPECT_EQ(Json::diff(left, picture()).dump(1), "[]");
}
