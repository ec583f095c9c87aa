#pragma once
#include "src/account/PlayerAccount.h"
#include "src/battle/GameScene.h"
#include "tests/net/RealServers.h"

/// Battles from their entry to their report, on the real servers.
class SceneField : public RealServers {
protected:
    void SetUp() override {
        RealServers::SetUp();
        addArt();
        GameScene::screens = {
            .leaveBattle = [](const std::string&) { engine().director.replace(makeLayer()); }};
        newAccount();
        ask([](const OnReply& done) { server().checkDevice(done); });
        account().apply(ask([](const OnReply& done) { server().Login(done); }));
        account().apply(ask([](const OnReply& done) { server().getUserInfo({"stage", "backpack"}, done); }));
        account().tollgate.setTollgate(1);
        account().guideSteps["Tollgate1"] = 1; // or its lesson would begin first
    }
    void TearDown() override {
        engine().director.replace(makeLayer());
        steps(1);
        RealServers::TearDown();
    }

    /// Wins the levels that open the endless battle. Only the server hears of it.
    void openEndless() {
        for (int level = 1; level <= 5; ++level) {
            const Json entry = ask([=](const OnReply& done) { server().enterTollgate(level, done); });
            GameData& game = account().game;
            game.init(level, entry.at("germ"));
            game.gain_star = {0, 1, 1};
            ask([&](const OnReply& done) { server().gameEnd("game_end", game.report(), done); });
        }
    }

    static GameScene* field() { return dynamic_cast<GameScene*>(&scene()); }
    /// Whether another battle than this one begins.
    bool begins(const Battle* last = nullptr) {
        return wait([&] {
            const Battle* const now = field() ? field()->battle() : nullptr;
            return now && now != last && now->isPlaying();
        });
    }
    /// Presses a button as soon as it is there.
    void pressSoon(const std::string& caption) {
        EXPECT_TRUE(wait([&] { return std::ranges::count(texts(), caption); }));
        press(caption);
    }
    /// How often the server was asked this.
    long asked(const std::string& endpoint) const { return logged(text("O:local/", endpoint, ':')); }
};
