#include "src/common/Effects.h"
#include "src/common/Config.h"
#include "tables/Tables.h"
#include "tests/common/Screens.h"

using testing::ElementsAre;

class EffectsTest : public Screens {
protected:
    /// An armature of 0.1 s; the event comes three times.
    void writeArmature(const std::string& file, const std::string& event, bool loops = false,
                       const std::string& animation = "play") {
        const std::string once = text(R"({"name": ")", event, R"(", "seconds": )");
        std::filesystem::create_directories((folder / file).parent_path());
        writeFile(folder / file,
                  text(R"({"box": [0, 0, 10, 10], "bones": [{"name": "body"}], "animations": [{"name": ")",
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
    createLockArmature(*parent, true, {nobody, [&] { ++opened; }});
    createLockArmature(*parent, true);
    seconds(0.2);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(parent->children().size(), 1u);
}
