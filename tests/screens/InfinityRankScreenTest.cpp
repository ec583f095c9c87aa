#include "src/screens/AllScreens.h"

#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr;

class InfinityRankScreenTest : public ScreenTest {};

TEST_F(InfinityRankScreenTest, ItFollowsTheServerAndLeadsIntoARun) {
    const auto ranking = [](int score, int rank) {
        const Json first{{"uin", 7},  {"score", 900}, {"rank", 1},
                         {"icon", 2}, {"avtar", ""},  {"dis_name", "Bo"}};
        const Json self{{"score", score}, {"rank", rank}, {"total_number", 100}};
        return gameReply(Json{{"top20", {first}}, {"self", self}}.dump());
    };
    open(makeInfinityRankUI());
    std::exchange(sent, {}).at(0).reply(ranking(30, 60));
    steps(2);
    for (const char* shown : {"Bo", "900", "Ann", "30", "60%"}) EXPECT_THAT(texts(), Contains(shown));
    close(*panel);

    open(makeInfinityRankUI()); // after a better run
    EXPECT_THAT(texts(), Contains("60%"));
    std::exchange(sent, {}).at(0).reply(ranking(40, 25));
    steps(2);
    EXPECT_THAT(texts(), Contains("25%"));
    close(*panel);

    open(makeInfinityRankUI());
    std::exchange(sent, {}).at(0).reply(refusal("HintInvalidParam"));
    steps(2);
    press(ok());
    steps(1);
    touch(layoutWith("PlayerIconNode").get<Node>("PlayerIconNode")); // the player's own row is the last
    const Json user{{"id", server().Uin}, {"info", {{"dis_name", "Ann"}, {"tower", Json::array()}}}};
    std::exchange(sent, {}).at(0).reply(gameReply(Json{{"user_info", {user}}}.dump()));
    steps(2);
    Layout& card = layoutWith("PictureNode");
    EXPECT_TRUE(std::ranges::any_of(all<Sprite>(card.get<Node>("PictureNode")), [](const Sprite* part) {
        return part->frame() == engine().frames.find("playerName_3.png");
    }));
    close(card);

    EXPECT_TRUE(sent.empty());
    EXPECT_THAT(texts(), Contains("25%"));
    press("Start");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("get_endless_germ"));
}
