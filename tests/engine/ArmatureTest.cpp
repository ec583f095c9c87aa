#include "engine/Armature.h"
#include "base/Log.h"
#include "tests/engine/Headless.h"

using testing::ElementsAre;

namespace {
/// "Hit" lasts 4 steps, with events on frames 0, 2 and 4; "Spin" loops every 2 steps, one event on frame 1.
constexpr const char* FIGURE = R"({"box": [-20, 0, 40, 60],
    "bones": [{"name": "body", "rest": [0, 10, 0, 1, 1, 1]},
              {"name": "hand", "parent": "body", "rest": [30, 5, 0, 1, 1, 1]}],
    "animations": [
        {"name": "Hit", "seconds": 0.06667,
         "events": [{"name": "c", "seconds": 1, "bone": "hand"}, {"name": "a", "seconds": 0},
                    {"name": "b", "seconds": 0.03333}],
         "tracks": [{"bone": "body", "channel": "x", "keys": [0, 0, 0, 0.06667, 40, 0]},
                    {"bone": "body", "channel": "turn", "keys": [0, 0, 0, 0.06667, 90, 0]}]},
        {"name": "Spin", "seconds": 0.03333, "loop": true, "events": [{"name": "s", "seconds": 0.01667}]}]})";
}

class ArmatureTest : public Headless {
protected:
    std::vector<std::string> heard; ///< since last asked

    void SetUp() override {
        const auto art = engine().files.createFolder("art");
        engine().files.addSearchPath(art);
        writeFile(art / "figure.ExportJson", FIGURE);
        writeFile(art / "broken.ExportJson", R"({"box": [0, 0, 1, 1], "bones": [{"name": "body")");
        ASSERT_TRUE(engine().armatures.load("figure.ExportJson"));
    }

    Ref<Armature> figure(bool listening = true) {
        auto made = make<Armature>("figure");
        engine().director.scene().add(made);
        if (listening) listen(*made);
        return made;
    }
    void listen(Armature& armature) {
        armature.onMovement([this](Armature&, Movement movement, const std::string& animation) {
            heard.push_back(text(animation, int(movement)));
        });
        armature.onFrame([this](Bone&, const std::string& event, int authored, int) {
            heard.push_back(text(event, authored));
        });
    }
    /// What is heard in each of the next steps.
    std::vector<std::string> listenFor(int count) {
        std::vector<std::string> all;
        for (int i = 0; i < count; ++i) {
            heard.clear();
            steps(1);
            std::string together;
            for (const std::string& one : heard) together += (together.empty() ? "" : " ") + one;
            all.push_back(together);
        }
        heard.clear();
        return all;
    }
};

TEST_F(ArmatureTest, EventsComeInOrderAndAreNeverLost) {
    struct Case {
        const char* name;
        const char* animation;
        float speed;
        std::optional<bool> loop;
        std::vector<std::string> steps;
    };
    for (const Case& one : {
             Case{"once", "Hit", 1, {}, {"a0", "b2", "", "c4 Hit1", "", ""}},
             {"slow", "Hit", 0.5, {}, {"a0", "", "", "b2", "", "", "", "c4 Hit1", ""}},
             {"much too fast", "Hit", 100, {}, {"a0 b2 c4 Hit1", ""}},
             {"looping", "Spin", 1, {}, {"s1", "Spin2", "s1", "Spin2", "s1"}},
             {"two passes a step", "Spin", 4, {}, {"s1 Spin2 s1 Spin2", "s1 Spin2 s1 Spin2"}},
             {"forced to loop", "Hit", 2, true, {"a0 b2", "c4 Hit2 a0", "b2", "c4 Hit2 a0"}},
             {"forced to end", "Spin", 1, false, {"s1", "Spin1", "", ""}},
         }) {
        SCOPED_TRACE(one.name);
        auto armature = figure();
        armature->setSpeed(one.speed);
        armature->play(one.animation, one.loop);
        EXPECT_THAT(heard, ElementsAre(text(one.animation, 0))); // the start comes at once, nothing else does
        EXPECT_EQ(listenFor(int(one.steps.size())), one.steps);
        armature->remove();
    }
}

TEST_F(ArmatureTest, HandlerSetAfterPlayMissesOnlyTheStart) {
    auto armature = figure(false);
    armature->play(0);
    listen(*armature);
    EXPECT_THAT(listenFor(4), ElementsAre("a0", "b2", "", "c4 Hit1"));
}

TEST_F(ArmatureTest, StartedInsideAStepAdvancesInTheNext) {
    auto armature = figure();
    armature->run(call([&] { armature->play("Spin"); })); // actions come before armatures
    EXPECT_THAT(listenFor(3), ElementsAre("Spin0", "s1", "Spin2"));
}

TEST_F(ArmatureTest, HandlersMayChangeEverything) {
    struct Case {
        const char* name;
        std::string when; ///< the event that the change answers
        std::function<void(Armature&)> change;
        std::vector<std::string> steps;
    };
    for (const Case& one : {
             Case{"play drops what is left of the step",
                  "a0",
                  [](Armature& a) { a.play("Spin"); },
                  {"a0 Spin0", "s1 Spin2 s1 Spin2 s1 Spin2 s1 Spin2"}},
             {"play in the last event",
              "c4",
              [](Armature& a) { a.play("Spin"); },
              {"a0 b2 c4 Spin0", "s1 Spin2 s1 Spin2 s1 Spin2 s1 Spin2"}},
             {"play at the end",
              "Hit1",
              [](Armature& a) { a.play("Spin", false); },
              {"a0 b2 c4 Hit1 Spin0", "s1 Spin1"}},
             {"stop", "a0", [](Armature& a) { a.stop(); }, {"a0", ""}},
             {"remove", "b2", [](Armature& a) { a.remove(); }, {"a0 b2", ""}},
             {"a pause puts the rest off",
              "a0",
              [](Armature& a) {
                  a.pauseAnimation();
                  a.run(sequence(delay(0.03), call([&a] { a.resumeAnimation(); })));
              },
              {"a0", "", "b2 c4 Hit1"}},
             {"no more frame events", "a0", [](Armature& a) { a.onFrame(nullptr); }, {"a0 Hit1", ""}},
             {"no more movement events", "a0", [](Armature& a) { a.onMovement(nullptr); }, {"a0 b2 c4", ""}},
         }) {
        SCOPED_TRACE(one.name);
        auto armature = figure(false);
        armature->setSpeed(8);
        const auto tell = [&, armature = armature.get()](const std::string& event) {
            heard.push_back(event);
            if (event == one.when) one.change(*armature);
        };
        armature->onMovement([&, tell](Armature&, Movement movement, const std::string& name) {
            tell(text(name, int(movement)));
        });
        armature->onFrame(
            [&, tell](Bone&, const std::string& event, int frame, int) { tell(text(event, frame)); });
        armature->play("Hit");
        EXPECT_EQ(listenFor(int(one.steps.size())), one.steps);
        armature->remove();
    }
}

TEST_F(ArmatureTest, PlayInsideTheStartEvent) {
    auto armature = figure(false);
    armature->onMovement([&](Armature&, Movement movement, const std::string& name) {
        heard.push_back(text(name, int(movement)));
        if (name == "Hit") armature->play("Spin");
    });
    armature->play("Hit");
    EXPECT_THAT(heard, ElementsAre("Hit0", "Spin0"));
    EXPECT_EQ(armature->current(), "Spin");
}

TEST_F(ArmatureTest, PlayPosesAndEndsAPause) {
    auto armature = figure();
    Bone& hand = armature->bone("hand");
    armature->setPosition(100, 100);
    armature->setScale(-2, 2);
    EXPECT_EQ(hand.position(), (Point{30, 15})); // never played: first frame of the first animation
    armature->play("Hit");
    steps(10);
    EXPECT_FALSE(armature->playing());
    EXPECT_NEAR(hand.position().x, 45, 0.01); // moved by 40, then hanging down from the turned body
    EXPECT_NEAR(hand.position().y, -20, 0.01);
    EXPECT_NEAR(hand.windowPosition().x, 10, 0.01);
    EXPECT_NEAR(hand.windowPosition().y, 60, 0.01);

    armature->pauseAnimation();
    armature->play("Hit");
    EXPECT_EQ(hand.position(), (Point{30, 15}));
    EXPECT_THAT(listenFor(2), ElementsAre("a0", "b2"));
    armature->pause();
    EXPECT_THAT(listenFor(2), ElementsAre("", ""));
    armature->resume();
    armature->play("Hit");
    armature->stop();
    EXPECT_EQ(hand.position(), (Point{30, 15}));
    EXPECT_THAT(listenFor(2), ElementsAre("", ""));
}

TEST_F(ArmatureTest, SizeComesFromTheArtAlone) {
    auto armature = figure();
    armature->setPosition(100, 100);
    EXPECT_EQ(armature->bounds(), (Rect{80, 100, 40, 60}));
    armature->play("Hit");
    steps(4);
    armature->bone("hand").setDisplay(0, stage({500, 500}));
    EXPECT_EQ(armature->bounds(), (Rect{80, 100, 40, 60}));
    armature->setAnchor({0.5, 0});
    armature->setScale(1, 3);
    EXPECT_EQ(armature->bounds(), (Rect{80, 100, 40, 180}));
}

TEST_F(ArmatureTest, BonesCarryLiveNodes) {
    auto armature = figure(false);
    Bone& hand = armature->bone("hand");
    auto glow = make<Armature>("figure");
    listen(*glow);
    hand.setDisplay(1, glow);
    EXPECT_EQ(hand.display(1), glow.get());
    glow->play("Spin");
    armature->setPosition(200, 0);
    armature->play("Hit");
    EXPECT_EQ(glow->windowPosition(), (Point{230, 15}));
    heard.clear();
    EXPECT_THAT(listenFor(4), ElementsAre("s1", "Spin2", "s1", "Spin2")); // on its own clock
    EXPECT_NEAR(glow->windowPosition().x, 245, 0.01);
    EXPECT_TRUE(glow->shown());
    hand.choose(0);
    EXPECT_FALSE(glow->shown());
    hand.removeDisplay(1);
    EXPECT_FALSE(glow->onStage());
    EXPECT_EQ(hand.display(1), nullptr);
}

TEST_F(ArmatureTest, MissingContentIsALogLine) {
    int lines = 0;
    const auto before = redirectLog([&](std::string_view) { ++lines; });
    auto armature = figure();
    armature->play("");
    EXPECT_EQ(lines, 0);
    armature->play("Nothing");
    armature->play(7);
    EXPECT_FALSE(armature->playing());
    EXPECT_EQ(armature->bone("tail").position(), Point{});
    EXPECT_EQ(lines, 3);

    auto empty = make<Armature>("nobody");
    engine().director.scene().add(empty);
    empty->play("Idle");
    empty->bone("head").setDisplay(0, make<Node>());
    steps(2);
    Renderer renderer(true);
    renderer.begin({640, 960}, 640, 960);
    engine().draw(renderer);
    renderer.end();
    redirectLog(before);
    EXPECT_TRUE(heard.empty());
    EXPECT_EQ(empty->size(), Size{});
}

TEST_F(ArmatureTest, EveryLoadIsAnsweredOnce) {
    const auto before = redirectLog([](std::string_view) {});
    writeFile(engine().files.writable("art/other.ExportJson"), FIGURE);
    std::vector<std::string> answers;
    for (const std::string file : {"figure", "other", "other", "broken", "missing"})
        engine().armatures.loadLater(file + ".ExportJson", [&answers, file](bool loaded) {
            answers.push_back(file + (loaded ? "+" : "-"));
        });
    EXPECT_TRUE(answers.empty());
    wait([&] { return answers.size() == 5; });
    redirectLog(before);
    EXPECT_THAT(answers, testing::UnorderedElementsAre("figure+", "other+", "other+", "broken-", "missing-"));

    try {
        engine().armatures.load("broken.ExportJson");
        ADD_FAILURE();
    } catch (const std::exception& error) {
        EXPECT_THAT(error.what(),
                    testing::AllOf(testing::HasSubstr("broken.ExportJson"), testing::HasSubstr("line 1")));
    }

    auto held = make<Armature>("other");
    engine().armatures.purge();
    EXPECT_TRUE(engine().armatures.exists("other"));
    EXPECT_FALSE(engine().armatures.exists("figure"));

    const Size size = held->size();
    const auto file = engine().files.writable("art") / "other.ExportJson";
    writeFile(file, R"({"box": [0, 0, 777, 1], "bones": [], "animations": []})"); // an update
    engine().armatures.purge();
    EXPECT_EQ(held->size(), size);
    EXPECT_EQ(make<Armature>("other")->size().width, 777);

    held = make<Armature>("other");
    redirectLog([](std::string_view) {});
    for (const char* wrong : {"{", R"({"box": [0, 0, 1, 1], "animations": [{"name": "a", "seconds": 1}],
                                       "bones": [{"name": "a", "parent": "b"}, {"name": "b", "parent": "a"}]})"}) {
        writeFile(file, wrong);
        engine().armatures.purge();
        EXPECT_EQ(make<Armature>("other")->size().width, 777);
    }
    redirectLog(before);
}

TEST_F(ArmatureTest, WithAWindowEveryAnswerWaitsForTheAtlases) {
    const std::filesystem::path art = engine().files.writable("art");
    writeFile(art / "a.plist", R"({"pictures":"a.pngs","density":2,"frames":{"x.png":[0,9,4,2,2,4,8,8]}})");
    writeFile(art / "drawn.ExportJson", R"({"atlases": ["a.plist"], "box": [0, 0, 1, 1], "bones": [],
                                            "animations": []})");
    engine().frames.readAhead = true;
    int answers = 0;
    const auto load = [&] {
        engine().armatures.loadLater(
            "drawn.ExportJson", [&](bool loaded) { answers += loaded && engine().frames.exists("x.png"); });
    };
    load();
    ASSERT_TRUE(wait([] { return engine().armatures.exists("drawn"); }));
    load();
    EXPECT_TRUE(wait([&] { return answers == 2; }));
}
