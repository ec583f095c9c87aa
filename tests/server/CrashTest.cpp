#include "base/Files.h"
#include "base/Json.h"
#include "base/TemporaryFolder.h"
#include "tables/Tables.h"
#include "tests/server/HttpPlayer.h"
#include "tools/run/ServerProgram.h"

#include <atomic>
#include <gtest/gtest.h>

namespace {
/// Buys gold for diamonds until the server is gone.
struct Buyer {
    std::string device, session, unanswered;
    int64_t counter = 1'700'000'000;
    int bought = 0;

    void logIn(int port) {
        HttpPlayer player(port, device);
        player.login();
        session = player.session;
    }
    void buy(int port, const std::function<void()>& onAnswer) {
        HttpPlayer player(port, device, true);
        player.session = session;
        player.counter = counter;
        for (;;) {
            if (unanswered.empty()) unanswered = player.body({{"commodity_id", "Gold_201"}});
            counter = player.counter;
            const std::optional<std::string> reply = player.post("buy_goods", unanswered);
            if (!reply) return;
            unanswered.clear();
            ++bought;
            const Json record = HttpPlayer::dataOf(reply).at("player");
            const GoodsRow& gold = tables().NormalShop.at("Gold_201");
            ASSERT_EQ(record.at("gem"), 10'000'000 - gold.UseNumber * bought);
            ASSERT_EQ(record.at("gold"), 1000 + gold.BuyNumber * bought);
            onAnswer();
        }
    }
};
}

/// Whatever was answered before a crash still holds after it, and what was not happens once when it is asked
/// for again.
TEST(Crash, LosesNothingAndPaysNothingTwice) {
    const TemporaryFolder folder;
    writeFile(folder / "settings.json", R"({"startDiamonds": 10000000})");
    std::vector<Buyer> buyers(8);
    for (size_t i = 0; i < buyers.size(); ++i) buyers[i].device = text("buyer ", i);
    for (int crash = 1; crash <= 4; ++crash) {
        ServerProgram program(folder);
        if (crash == 1)
            for (Buyer& buyer : buyers) buyer.logIn(program.port());
        std::atomic<int> answers = 0;
        const int last = 50 * crash;
        const auto onAnswer = [&] {
            if (++answers == last) program.kill(); // others are waiting for theirs
        };
        std::vector<std::thread> threads;
        for (Buyer& buyer : buyers) threads.emplace_back([&] { buyer.buy(program.port(), onAnswer); });
        for (std::thread& thread : threads) thread.join();
        EXPECT_GE(answers, last);
    }
}
