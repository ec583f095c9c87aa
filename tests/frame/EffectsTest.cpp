#include "src/frame/Effects.h"
#include "src/frame/Aim.h"
#include "src/frame/BattleMarks.h"
#include "src/frame/Config.h"
#include "src/frame/LevelUp.h"
#include "src/tables/Tables.h"
#include "tests/frame/Screens.h"

using testing::ElementsAre;

class EffectsTest : public Screens {
protected:
    /// An armature of 0.1 s; the event comes three times.
    void writeArmature(const std::string& file, const std::string& event, bool loops = false,
                       const std::string& animation = "play") {
        const std::string once = text(R"({"name": ")", event, R"(", "seconds": )");
        std::filesystem::create_directories((folder / file).parent_path());
        writeFile(folder / file,
                  text(R"({"box": [0, 0, 10, 10], "bones": [{"name": "body"}, {"name": "s1"}, {"name": "s3"},
                       {"name": "Name"}, {"name": "xiong"}], "animations": [{"name": ")",
                       animation, R"(", "seconds": 0.1, "loop": )", loops, R"(, "events": [)", once,
                       "0.02}, ", once, "0.04}, ", once, "0.06}]}]}"));
    }
    /// Some effect that sounds, as an armature that does so three times.
    const EffectRow& sounding() {
        const auto& rows = tables().MonsterEffectCsv;
        const auto row = std::find_if(rows.begin(), rows.end(), [](const EffectRow& one) {
            return !one.Path.empty() && one.Sound.size() > 1;
        });
        writeArmature(row->file(), row->SoundEvent);
        engine().armatures.load(row->file());
        return *row;
    }
};

TEST_F(EffectsTest, SoundsOnceOrAlways) {
    EffectRow row = sounding();
    for (const auto& [always, playSound, sounds] :
         {std::tuple{false, true, 1}, {false, false, 0}, {true, true, 3}, {true, false, 3}}) {
        row.Isloop = always;
        const auto played = countSounds(row.soundFile());
        const auto effect = make<EffectArmature>(row, FrameHandlers(), playSound);
        effect->play(0);
        scene().add(effect);
        seconds(0.2);
        effect->remove();
        EXPECT_EQ(played(), sounds) << always << playSound;
    }
}

TEST_F(EffectsTest, HearsOfFramesAndOfTheEndButNotOfTheStart) {
    const EffectRow& row = sounding();
    std::vector<std::string> heard;
    auto parent = stage();
    auto effect = createCCSEffectWithPoint(
        *parent, {30, 40}, row.ID, {{row.SoundEvent, [&] { heard.push_back("frame"); }}},
        [&](Armature& armature, Movement movement, const std::string& animation) {
            heard.push_back(animation);
            removeAtEnd(armature, movement, animation);
        });
    EXPECT_EQ(effect->position(), (Point{30, 40}));
    EXPECT_FLOAT_EQ(effect->scaleX(), float(row.DefaultScaleSize));
    seconds(0.2);
    EXPECT_THAT(heard, ElementsAre("frame", "frame", "frame", "play"));
    EXPECT_TRUE(parent->children().empty());

    for (const char* none : {"", "0"}) EXPECT_FALSE(createCCSEffect(none));
    EXPECT_ANY_THROW(createCCSEffect("no such effect"));
}

TEST_F(EffectsTest, ALockOpensOnceAndTellsSo) {
    const std::string file = "Eff/UI/eff_ui_unlock02/eff_ui_unlock02.ExportJson";
    writeArmature(file, "onSoundCB", false, "Lock");
    int opened = 0;
    auto parent = stage();
    createLockAramate(*parent, true, [&] { ++opened; });
    createLockAramate(*parent, true);
    seconds(0.2);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(parent->children().size(), 1u);
}

TEST_F(EffectsTest, ANewLevelIsCelebratedUntilATouchOrALittleLater) {
    writeArmature("Eff/UI/eff_ui_upgrade_animation/eff_ui_upgrade_animation.ExportJson", "none");
    const LevelUp player{"Ann", make<Sprite>(), 4, 6};
    upGrugeTowerEffect(player);
    EXPECT_FALSE(scene().children().empty());
    tap({5, 5});
    EXPECT_TRUE(scene().children().empty());

    upGrugeTowerEffect(player);
    seconds(2.4);
    EXPECT_FALSE(scene().children().empty());
    seconds(0.2);
    EXPECT_TRUE(scene().children().empty());
}

TEST_F(EffectsTest, CellsAreMarkedOnceAndForAWhile) {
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

TEST_F(EffectsTest, GoldRisesWhereItWasEarned) {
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

TEST_F(EffectsTest, LifeShowsBesideTheTargetOnlyForDebugging) {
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
