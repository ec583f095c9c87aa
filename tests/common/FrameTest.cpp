#include "src/common/Timer.h"
#include "tests/engine/Headless.h"

using testing::ElementsAre;

class TimerTest : public Headless {
protected:
    std::vector<std::string> heard;
    Late<> note(const std::string& what) {
        return {nobody, [this, what] { heard.push_back(what); }};
    }
    void TearDown() override {
        Timer::clear();
        Headless::TearDown();
    }
};

TEST_F(TimerTest, ALaterTimerOfTheSameNameTakesTheFirstOnesPlace) {
    Timer::schedule(engine().director.scene());
    Timer::addTimer("a", 0.5, note("old"));
    seconds(0.3);
    Timer::addTimer("a", 0.2, note("new"));
    Timer::addTimer("b", 0, note("at once"));
    steps(1);
    EXPECT_THAT(heard, ElementsAre("at once"));
    steps(10);
    EXPECT_THAT(heard, ElementsAre("at once"));
    steps(1);
    EXPECT_THAT(heard, ElementsAre("at once", "new"));
    seconds(1);
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(TimerTest, CallbacksMayChangeTheSet) {
    Timer::schedule(engine().director.scene());
    const auto change = [&] {
        heard.push_back("a");
        Timer::addTimer("c", 0.1, note("later c"));
        Timer::addTimer("a", 0, note("a again"));
    };
    Timer::addTimer("a", 0.1, {nobody, change});
    Timer::addTimer("c", 0.1, note("c"));
    seconds(0.1);
    EXPECT_THAT(heard, ElementsAre("a"));
    seconds(0.1);
    EXPECT_THAT(heard, ElementsAre("a", "a again", "later c"));
}

TEST_F(TimerTest, TheNightCountsWhileTheDeviceSleeps) {
    Timer::schedule(engine().director.scene());
    Timer::addTimer("a", 6 * 3600, note("morning"));
    clock.time += 6 * 3600 - 1;
    steps(2);
    EXPECT_THAT(heard, ElementsAre());
    clock.time += 1;
    steps(1);
    EXPECT_THAT(heard, ElementsAre("morning"));
}

TEST_F(TimerTest, CountsOnlyInTheSceneItWasHandedTo) {
    Timer::addTimer("a", 0.1, note("a"));
    seconds(1);
    auto next = makeLayer();
    Timer::schedule(engine().director.scene());
    seconds(0.05);
    Timer::schedule(*next);
    seconds(1);
    EXPECT_THAT(heard, ElementsAre());
    engine().director.replace(next);
    seconds(0.05);
    EXPECT_THAT(heard, ElementsAre());
    steps(1);
    EXPECT_THAT(heard, ElementsAre("a"));
}
