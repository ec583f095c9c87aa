#include "base/Json.h"
#include "tests/LoadedTables.h"
#include "tests/net/RealServers.h"

using LocalServerTest = RealServers;

TEST_F(LocalServerTest, DamagedAccountsGoOnFromTheLastStart) {
    const auto gold = [&] {
        return ask([](const OnReply& done) { server().Login(done); }).at("player").at("gold").get<int>();
    };
    const int poor = gold();
    ask([](const OnReply& done) { server().fastPurchase(Endpoints::Gold, done); });
    servers.reset();
    servers = std::make_unique<LocalServer>();
    const int rich = gold();
    EXPECT_GT(rich, poor);
    const auto file = folder / "server/accounts.sqlite";
    servers.reset();
    const std::string sound = readFile(file).value();
    std::string misspelt = sound, unreadable = sound;
    misspelt.at(sound.find("\"team\"")) = 'x';
    unreadable.at(sound.find("\"team\"") + 1) = '\xf4'; // begins a character that does not go on
    for (const std::string& damaged :
         {std::string(), sound.substr(0, 100), sound.substr(0, 20'000), misspelt, unreadable}) {
        servers.reset();
        writeFile(file, damaged);
        servers = std::make_unique<LocalServer>();
        press(ok()); // to what the player reads about it
        EXPECT_EQ(gold(), rich) << damaged.size();
    }

    servers.reset();
    for (const char* each : {"server/accounts.sqlite", "server/accounts.sqlite.copy"})
        writeFile(folder / each, std::string(20'000, 'x'));
    servers = std::make_unique<LocalServer>();
    press(ok());
    EXPECT_EQ(gold(), poor) << "without any copy the game begins anew";
}

/// The number of the device stands in the settings of the game, which may be lost without the accounts.
TEST_F(LocalServerTest, AGuestWithoutSettingsKeepsTheAccount) {
    ask([](const OnReply& done) { server().Login(done); });
    const int64_t uin = server().Uin;
    for (int loss = 0; loss < 2; ++loss) {
        engine().store.set("UUID", "");
        ask([](const OnReply& done) { server().Login(done); });
        EXPECT_EQ(server().Uin, uin);
    }
}

TEST_F(LocalServerTest, APurchaseWhoseReplyWasLostHappensOnce) {
    ask([](const OnReply& done) { server().checkDevice(done); });
    const Json login = ask([](const OnReply& done) { server().Login(done); });
    EXPECT_EQ(login.at("new_user"), 1);
    lost = 2;
    posts = 0;
    const Json bought = ask([](const OnReply& done) { server().fastPurchase(Endpoints::Gold, done); });
    EXPECT_EQ(posts, 3);
    EXPECT_EQ(bought.at("player").at("gold").get<int>() - login.at("player").at("gold").get<int>(),
              tables().NormalShop.at(QUICK_GOLD).BuyNumber);
    EXPECT_EQ(bought.at("player").at("gem"), 0);

    // The same player comes back to the same account.
    const int64_t uin = server().Uin;
    EXPECT_EQ(ask([](const OnReply& done) { server().Login(done); }).at("player").at("gold"),
              bought.at("player").at("gold"));
    EXPECT_EQ(server().Uin, uin);
}
