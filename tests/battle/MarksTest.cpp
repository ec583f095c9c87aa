#include "src/battle/Aim.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/HpBar.h"
#include "src/common/Config.h"
#include "tests/common/Screens.h"

using testing::ElementsAre;

class MarksTest : public Screens {};

TEST_F(MarksTest, ALifeBarShowsTheLossAndHides) {
    auto bar = createHpBar();
    engine().director.scene().add(bar);
    const Node &green = bar->get<Node>("GreenBar"), &yellow = bar->get<Node>("YellowBar");
    EXPECT_FALSE(bar->visible());
    EXPECT_EQ(green.anchor().x, 0);
    bar->setHp(0.5);
    EXPECT_TRUE(bar->visible());
    EXPECT_FLOAT_EQ(green.scaleX(), 0.5);
    EXPECT_FLOAT_EQ(yellow.scaleX(), 1);
    seconds(1);
    EXPECT_FLOAT_EQ(yellow.scaleX(), 0.5);
    bar->setHp(0.4);
    EXPECT_FLOAT_EQ(yellow.scaleX(), 0.5);
    seconds(2.9);
    EXPECT_TRUE(bar->visible());
    bar->setHp(0.6); // healed
    EXPECT_FLOAT_EQ(yellow.scaleX(), 0.6);
    seconds(2.9);
    EXPECT_TRUE(bar->visible());
    seconds(0.2);
    EXPECT_FALSE(bar->visible());
    bar->setHp(-0.2);
    EXPECT_EQ(green.scaleX(), 0);
    bar->setHp(1);
    EXPECT_FALSE(bar->visible());
}

TEST_F(MarksTest, APlainBarStays) {
    auto bar = createBar();
    engine().director.scene().add(bar);
    bar->setHp(0.5);
    seconds(10);
    EXPECT_TRUE(bar->visible());
    EXPECT_EQ(bar->get<Node>("YellowBar").scaleX(), 0);
}

TEST_F(MarksTest, CellsAreMarkedOnceAndForAWhile) {
    auto parent = stage();
    const std::map<int, Point> cells{{11, {40, 40}}, {12, {120, 40}}};
    showCanSelectGrid(*parent, cells);
    showCanSelectGrid(*parent, cells);
    EXPECT_EQ(parent->children().size(), 2u);
    hideCanSelectGrid(*parent, 12);
    ASSERT_EQ(parent->children().size(), 1u);
    EXPECT_EQ(parent->children()[0]->position(), (Point{40, 40}));
    seconds(5);
    EXPECT_TRUE(parent->children().empty());
}

TEST_F(MarksTest, GoldRisesWhereItWasEarned) {
    auto layer = stage(), button = make<Node>();
    layer->add(button);
    button->setPosition(200, 100);
    const auto played = countSounds("sound/effectsound/sound_getgold.mp3");
    showMoney(*layer, {50, 60}, 30);
    showMoney(*button, 120);
    EXPECT_THAT(texts(), ElementsAre("120", "30"));
    EXPECT_EQ(layer->children()[1]->position(), (Point{180, 100}));
    EXPECT_EQ(played(), 2);
    seconds(2);
    EXPECT_THAT(layer->children(), ElementsAre(button));
}

TEST_F(MarksTest, LifeShowsBesideTheTargetOnlyForDebugging) {
    auto layer = stage();
    TargetMark mark(*layer);
    for (const int mode : {0, 1}) {
        config().mDebugMode = mode;
        mark.showLife(50, 80, 3);
        EXPECT_EQ(texts().size(), size_t(mode * 2));
    }
    config().mDebugMode = 0;
    mark.hide();
    EXPECT_THAT(texts(), ElementsAre());
}

TEST(AimTest, AnglesCountFromUpClockwise) {
    const std::vector<std::pair<Point, float>> angles{{{0, 10}, 0},    {{10, 0}, 90},  {{0, -10}, 180},
                                                      {{-10, 0}, -90}, {{10, 10}, 45}, {{-10, -10}, -135},
                                                      {{0, 0}, 90}};
    for (const auto& [to, angle] : angles) EXPECT_FLOAT_EQ(countAngleForUp({3, 4}, to + Point{3, 4}), angle);
}

TEST(AimTest, SectorsGoAroundTheBottom) {
    struct Case {
        float angle, centre, width;
        bool inside;
    };
    for (const auto& [angle, centre, width, inside] : {Case{170, -170, 60, true},
                                                       {-165, 170, 60, true},
                                                       {-150, 170, 60, false},
                                                       {30, 0, 60, true},
                                                       {31, 0, 60, false}})
        EXPECT_EQ(judgeAngleIsInAngle(angle, centre, width), inside) << angle << " " << centre;
}

TEST(AimTest, ABeamCrossesEdges) {
    const Rect rect{10, 10, 20, 20};
    EXPECT_TRUE(pSegmentIntersectRect({20, 20}, {20, 50}, rect));
    EXPECT_TRUE(pSegmentIntersectRect({0, 15}, {50, 16}, rect));
    EXPECT_FALSE(pSegmentIntersectRect({15, 15}, {25, 25}, rect));
    EXPECT_FALSE(pSegmentIntersectRect({0, 0}, {50, 5}, rect));
}
