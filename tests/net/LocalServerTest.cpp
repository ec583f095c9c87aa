#include "base/Json.h"
#include "tests/LoadedTables.h"
#include "tests/net/RealServers.h"

using LocalServerTest = RealServers;

TEST_F(LocalServerTest, APurchaseWhoseReplyWasLostHappensOnce) {
    ask([](const OnReply& done) { server().checkDevice(done); });
    const Json login = ask([](const OnReply& done) { server().Login(done); });
    EXPECT_EQ(login.at("new_user"), 1);
    lost = 2;
    posts = 0;
    const Json bought = ask([](const OnReply& done) { server().fastPurchase(Endpoints::Gold, done); });
    EXPECT_EQ(posts, 3);
    EXPECT_EQ(bought.at("player").at("gold").get<int>(), login.at("player").at("gold").get<int>() + 15000);
    EXPECT_EQ(bought.at("player").at("gem"), 0);

    // The same player comes back to the same account.
    const int64_t uin = server().Uin;
    EXPECT_EQ(ask([](const OnReply& done) { server().Login(done); }).at("player").at("gold"),
              bought.at("player").at("gold"));
    EXPECT_EQ(server().Uin, uin);
}
