#include "tests/engine/Headless.h"

using testing::ElementsAre;

class DirectorTest : public Headless {
protected:
    std::vector<std::string> heard;

    Ref<Node> scene(const std::string& name) {
        auto made = makeLayer();
        made->onEnter([this, name] { heard.push_back("+" + name); });
        made->onExit([this, name] { heard.push_back("-" + name); });
        return made;
    }
};

TEST_F(DirectorTest, TheLastReplacementOfAStepWins) {
    engine().director.replace(scene("a"));
    auto last = scene("b");
    engine().director.replace(last);
    EXPECT_EQ(&engine().director.scene(), last.get());
    steps(1);
    EXPECT_THAT(heard, ElementsAre("+b"));
}

TEST_F(DirectorTest, AFadeRunsTheNewSceneAndOnlyDrawsTheOld) {
    auto old = scene("old");
    engine().director.replace(old);
    steps(2);
    int oldSteps = 0, newSteps = 0, rescuedSteps = 0, touches = 0;
    old->onUpdate([&](double) { ++oldSteps; });
    const auto rescued = make<Node>();
    old->add(rescued);
    auto next = scene("new");
    next->onUpdate([&](double) { ++newSteps; });
    next->setTouch({.began = [&](const Touch&) { return ++touches, Claim::Take; }});
    steps(1);
    engine().director.replace(next, 0.5);
    steps(1);
    rescued->onUpdate([&](double) { ++rescuedSteps; });
    oldSteps = 0;
    engine().touches.began(0, {5, 5});
    steps(29);
    EXPECT_THAT(heard, ElementsAre("+old", "+new"));
    EXPECT_EQ(oldSteps, 0);
    EXPECT_EQ(newSteps, 29);
    EXPECT_EQ(touches, 0);
    rescued->moveTo(*next);
    steps(1);
    EXPECT_EQ(rescuedSteps, 1);
    EXPECT_THAT(heard, ElementsAre("+old", "+new", "-old"));
    engine().touches.began(0, {5, 5});
    EXPECT_EQ(touches, 1);
}

TEST_F(DirectorTest, AReplacementDuringAFadeEndsItFirst) {
    engine().director.replace(scene("a"));
    steps(1);
    engine().director.replace(scene("b"), 0.5);
    steps(3);
    engine().director.pause(); // a paused director still changes scenes
    engine().director.replace(scene("c"));
    steps(1);
    EXPECT_THAT(heard, ElementsAre("+a", "+b", "-a", "-b", "+c"));
}

TEST_F(DirectorTest, EventsReachListenersOnStageInOrder) {
    auto first = stage(), second = stage(), off = make<Node>();
    const auto note = [&](const char* name) { return [this, name] { heard.push_back(name); }; };
    second->listen("msg", note("late"), 2);
    first->listen("msg", [&] {
        heard.push_back("first");
        second->remove(); // its listener is over, also during the delivery
    });
    off->listen("msg", note("off"));
    engine().events.send("msg");
    engine().director.scene().add(second);
    engine().director.scene().add(off);
    engine().events.send("msg");
    engine().events.send("nobody");
    EXPECT_THAT(heard, ElementsAre("first", "first", "off"));
}

TEST_F(DirectorTest, AnErrorInACallbackEndsInTheHandler) {
    std::string caught;
    int after = 0;
    engine().onError([&](const std::string& error, const std::string&) {
        caught = error;
        throw 1;
    });
    auto node = stage();
    node->run(call([] { throw std::runtime_error("broken"); }));
    node->every(0, [&](double) { ++after; });
    steps(10);
    EXPECT_EQ(caught, "broken");
    EXPECT_TRUE(engine().halted());
    EXPECT_EQ(after, 0);
}

TEST_F(DirectorTest, TheEndSurvivesAFaultyFarewell) {
    std::string caught;
    engine().onError([&](const std::string& error, const std::string&) { caught = error; });
    stage()->onExit([] { throw std::runtime_error("farewell"); });
    running.reset();
    EXPECT_EQ(caught, "farewell");
    running = std::make_unique<Engine>(Engine::Options{folder, {640, 960}, &clock});
    steps(1);
}
