#include "src/screens/ActivityStageUI.h"
#include "src/screens/AllScreens.h"

#include "src/common/Timer.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::Not;

class ActivityStageTest : public ScreenTest {
protected:
    static Json stage(int id, int left, int extra, bool open, int change) {
        return {{"id", id},
                {"max_score", 0},
                {"max_star", 0},
                {"star_seq", {1, 1, 1}},
                {"remain_times", left},
                {"addition_times", extra},
                {"is_open", int(open)},
                {"count_down", change}};
    }
    void answer(const std::vector<Json>& stages) {
        ASSERT_EQ(sent.size(), 1u);
        EXPECT_THAT(sent[0].address, HasSubstr("get_activity_tollgate"));
        std::exchange(sent, {})[0].reply(gameReply(Json{{"activity_tollgate", stages}}.dump()));
        steps(2);
    }
    void TearDown() override {
        Timer::clear();
        ScreenTest::TearDown();
    }
};

TEST_F(ActivityStageTest, ItShowsWhatIsOpenAndFollowsTheServer) {
    open(makeActivityStageUI());
    answer({stage(20001, 1, 0, true, 30), stage(21001, 0, 2, true, 0), stage(22001, 0, 0, false, 3600)});
    EXPECT_THAT(texts(), Contains(fillText(getMessage("ActivityUnlock"), 20)));
    EXPECT_THAT(texts(), Not(Contains("Battle")));

    winLevel(40);
    press("Normal");
    steps(2);
    EXPECT_THAT(texts(), Contains(getMessage("Activity21001")));
    press("Battle");
    EXPECT_THAT(texts(), Contains(getMessage("HintTollgateRestriction"))) << "extra tries do not count";
    press(ok());

    // The first change comes after 30 seconds.
    Timer::schedule(scene());
    seconds(29);
    EXPECT_TRUE(sent.empty());
    seconds(2);
    answer({stage(21001, 1, 0, false, 0)});
    EXPECT_THAT(texts(), Contains(getMessage("Activity21001"))) << "the tab stays";
    EXPECT_THAT(texts(), Not(Contains("Battle")));
    seconds(120);
    EXPECT_TRUE(sent.empty()) << "nothing changes any more";
}

TEST_F(ActivityStageTest, AFailedFetchIsTriedAgain) {
    ActivityStageUI::update();
    ActivityStageUI::update();
    ASSERT_EQ(sent.size(), 1u);
    std::exchange(sent, {})[0].reply("");
    steps(2);
    Timer::schedule(scene());
    seconds(59);
    EXPECT_TRUE(sent.empty());
    seconds(2);
    EXPECT_EQ(sent.size(), 1u);
}
