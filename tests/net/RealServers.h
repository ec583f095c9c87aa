#pragma once
#include "src/net/Endpoints.h"
#include "src/net/LocalServer.h"
#include "src/net/Reply.h"
#include "tables/Rules.h"
#include "tables/Tables.h"
#include "tests/common/Screens.h"

/// The real servers, with a line between them and the game that can lose a reply.
class RealServers : public Screens {
protected:
    std::unique_ptr<LocalServer> servers;
    std::unique_ptr<Endpoints> connection;
    int lost = 0, posts = 0;
    /// Of the servers. A new player can buy gold once.
    Json settings{{"computerPlayers", 10}, {"startDiamonds", tables().NormalShop.at(QUICK_GOLD).UseNumber}};

    void SetUp() override {
        Screens::SetUp();
        writeFile(engine().files.createFolder("server") / "settings.json", settings.dump());
        servers = std::make_unique<LocalServer>();
        connection = std::make_unique<Endpoints>(
            [this](const std::string& address, const std::string& body, const auto& done) {
                ++posts;
                const bool loses = lost > 0 && lost--;
                servers->post(address.substr(address.find('/') + 1), body,
                              [=](const std::string& reply) { done(loses ? "" : reply); });
            });
    }
    void TearDown() override {
        connection.reset();
        servers.reset();
        Screens::TearDown();
    }
    /// What the request in this call is answered, at the latest when the player has pressed "Retry".
    Json ask(const std::function<void(const OnReply&)>& request) {
        std::optional<Reply> answer;
        request({nobody, [&](const Reply& reply) { answer = reply; }});
        EXPECT_FALSE(answer) << "answered before a step has passed";
        EXPECT_TRUE(wait([&] {
            if (!texts().empty()) press("Retry");
            return answer.has_value();
        }));
        EXPECT_EQ(answer->error, "");
        return answer->data;
    }
};
