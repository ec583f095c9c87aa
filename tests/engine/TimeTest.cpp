#include "tests/engine/Headless.h"

using testing::ElementsAre;

class TimeTest : public Headless {};

TEST_F(TimeTest, IntervalsKeepTheirRemainderAndRunOnceAStep) {
    struct Case {
        double seconds;
        int runsInOneSecond;
    };
    for (const auto& [interval, runs] : {Case{0.1, 10}, {0.025, 40}, {1.0 / 60, 60}, {0.0016, 60}, {0, 60}}) {
        int count = 0;
        double total = 0;
        Interval timer = engine().scheduler.every(interval, [&](double passed) { ++count, total += passed; });
        seconds(1);
        EXPECT_EQ(count, runs) << interval;
        EXPECT_NEAR(total, 1, 0.02) << interval;
        timer.cancel();
    }
}

TEST_F(TimeTest, FirstRunComesAfterOneWholeInterval) {
    int count = 0;
    engine().later([&] { engine().scheduler.every(0.1, [&](double) { ++count; }); });
    steps(1 + 5);
    EXPECT_EQ(count, 0);
    steps(1);
    EXPECT_EQ(count, 1);
}

TEST_F(TimeTest, TimersMayCancelRestartAndReplaceThemselves) {
    auto node = stage();
    std::vector<int> runs;
    Interval first, second;
    first = node->every(0.1, [&](double) {
        runs.push_back(1);
        first.cancel();
        second = node->every(0.1, [&](double) {
            runs.push_back(2);
            second.cancel();
            if (runs.size() < 3) first.restart();
        });
    });
    seconds(2);
    EXPECT_THAT(runs, ElementsAre(1, 2, 1, 2));
}

TEST_F(TimeTest, UpdatesRunByPriorityThenRegistration) {
    auto node = stage();
    std::vector<int> order;
    for (const int priority : {2, 1, 1})
        node->onUpdate([&, priority](double) { order.push_back(priority); }, priority);
    node->onUpdate([&](double) { order.push_back(0); }, 0);
    steps(1);
    EXPECT_THAT(order, ElementsAre(0, 1, 1, 2));
}

/// What stands still and what goes on in each kind of pause.
TEST_F(TimeTest, Pauses) {
    auto node = stage(), child = make<Node>();
    node->add(child);
    int own = 0, below = 0, free = 0;
    node->every(0, [&](double) { ++own; });
    child->run(repeatForever(call([&] { ++below; })));
    engine().scheduler.every(0, [&](double) { ++free; });
    struct Case {
        std::function<void()> pause, resume;
        std::vector<int> expected;
    };
    const std::vector<Case> cases = {
        {[&] { node->pause(); }, [&] { node->resume(); }, {0, 5, 5}},
        {[&] { node->pauseTree(); }, [&] { node->resumeTree(); }, {0, 0, 5}},
        {[&] { engine().director.pause(); }, [&] { engine().director.resume(); }, {0, 0, 0}},
    };
    steps(1);
    for (const Case& one : cases) {
        one.pause();
        own = below = free = 0;
        steps(5);
        EXPECT_EQ((std::vector{own, below, free}), one.expected);
        one.resume();
        steps(1);
        EXPECT_GT(own, 0);
    }
}

TEST_F(TimeTest, TimeScaleChangesTheNumberOfStepsNotTheirLength) {
    int count = 0;
    double longest = 0;
    auto node = stage();
    node->onUpdate([&](double passed) { ++count, longest = std::max(longest, passed); });
    steps(1);
    for (const auto& [scale, expected] : {std::pair{0.5, 30}, {1., 60}, {3., 180}}) {
        engine().director.setTimeScale(scale);
        count = 0;
        steps(60);
        EXPECT_EQ(count, expected);
    }
    EXPECT_DOUBLE_EQ(longest, 1.0 / 60);
}

TEST_F(TimeTest, ActionsHandTheirTimeOn) {
    auto node = stage();
    std::vector<double> reached;
    const auto note = [&] { reached.push_back(node->position().x); };
    node->run(sequence(moveTo(0.025, {10, 0}), call(note), moveBy(0.025, {10, 0}), call(note),
                       jumpTo({50, 0}), call(note)));
    steps(2);
    EXPECT_THAT(reached, ElementsAre(10));
    steps(1);
    EXPECT_THAT(reached, ElementsAre(10, 20, 50));
}

TEST_F(TimeTest, AnActionOfNoLengthTakesPlaceInTheNextStep) {
    auto node = stage();
    int calls = 0;
    engine().later([&] { node->run(sequence(moveTo(0, {10, 0}), call([&] { ++calls; }))); });
    steps(1);
    EXPECT_EQ(calls, 0);
    steps(1);
    EXPECT_EQ(calls, 1);
}

TEST_F(TimeTest, StoppingByTagLeavesTheOthers) {
    auto node = stage();
    node->run(moveTo(1, {60, 0}), 1);
    node->run(scaleTo(1, 5), 2);
    steps(30);
    node->stopAction(2);
    node->run(scaleTo(0.1, 1), 2);
    seconds(1);
    EXPECT_EQ(node->position().x, 60);
    EXPECT_EQ(node->scaleX(), 1);
}

TEST_F(TimeTest, ACallbackMayEndItsOwnAction) {
    auto node = stage();
    int calls = 0;
    const auto ends = {std::function<void()>([&] { node->stopActions(); }), {[&] { node->remove(); }}};
    for (const auto& end : ends) {
        node->run(repeatForever(sequence(call([&] { ++calls, end(); }), call([&] { calls += 100; }))));
        seconds(0.1);
    }
    EXPECT_EQ(calls, 2);
}

TEST_F(TimeTest, ActionsWaitForTheStage) {
    auto node = make<Node>();
    node->run(moveTo(0.5, {30, 0}));
    seconds(1);
    EXPECT_EQ(node->position().x, 0);
    engine().director.scene().add(node);
    seconds(1);
    EXPECT_EQ(node->position().x, 30);
}
