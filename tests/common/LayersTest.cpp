#include "engine/ScrollView.h"
#include "src/common/MessageBox.h"
#include "src/common/Scrollbar.h"
#include "src/common/Sounds.h"
#include "src/common/TipsLayer.h"
#include "src/common/Toast.h"
#include "src/common/UITouchLayer.h"
#include "tables/Tables.h"
#include "tests/common/Screens.h"

using testing::ElementsAre;

class LayersTest : public Screens {
protected:
    std::vector<std::string> heard;

    /// Takes every touch that reaches the ground.
    void addGround() {
        stage()->setTouch({.began = [this](const Touch&) {
            heard.push_back("ground");
            return Claim::Take;
        }});
    }
};

TEST_F(LayersTest, AToastStaysAsLongAsItTakesToRead) {
    auto anchor = stage({100, 40});
    for (const auto& [bytes, time] : {std::pair{36, 1.}, {72, 2.}, {90, 2.5}}) {
        showToast(*anchor, std::string(size_t(bytes), 'a'));
        seconds(time + 0.2);
        EXPECT_EQ(texts().size(), 1u) << bytes;
        seconds(0.1);
        EXPECT_EQ(texts().size(), 0u) << bytes;
    }
    showToast(*anchor, "");
    EXPECT_THAT(texts(), ElementsAre());
}

TEST_F(LayersTest, AToastLiesAboveItsNodeWithinTheWindow) {
    auto anchor = stage({100, 40});
    const auto place = [&](Point at) {
        anchor->setPosition(at);
        showToast(*anchor, "Hello");
        return scene().children().back()->bounds();
    };
    EXPECT_EQ(place({200, 300}).centre(), (Point{250, 380}));
    EXPECT_FLOAT_EQ(place({-80, 300}).x, 5);
    EXPECT_FLOAT_EQ(place({620, 300}).right(), 635);
    EXPECT_FLOAT_EQ(place({200, 940}).top(), 955);
    EXPECT_FLOAT_EQ(place({200, -200}).centre().y, -120);
    EXPECT_THAT(texts(), ElementsAre("Hello"));
}

TEST_F(LayersTest, ATouchTakesTheToastAwayAndGoesOn) {
    addGround();
    showToast(scene(), "Hello");
    tap({5, 5});
    EXPECT_THAT(texts(), ElementsAre());
    EXPECT_THAT(heard, ElementsAre("ground"));
}

TEST_F(LayersTest, TipsCloseWhereATouchEndsBesideThem) {
    addGround();
    for (const auto& [start, end, closes] : {std::tuple{Point{5, 5}, Point{350, 480}, false},
                                             {{320, 480}, {420, 480}, true},
                                             {{320, 480}, {419, 480}, false},
                                             {{5, 5}, {320, 530}, true}}) {
        auto content = make<Node>();
        content->setSize({200, 100});
        content->setAnchor({0.5, 0.5});
        content->setPosition(320, 480);
        auto layer = TipsLayer::create(content);
        engine().touches.began(0, start);
        engine().touches.ended(0, end);
        EXPECT_EQ(layer->onStage(), !closes) << end.x << ", " << end.y;
        layer->remove();
    }
    EXPECT_THAT(heard, ElementsAre());
}

TEST_F(LayersTest, ARippleShowsWhereAFingerIsLiftedAndTakesNothing) {
    std::filesystem::create_directories(folder / "Eff/UI/eff_ui_touch");
    writeFile(
        folder / "Eff/UI/eff_ui_touch/eff_ui_touch.ExportJson",
        R"({"box": [0, 0, 9, 9], "bones": [], "animations": [{"name": "a", "seconds": 0.1, "loop": false}]})");
    addGround();
    auto layer = UITouchLayer::create();
    scene().add(layer, UITouchLayer::Z);
    const Ref<Node> ripple = layer->children()[0];
    engine().touches.began(0, {10, 10});
    EXPECT_FALSE(ripple->visible());
    engine().touches.ended(0, {30, 40});
    EXPECT_TRUE(ripple->visible());
    EXPECT_EQ(ripple->position(), (Point{30, 40}));
    EXPECT_THAT(heard, ElementsAre("ground"));
    seconds(0.2);
    EXPECT_FALSE(ripple->visible());
    showMessageConfirm("A box lies above the screen.");
    tap({30, 40});
    EXPECT_TRUE(ripple->visible());
}

TEST_F(LayersTest, AScrollbarShowsHowFar) {
    auto slipping = make<Frame>();
    slipping->size = {10, 30};
    engine().frames.add("slipping.png", slipping);
    auto view = make<ScrollView>(Size{200, 100});
    view->setPosition(50, 60);
    const Ref<Node> bar = createScrollbar(*view);
    scene().add(view);
    scene().add(bar);

    view->setContentSize({200, 200});
    view->setOffset(view->smallestOffset());
    EXPECT_TRUE(bar->visible());
    EXPECT_EQ(bar->bounds(), (Rect{245, 110, 10, 50}));
    view->setOffset({0, 0});
    EXPECT_EQ(bar->bounds(), (Rect{245, 60, 10, 50}));
    view->setContentSize({200, 1000});
    view->setOffset({0, 0});
    EXPECT_EQ(bar->size().height, 30);
    view->setContentSize({200, 80});
    view->setOffset({0, 0});
    EXPECT_FALSE(bar->visible());

    scene().setScale(0); // as a screen that pops in
    view->setContentSize({200, 200});
    view->setOffset({0, 0});
    EXPECT_EQ(bar->bounds(), (Rect{245, 60, 10, 50}));
}

TEST_F(LayersTest, OnlyALoopThatPlaysGoesOn) {
    const auto starts = [&](const std::string& file, bool loop) {
        log.clear();
        playMusic(file, loop);
        return logged(file);
    };
    stopMusic();
    EXPECT_EQ(starts("main", true), 1);
    EXPECT_EQ(starts("main", true), 0);
    EXPECT_EQ(starts("win", false), 1);
    EXPECT_EQ(starts("win", false), 1);
    EXPECT_EQ(starts("win", true), 1);
    stopMusic();
    EXPECT_EQ(starts("win", true), 1);
    stopMusic();
}
