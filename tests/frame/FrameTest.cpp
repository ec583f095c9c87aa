#include "src/frame/CCBPool.h"
#include "src/frame/Timer.h"
#include "tests/engine/Headless.h"

using testing::ElementsAre;

class TimerTest : public Headless {
protected:
    std::vector<std::string> heard;
    std::function<void()> note(const std::string& what) {
        return [this, what] { heard.push_back(what); };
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
    Timer::addTimer("c", 0.1, note("never"));
    Timer::remTimer("c");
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
    Timer::addTimer("a", 0.1, [&] {
        heard.push_back("a");
        Timer::remTimer("b");
        Timer::addTimer("c", 0.1, note("later c"));
        Timer::addTimer("a", 0, note("a again"));
    });
    Timer::addTimer("b", 0.1, note("b"));
    Timer::addTimer("c", 0.1, note("c"));
    seconds(0.1);
    EXPECT_THAT(heard, ElementsAre("a"));
    seconds(0.1);
    EXPECT_THAT(heard, ElementsAre("a", "a again", "later c"));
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

class PoolTest : public TimerTest {
protected:
    void SetUp() override {
        engine().files.addSearchPath("res");
        engine().files.addSearchPath(folder);
        writeFile(folder / "cell.ccbi", R"(<layout>
            <button name="press" size="100 100" at="100 100" click="onClick"/>
            <timeline name="play"><key time="0" call="1:onComplete"/></timeline>
        </layout>)");
    }
    void TearDown() override {
        CCBPool::clear();
        TimerTest::TearDown();
    }
    Callbacks callbacks(const std::string& name) {
        return {{"onClick", note(name + " click")}, {"onComplete", note(name + " complete")}};
    }
};

TEST_F(PoolTest, HandsOutWhatWasGivenBack) {
    auto first = CCBPool::alloc("cell", callbacks("first")), second = CCBPool::alloc("cell");
    EXPECT_FALSE(first == second);
    Node& scene = engine().director.scene();
    scene.add(first);
    CCBPool::dealloc(*first);
    CCBPool::dealloc(*first); // is no longer lent
    CCBPool::dealloc(*second);
    EXPECT_TRUE(first->onStage());
    auto again = CCBPool::alloc("cell", callbacks("again"));
    EXPECT_TRUE(again == first);
    EXPECT_EQ(again->parent(), nullptr);

    scene.add(again);
    engine().touches.began(0, {100, 100});
    engine().touches.ended(0, {100, 100});
    again->playAnimation("play");
    steps(1);
    EXPECT_THAT(heard, ElementsAre("again click", "first complete"));

    CCBPool::clear();
    CCBPool::dealloc(*again); // forgotten
    EXPECT_FALSE(CCBPool::alloc("cell") == again);
}

TEST_F(PoolTest, ACellComesBackWhenItLeavesTheStage) {
    auto cell = CCBPool::allocAutoDealloc("cell", {}, note("left"));
    for (int i = 0; i < 2; ++i) {
        engine().director.scene().add(cell);
        cell->remove();
    }
    EXPECT_THAT(heard, ElementsAre("left"));
    EXPECT_TRUE(CCBPool::alloc("cell") == cell);
}
