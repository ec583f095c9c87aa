/*
 * Checks levels that count at once for the player and reach the server later, several in one
 * request. The owner's request only stores the count and the reply handler, so each test answers
 * by hand at the moment it needs. Until a reply confirms them, their costs are taken off whatever
 * gold the server names.
 */
#include "tests/account/Player.h"

/// A player with 1000 gold who buys levels for something of level 1.
class UnsentLevelsTest : public AccountTest {
protected:
    int level = 1;
    std::vector<std::pair<int, OnReply>> requests;
    UnsentLevels& levels() { return account().unsentLevels; }

    void SetUp() override {
        AccountTest::SetUp();
        account().apply(player());
        for (const int cost : {10, 20}) levels().buy(owner, cost);
    }
    const UnsentLevels::Owner owner{
        .raise = [this](int by) { level += by; },
        .request = [this](int count, const OnReply& done) { requests.emplace_back(count, done); }};
};

TEST_F(UnsentLevelsTest, CountWhateverElseTheServerSays) {
    account().apply(player({{"gold", 500}}));
    EXPECT_EQ(account().player.mGold, 470);
    EXPECT_EQ(level, 3);

    levels().send();
    levels().send(); // as when the app leaves the screen meanwhile
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].first, 2);
    // Bought while two levels are on their way, this one waits for the next request. The reply's
    // 470 already lacks the first 30, so only this cost comes off: 440.
    levels().buy(owner, 30);
    requests[0].second({player({{"gold", 470}})});
    EXPECT_EQ(account().player.mGold, 440);
    EXPECT_EQ(level, 4);
    levels().send();
    EXPECT_EQ(requests.at(1).first, 1);
}

TEST_F(UnsentLevelsTest, ARefusalCostsNothingInTheEnd) {
    std::string why = "nothing";
    levels().send({nobody, [&] { why = "sent"; }});
    requests.at(0).second({{}, "HintNetError"});
    EXPECT_EQ(why, "sent");
    EXPECT_EQ(level, 3) << "the next try may do";

    // Unlike send(), this gives up on a refusal: both levels and their 30 gold go back, and
    // nothing is left to send.
    levels().settle({nobody, [&](const std::string& refusal) { why = refusal; }});
    requests.at(1).second({{}, "HintNetError"});
    EXPECT_EQ(why, "HintNetError");
    EXPECT_EQ(level, 1);
    EXPECT_EQ(account().player.mGold, 1000);
    levels().send();
    EXPECT_EQ(requests.size(), 2u);
}
