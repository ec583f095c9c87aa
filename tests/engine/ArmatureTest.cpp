#include "base/Log.h"
#include "engine/ArmatureData.h"
#include "engine/Sprite.h"
#include "engine/Window.h"
#include "tests/engine/Headless.h"

using testing::ElementsAre;
using testing::ElementsAreArray;

class ArmatureTest : public Headless {
protected:
    std::vector<std::string> log, events;
    std::function<void(std::string_view)> console =
        redirectLog([this](std::string_view line) { log.emplace_back(line); });

    void SetUp() override {
        engine().files.addSearchPath(folder);
        std::filesystem::create_directories(folder / "Tower/figure");
        writeFile(folder / "Tower/figure/figure.ExportJson", R"({
            "box": [-20, 0, 40, 60],
            "bones": [{"name": "ground"},
                      {"name": "body", "picture": "body.png", "box": [-10, 0, 20, 40]},
                      {"name": "hand", "picture": "hand.png", "box": [-5, -5, 10, 10], "color": [255, 0, 0]}],
            "names": ["walk", "strike", "turn"],
            "animations": [
                {"length": 4, "loops": true, "events": [{"frame": 0, "name": "step"}, {"frame": 3, "name": "foot"}],
                 "keys": [[0, 1,0,0,1, 0,0, 1], [0, 1,0,0,1, 0,0, 1], [0, 1,0,0,1, 10,20, 1]]},
                {"length": 6, "events": [{"frame": 2, "bone": 2, "name": "hit"}, {"frame": 6, "name": "last"}],
                 "keys": [[0, 1,0,0,1, 0,0, 1], [0, 1,0,0,1, 0,0, 1],
                          [0, 1,0,0,1, 10,20, 1,  4, 1,0,0,1, 30,20, 1]]},
                {"length": 10, "keys": [[0, 1,0,0,1, 0,0, 1], [0, 1,0,0,1, 0,0, 1],
                                        [0, 0,2,-2,0, 10,20, 1]]}]})");
        ASSERT_TRUE(engine().armatures.load("Tower/figure/figure.ExportJson"));
    }
    void TearDown() override {
        redirectLog(console);
        Headless::TearDown();
    }

    Ref<Armature> figure() {
        auto made = make<Armature>("figure");
        engine().director.scene().add(made);
        return made;
    }
    /// Writes down what the figure reports.
    void listen(Armature& figure) {
        listenMovement(figure);
        figure.onFrame([this](Bone& bone, const std::string& event, int authored, int now) {
            events.push_back(text(event, " ", bone.name(), " ", authored, " ", now));
        });
    }
    void listenMovement(Armature& figure) {
        figure.onMovement([this](Armature&, Movement movement, const std::string& animation) {
            events.push_back(text(animation, " ", int(movement)));
        });
    }
    /// What is reported in each of the next steps, steps separated by "-".
    std::vector<std::string> report(int count) {
        for (int i = 0; i < count; ++i) {
            events.emplace_back("-");
            steps(1);
        }
        return std::exchange(events, {});
    }
};

TEST_F(ArmatureTest, ReportsInOrder) {
    struct Case {
        const char* name;
        std::function<void(Armature&)> act;
        std::vector<std::string> events; ///< of the call and the seven steps after it
    };
    const std::vector<Case> cases = {
        {"played once",
         [](Armature& figure) { figure.play("strike"); },
         {"strike 0", "-", "-", "hit hand 2 2", "-", "-", "-", "-", "last ground 6 6", "strike 1", "-"}},
        {"looping",
         [](Armature& figure) { figure.play(0); },
         {"walk 0", "-", "step ground 0 1", "-", "-", "foot ground 3 3", "-", "walk 2", "step ground 0 0",
          "-", "-", "-", "foot ground 3 3"}},
        {"forced to play once",
         [](Armature& figure) { figure.play("walk", false); },
         {"walk 0", "-", "step ground 0 1", "-", "-", "foot ground 3 3", "-", "walk 1", "-", "-", "-"}},
        {"forced to loop",
         [](Armature& figure) { figure.play("strike", true); },
         {"strike 0", "-", "-", "hit hand 2 2", "-", "-", "-", "-", "last ground 6 6", "strike 2", "-"}},
        {"fast: nothing is lost",
         [](Armature& figure) {
             figure.setSpeed(9);
             figure.play("walk");
             figure.play("strike");
         },
         {"walk 0", "strike 0", "-", "hit hand 2 6", "last ground 6 6", "strike 1", "-", "-", "-", "-", "-",
          "-"}},
        {"stopped",
         [](Armature& figure) { figure.play("strike"), figure.stop(); },
         {"strike 0", "-", "-", "-", "-", "-", "-", "-"}},
        {"unknown and empty names",
         [](Armature& figure) { figure.play("strike"), figure.play("nothing"), figure.play(""); },
         {"strike 0", "-", "-", "hit hand 2 2", "-", "-", "-", "-", "last ground 6 6", "strike 1", "-"}},
        {"handlers that come after the start",
         [this](Armature& figure) {
             figure.onMovement(nullptr), figure.onFrame(nullptr);
             figure.play("walk", false);
             listen(figure);
         },
         {"-", "step ground 0 1", "-", "-", "foot ground 3 3", "-", "walk 1", "-", "-", "-"}},
        {"played by its frame handler: the rest of the old one is dropped",
         [this](Armature& figure) {
             figure.setSpeed(3);
             figure.onFrame([&](Bone&, const std::string& event, int, int) {
                 events.push_back(event);
                 if (event == "step") figure.play("strike");
             });
             figure.play("walk");
         },
         {"walk 0", "-", "step", "strike 0", "-", "hit", "-", "last", "strike 1", "-", "-", "-", "-"}},
        {"played by its movement handler",
         [this](Armature& figure) {
             figure.onMovement([&](Armature&, Movement movement, const std::string& animation) {
                 events.push_back(text(animation, " ", int(movement)));
                 if (animation == "walk") figure.play("strike");
             });
             figure.play("walk");
         },
         {"walk 0", "strike 0", "-", "-", "hit hand 2 2", "-", "-", "-", "-", "last ground 6 6", "strike 1",
          "-"}},
        {"a handler takes its own place",
         [this](Armature& figure) {
             figure.onFrame([&](Bone&, const std::string&, int, int) {
                 events.emplace_back("first");
                 figure.onFrame([&](Bone&, const std::string&, int, int) { events.emplace_back("second"); });
             });
             figure.play("strike");
         },
         {"strike 0", "-", "-", "first", "-", "-", "-", "-", "second", "strike 1", "-"}},
        {"held by its handler: the rest comes when it goes on",
         [this](Armature& figure) {
             figure.setSpeed(6);
             figure.onFrame([&](Bone&, const std::string& event, int, int) {
                 events.push_back(event);
                 if (event == "hit") figure.pauseAnimation();
             });
             figure.play("strike");
             figure.every(4 / 60.0, [&](double) { figure.resumeAnimation(); });
         },
         {"strike 0", "-", "hit", "-", "-", "-", "-", "last", "strike 1", "-", "-"}},
        {"removed by its handler",
         [](Armature& figure) {
             figure.onFrame([&](Bone&, const std::string&, int, int) { figure.remove(); });
             figure.setSpeed(6);
             figure.play("strike");
         },
         {"strike 0", "-", "-", "-", "-", "-", "-", "-"}},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        auto figure = this->figure();
        listen(*figure);
        one.act(*figure);
        EXPECT_THAT(report(7), ElementsAreArray(one.events));
        figure->remove();
    }
}

/// No frame event is lost and none comes twice, whatever the speed.
TEST_F(ArmatureTest, EveryPassHasAllItsEvents) {
    for (const float speed : {0.3f, 1.f, 1.7f, 4.f, 23.f}) {
        SCOPED_TRACE(speed);
        auto figure = this->figure();
        std::string seen;
        figure->onMovement(
            [&](Armature&, Movement movement, const std::string&) { seen += "^!|"[int(movement)]; });
        figure->onFrame([&](Bone&, const std::string& event, int, int) { seen += event[0]; });
        figure->setSpeed(speed);
        figure->play("walk");
        steps(60);
        const auto passes = size_t(60 * speed / 4);
        std::string expected = "^";
        for (size_t i = 0; i <= passes; ++i) expected += "sf|";
        EXPECT_EQ(seen, expected.substr(0, seen.size()));
        EXPECT_GE(seen.size(), passes * 3);
        figure->remove();
    }
}

TEST_F(ArmatureTest, StandsStillInEveryKindOfPause) {
    auto figure = this->figure();
    const auto handAfter = [&](int count) { return steps(count), figure->bone("hand").position().x; };
    figure->play("strike");
    EXPECT_EQ(handAfter(2), 20);
    figure->pauseAnimation();
    EXPECT_EQ(handAfter(5), 20);
    figure->pause();
    figure->resumeAnimation();
    EXPECT_EQ(handAfter(5), 20);
    figure->resume();
    EXPECT_EQ(handAfter(1), 25);
    auto scene = Ref(figure->parent());
    figure->remove();
    EXPECT_EQ(handAfter(5), 25);
    scene->add(figure);
    EXPECT_EQ(handAfter(1), 30);

    figure->pauseAnimation();
    figure->play("strike"); // posed at once, and no longer paused
    EXPECT_EQ(handAfter(0), 10);
    EXPECT_EQ(handAfter(1), 15);
    figure->stop();
    EXPECT_EQ(handAfter(5), 15);
    EXPECT_FALSE(figure->playing());
    EXPECT_EQ(figure->current(), "strike");
}

TEST_F(ArmatureTest, KeepsSizeAndOriginWhateverItShows) {
    auto figure = this->figure();
    figure->setPosition(100, 200);
    figure->setScale(-2, 2);
    const Rect box{60, 200, 80, 120};
    EXPECT_EQ(figure->bounds(), box);
    figure->bone("hand").setDisplay(0, make<Node>());
    figure->play("turn");
    steps(3);
    EXPECT_EQ(figure->bounds(), box);
    EXPECT_EQ(figure->size(), (Size{40, 60}));
    EXPECT_EQ(figure->windowPosition(), (Point{100, 200}));
    EXPECT_EQ(figure->bone("hand").windowPosition(), (Point{80, 240}));
    EXPECT_EQ(figure->bone("hand").scale(), (Point{2, 2}));

    auto child = make<Node>();
    figure->add(child);
    EXPECT_EQ(child->windowPosition(), (Point{100, 200}));
}

TEST_F(ArmatureTest, CarriesALiveArmatureThatKeepsItsOwnTime) {
    auto figure = this->figure(), carried = make<Armature>("figure");
    listenMovement(*carried);
    Bone& hand = figure->bone("hand");
    hand.setDisplay(1, carried);
    carried->play("strike");
    figure->play("turn");
    EXPECT_EQ(hand.display(1), carried.get());
    EXPECT_NEAR(carried->bone("hand").windowPosition().x, 10 - 2 * 20,
                1e-4); // turned left and twice as large
    EXPECT_NEAR(carried->bone("hand").windowPosition().y, 20 + 2 * 10, 1e-4);
    EXPECT_THAT(report(6), ElementsAre("strike 0", "-", "-", "-", "-", "-", "-", "strike 1"));

    hand.choose(0);
    EXPECT_FALSE(carried->shown());
    figure->play("walk");
    hand.choose(1);
    EXPECT_TRUE(carried->shown());
    hand.removeDisplay(1);
    EXPECT_FALSE(carried->onStage());
}

TEST_F(ArmatureTest, UnknownNamesAreLoggedAndHarmless) {
    auto figure = this->figure();
    figure->bone("tail").setDisplay(1, make<Node>());
    EXPECT_EQ(figure->bone("tail").position(), Point{});
    figure->play("fly");
    auto nobody = make<Armature>("nobody");
    nobody->play(0);
    nobody->bone("hand");
    EXPECT_EQ(nobody->size(), Size{});
    EXPECT_EQ(log.size(), 6u);
}

TEST_F(ArmatureTest, EveryLoadIsAnsweredOnceInALaterStep) {
    writeFile(folder / "broken.ExportJson",
              R"({"box": [0, 0, 1, 1], "bones": [], "names": ["a"], "animations": []})");
    std::filesystem::copy(folder / "Tower/figure/figure.ExportJson", folder / "other.ExportJson");
    std::map<std::string, std::vector<bool>> answers;
    const std::vector<std::string> files = {"other.ExportJson", "other.ExportJson", "broken.ExportJson",
                                            "missing.ExportJson", "Tower/figure/figure.ExportJson"};
    for (const std::string& file : files)
        engine().armatures.loadLater(file, [&, file](bool loaded) { answers[file].push_back(loaded); });
    EXPECT_TRUE(answers.empty());
    for (int i = 0; i < 5000 && answers.size() < 4; ++i) {
        steps(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_THAT(answers[files[0]], ElementsAre(true, true));
    EXPECT_THAT(answers[files[2]], ElementsAre(false));
    EXPECT_THAT(answers[files[3]], ElementsAre(false));
    EXPECT_THAT(answers[files[4]], ElementsAre(true));
    EXPECT_TRUE(engine().armatures.exists("other"));
    EXPECT_FALSE(engine().armatures.exists("broken"));

    auto used = make<Armature>("other");
    engine().armatures.purge();
    EXPECT_TRUE(engine().armatures.exists("other"));
    EXPECT_FALSE(engine().armatures.exists("figure"));
    EXPECT_EQ(make<Armature>("figure")->animations().size(), 3u); // read again
}

TEST_F(ArmatureTest, DrawsItsBonesInOrderWithWhatTheyWear) {
    Window window{{.width = 640, .height = 960, .offscreen = true}};
    const auto frame = [](Color color) {
        auto made = make<Frame>();
        made->texture = make<Texture>(Picture{1, 1, {color.r, color.g, color.b, color.a}});
        made->size = {10, 10};
        made->trimmed = {0, 0, 10, 10};
        made->part = {0, 0, 1, 1};
        return made;
    };
    engine().frames.add("body.png", frame({0, 0, 255}));
    engine().frames.add("hand.png", frame(WHITE));
    engine().frames.add("skin.png", frame({0, 255, 0}));
    const auto colorAt = [&](int x, int y) {
        const Picture picture = window.picture();
        const uint8_t* pixel = &picture.pixels[(size_t(959 - y) * 640 + size_t(x)) * 4];
        return std::vector<int>{pixel[0], pixel[1], pixel[2]};
    };

    auto figure = this->figure();
    figure->setPosition(100, 100);
    EXPECT_THAT(colorAt(107, 120), ElementsAre(255, 0, 0)); // the hand, tinted, before the body
    EXPECT_THAT(colorAt(95, 135), ElementsAre(0, 0, 255));
    Bone& hand = figure->bone("hand");
    hand.setSkin(0, "skin.png");
    EXPECT_THAT(colorAt(107, 120), ElementsAre(0, 255, 0));
    hand.setDisplay(1, make<Sprite>("hand.png"));
    EXPECT_THAT(colorAt(107, 120), ElementsAre(255, 255, 255));
    figure->setOpacity(0);
    EXPECT_THAT(colorAt(107, 120), ElementsAre(0, 0, 0));
    figure->setOpacity(255);
    hand.setVisible(false);
    EXPECT_THAT(colorAt(107, 120), ElementsAre(0, 0, 255));
}
