#pragma once
#include "base/TemporaryFolder.h"
#include "server/HttpService.h"
#include "server/Server.h"
#include "tests/server/HttpPlayer.h"

#include <gmock/gmock.h>

/// A server on a free port, with accounts of its own and a clock that the test sets. It is Tuesday, noon.
class ServerTest : public testing::Test {
protected:
    ServerTest() { start(); }
    ~ServerTest() override { stop(); }

    void start() {
        const Settings settings = loadSettings(mFolder, mSettings);
        mHttp = std::make_unique<HttpService>(settings);
        mServer = std::make_unique<Server>(mFolder, settings, clock, 1);
        mThread = std::thread([this] { mHttp->run(*mServer); });
    }
    void stop() {
        mHttp->stop();
        mThread.join();
        mServer.reset();
        mHttp.reset();
    }
    /// Starts anew with these settings besides the defaults.
    void restart(Json settings = Json::object()) {
        stop();
        mSettings = std::move(settings);
        start();
    }

    int port() const { return mHttp->port(); }
    /// A new player, logged in.
    HttpPlayer newPlayer(const std::string& device = "device") {
        HttpPlayer player(port(), device);
        player.login();
        return player;
    }

    ManualClock clock{fromCalendar({2026, 3, 3, 12, 0, 0, 0})};

private:
    const TemporaryFolder mFolder;
    Json mSettings = Json::object();
    std::unique_ptr<HttpService> mHttp;
    std::unique_ptr<Server> mServer;
    std::thread mThread;
};
