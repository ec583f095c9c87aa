#include "src/screens/FriendInfoUI.h"

#include "tests/screens/ScreenTest.h"

using testing::AllOf, testing::Contains, testing::HasSubstr, testing::Not;

TEST_F(ScreenTest, AnotherPlayerIsShownWithHisHeroes) {
    const auto ask = [&](const std::string& reply) {
        showFriendInfo(7, "", 3);
        ASSERT_EQ(sent.size(), 1u);
        EXPECT_THAT(sent[0].address, HasSubstr("get_user_basic_info"));
        std::exchange(sent, {})[0].reply(reply);
        steps(2);
    };
    for (const auto& [reply, error] : {std::pair{refusal("HintNetError"), "HintNetError"},
                                       {gameReply(R"({"user_info":[]})"), "HintNetRequestError"}}) {
        ask(reply);
        EXPECT_THAT(texts(), Contains(getMessage(error)));
        press(ok());
        steps(1);
    }

    ask(gameReply(Json{{"user_info",
                        {{{"id", 7},
                          {"info",
                           {{"dis_name", "Bob"},
                            {"max_tollgate", 12},
                            {"pvp_rank", 0},
                            {"endless_max_score", 3400},
                            {"endless_rank", 5},
                            {"tower", {hero("x", "T0101"), hero("y", "T0301", 2)}}}}}}}}
                      .dump()));
    EXPECT_THAT(texts(), AllOf(Contains("Bob"), Contains("12"), Contains("3400"), Contains("5"),
                               Contains(getMessage("HintFunctionLocked"))));
    EXPECT_THAT(texts(), Contains(getMessage("EquipName_1B1S1T1")));
    const auto& popup = *all<Layout>(scene())[0];
    tap(popup.get<Node>("ChoosePumpkinButton").toWindow({50, 50})); // nobody
    EXPECT_THAT(texts(), Contains(getMessage("TowerName_T0101")));
    tap(popup.get<Node>("ChooseMushroomButton").toWindow({50, 50}));
    EXPECT_THAT(texts(),
                AllOf(Contains(getMessage("TowerName_T0301")), Contains(getMessage("EquipName_3B3S1T1")),
                      Not(Contains(getMessage("EquipName_1B1S1T1")))));
}
