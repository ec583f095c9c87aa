#include "src/net/LocalServer.h"
#include "tests/LoadedTables.h"
#include "tests/net/ServerFixture.h"

/// The real servers, with a line between them and the game that can lose a reply.
class LocalServerTest : public Headless {
protected:
    std::unique_ptr<LocalServer> servers = makeServers();
    int lost = 0, posts = 0;

    std::unique_ptr<Endpoints> connection = std::make_unique<Endpoints>(
        Connection::Screens{[](const std::string&, const std::function<void()>& again) { again(); },
                            [] { FAIL() << "the session is over"; }},
        [this](const std::string& address, const std::string& body, auto done) {
            ++posts;
            const bool loses = lost > 0 && lost--;
            servers->post(address.substr(address.find('/') + 1), body,
                          [=](const std::string& reply) { done(loses ? "" : reply); });
        });

    static std::unique_ptr<LocalServer> makeServers() {
        writeFile(engine().files.createFolder("server") / "settings.json", R"({"computerPlayers": 10})");
        return std::make_unique<LocalServer>();
    }
    void TearDown() override {
        connection.reset();
        servers.reset();
        Headless::TearDown();
    }
    /// What the request in this call is answered.
    Json ask(const std::function<void(const OnReply&)>& request) {
        std::optional<Reply> answer;
        request([&](const Reply& reply) { answer = reply; });
        EXPECT_FALSE(answer) << "answered before a step has passed";
        EXPECT_TRUE(wait([&] { return answer.has_value(); }));
        EXPECT_EQ(answer->error, "");
        return answer->data;
    }
};

TEST_F(LocalServerTest, APurchaseWhoseReplyWasLostHappensOnce) {
    ask([](const OnReply& done) { server().CheckDevice(done); });
    const Json login = ask([](const OnReply& done) { server().Login(done); });
    EXPECT_EQ(login.at("new_user"), 1);
    lost = 2;
    posts = 0;
    const Json bought = ask([](const OnReply& done) { server().FastPurchase(Endpoints::Gold, done); });
    EXPECT_EQ(posts, 3);
    EXPECT_EQ(bought.at("player").at("gold").get<int>(), login.at("player").at("gold").get<int>() + 15000);
    EXPECT_EQ(bought.at("player").at("gem"), 0);

    // The same player comes back to the same account.
    const int64_t uin = server().Uin;
    EXPECT_EQ(ask([](const OnReply& done) { server().Login(done); }).at("player").at("gold"),
              bought.at("player").at("gold"));
    EXPECT_EQ(server().Uin, uin);
}
