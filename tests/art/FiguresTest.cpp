/*
 * Checks the game's drawn figures, gear and effects against the tables that refer to them, so that
 * a name, event or bone missing in the art shows up here and not in a battle. The first tests read
 * the real project through relative paths and therefore need its root as the working directory.
 * DescriptionTest instead writes small descriptions into a temporary project and checks how they
 * are turned into poses, errors and atlases.
 */
#include "art/Figures.h"

#include "art/Atlas.h"
#include "art/Gear.h"
#include "art/Sounds.h"
#include "base/Json.h"
#include "base/TemporaryFolder.h"
#include "engine/ArmatureData.h"
#include "engine/Picture.h"
#include "tests/LoadedTables.h"

#include <gmock/gmock.h>

namespace {
/// All figures of the game, read as the game reads them.
const std::map<std::string, ArmatureData>& figures() {
    // Read once and shared, as many tests ask for the figures. The ending is added to the key
    // because the tables name their files with it.
    static const auto all = [] {
        std::map<std::string, ArmatureData> read;
        const Figures made = readFigures(".");
        for (const auto& [file, json] : made.files) read.emplace(file + ".ExportJson", ArmatureData(json));
        return read;
    }();
    return all;
}

// Gives null where the figure has no such animation, so callers have to check before they look
// inside.
const ArmatureData::Animation* animation(const ArmatureData& figure, const std::string& name) {
    const int index = figure.findAnimation(name);
    return index < 0 ? nullptr : &figure.animations[size_t(index)];
}

/// How often an event comes in a pass.
long events(const ArmatureData::Animation& animation, const std::string& name) {
    return std::count_if(animation.events.begin(), animation.events.end(),
                         [&](const auto& event) { return event.name == name; });
}
}

TEST(Figures, HeroesHoldWhatTheirSkillsAskFor) {
    for (const EquipRow& piece : tables().EquipCsv) {
        // The figure is that of the class's first step, whatever step a piece is meant for.
        const TowerRow& tower = tables().TowerCsv.at(towerID(piece.Class, 1));
        const TowerSkillRow& skill = tables().TowerSkillCsv.at(piece.Skill);
        const ArmatureData& hero = figures().at(tower.ModelFile);
        for (const std::string& ending : skill.animationEndings()) {
            SCOPED_TRACE(tower.ModelID + " " + skill.AttackAnimation + ending);
            const auto* strike = animation(hero, skill.AttackAnimation + ending);
            // Ends the whole test on failure, since the lines below look into the animation.
            ASSERT_TRUE(strike);
            EXPECT_FALSE(strike->loop);
            // An ordinary strike hits once in a pass; PTripleShoot needs its event three times.
            EXPECT_EQ(events(*strike, skill.FrameEvent1), skill.AttackAnimation == "PTripleShoot" ? 3 : 1);
            // Only pieces of slot 1 set the pace, so length and double attack are checked for them
            // alone. The bones below are checked for every slot, as they lie outside this loop.
            if (piece.Slot != 1) continue;
            EXPECT_EQ(strike->length, toUnits(tower.AtkTime));
            // A double attack is needed only by heroes whose base piece for the second slot can
            // attack.
            if (!tables().EquipCsv.at(tower.BaseEquip[1]).CanAttack) continue;
            const auto* twice = animation(hero, "DoubleAttack" + ending);
            ASSERT_TRUE(twice);
            // Counts are whole numbers, so a product of 1 means that each event comes exactly
            // once.
            EXPECT_EQ(events(*twice, "onAttackCB1") * events(*twice, "onAttackCB2"), 1);
        }
        for (const std::string& bone : {skill.WayOut1, skill.WayOut2})
            EXPECT_TRUE(bone.empty() || hero.findBone(bone) >= 0) << tower.ModelID << " " << bone;
    }
}

TEST(Figures, EveryPieceOfEquipmentHasItsPicture) {
    const auto atlases = readGear(".");
    // A missing atlas counts as not drawn, so the test goes on and names every piece concerned.
    const auto drawn = [&](const TowerRow& tower, const std::string& frame) {
        const auto pieces = atlases.find(text("tower/", tower.Prototype, "/equip"));
        return pieces != atlases.end()
               && std::any_of(pieces->second.begin(), pieces->second.end(),
                              [&](const Drawing& piece) { return piece.frame == frame; });
    };
    for (const EquipRow& piece : tables().EquipCsv)
        EXPECT_TRUE(drawn(tables().TowerCsv.at(towerID(piece.Class, 1)), piece.ModelID)) << piece.ID;
    for (const TowerRow& tower : tables().TowerCsv)
        EXPECT_TRUE(drawn(tower, text("bangdingdian_", tower.ModelID, ".png"))) << tower.ID;
}

TEST(Figures, HeroesShareTheirFirstAnimationsAndBones) {
    for (const auto& [file, hero] : figures()) {
        if (!file.starts_with("Tower/")) continue;
        SCOPED_TRACE(file);
        const auto& names = hero.animationNames;
        // The order matters, not just the presence: these four have to come first, and MoveL last.
        EXPECT_THAT(std::vector(names.begin(), names.begin() + 4),
                    testing::ElementsAre("Idle", "Build", "Sell", "FocusOn"));
        EXPECT_EQ(names.back(), "MoveL");
        for (const char* bone : {"MainHand", "OffHand", "Helmet", "Head", "Hand", "yingzi", "MainWeapon",
                                 "OffWeapon", "Halo", "Feet"})
            EXPECT_GE(hero.findBone(bone), 0) << bone;
    }
}

TEST(Figures, MonstersHoldWhatTheirSkillsAskFor) {
    for (const MonsterRow& monster : tables().MonsterCsv) {
        const auto found = figures().find(monster.ModelFile);
        ASSERT_NE(found, figures().end()) << monster.ID;
        // Both have to loop; an animation that is there but ends would fail as well.
        for (const char* name : {"MoveL", "Daiji"}) {
            const auto* loop = animation(found->second, name);
            EXPECT_TRUE(loop && loop->loop) << monster.ID << " " << name;
        }
        for (const char* bone : {"tou2", "head", "center", "xiaozui"})
            EXPECT_GE(found->second.findBone(bone), 0) << monster.ID << " " << bone;
        for (const MonsterSkillRow* skill : monster.skills())
            for (const std::string& name :
                 {skill->IdleAnimation, skill->CasterAnimation, skill->BuffStartAnimation,
                  skill->BuffAnimation, skill->BuffEndAnimation}) {
                if (name.empty()) continue;
                // The table's names lack the "L" that the figure's animations end with.
                const auto* cast = animation(found->second, name + "L");
                ASSERT_TRUE(cast) << monster.ID << " " << name;
                // Only the caster's own animation has to bring the effect, and just once; the
                // others need only exist. The comparison is by name, so a buff animation that
                // shares the caster's name is counted too.
                if (name == skill->CasterAnimation) {
                    EXPECT_EQ(events(*cast, "onEffect"), 1) << monster.ID << " " << name;
                }
            }
    }
}

/// A tower that is raised stands still until the effect is over; lightning strikes at the end of a bolt's
/// pass.
TEST(Figures, EffectsEndThatTowersWaitFor) {
    for (const auto& [effect, event, loop] : {std::tuple{"eff_Tower_Upgrade", "onEffect", false},
                                              {"eff_swordsman_ChainLightning", "onSoundCB", true},
                                              {"eff_Level3BOSS_Bubble", "onEffect", false}}) {
        const auto found = figures().find(tables().MonsterEffectCsv.at(effect).file());
        ASSERT_NE(found, figures().end()) << effect;
        // Only the first animation of an effect is looked at, here and in the test below.
        const ArmatureData::Animation& first = found->second.animations.front();
        EXPECT_EQ(events(first, event), 1) << effect;
        EXPECT_EQ(first.loop, loop) << effect;
        EXPECT_LT(first.length, 2 * SECOND) << effect;
    }
}

TEST(Figures, EffectsLookAndSoundAsTheirTableSays) {
    std::set<std::string> sounds;
    for (const Sound& sound : readSounds("art/sounds")) sounds.insert(sound.file);
    for (const EffectRow& effect : tables().MonsterEffectCsv) {
        // Comes before the check of the path, because an effect without a figure can still have a
        // sound.
        if (!effect.Sound.empty()) { EXPECT_TRUE(sounds.contains("music/" + effect.Sound)) << effect.ID; }
        if (effect.Path.empty()) continue;
        const auto found = figures().find(effect.file());
        ASSERT_NE(found, figures().end()) << effect.ID;
        const ArmatureData::Animation& first = found->second.animations.front();
        // Holds in one direction only: an effect of type Loop needs a looping animation, while
        // other types may have either.
        EXPECT_TRUE(first.loop || effect.Type != EffectType::Loop) << effect.ID;
        // Here the event may come more than once, but not be absent.
        EXPECT_TRUE(effect.SoundEvent.empty() || events(first, effect.SoundEvent)) << effect.ID;
    }
}

/// A project with one figure, "guard", of the tables' real ones.
class DescriptionTest : public testing::Test {
protected:
    const TemporaryFolder root;
    // The real tables and pictures come in through the link to res, while the art is the test's
    // own. The braces in the timing stand for two animations, Hit and Hit_T, and the numbers after
    // @ are percent of a pass.
    void SetUp() override {
        std::filesystem::create_directories(root / "art/figures");
        std::filesystem::create_directory_symlink(std::filesystem::absolute("res"), root / "res");
        writeFile(root / "art/gear.txt", "");
        writeFile(root / "art/timing.txt",
                  "guard\n  size 40 60\n  tip at -30 40\n  Hit{,_T} 1 once one@20 two@70\n");
    }

    // Each call overwrites the same a.txt, so the line numbers in errors start again at 1. The
    // description has to put "guard" in Eff, or at() throws.
    ArmatureData guard(const std::string& description) {
        writeFile(root / "art/figures/a.txt", description);
        return ArmatureData(readFigures(root).files.at("Eff/guard"));
    }
};

TEST_F(DescriptionTest, MotionsStrikeWithEveryEvent) {
    ArmatureData data = guard(R"(
motion thrust hit 50
    arm ahead 0:0 50:10/ 100:0/
family soldier
    arm - at 0 20
    tip - on arm
guard : soldier in Eff
    Hit = thrust*2
)");
    // The size of 40 by 60 is centred sideways and stands on the ground, hence x from -20 to 20
    // and y from 0.
    EXPECT_EQ(data.box, (Rect{-20, 0, 40, 60}));
    const auto arm = [&](size_t animation, size_t frame) {
        return data.poses(data.animations[animation], frame)->place;
    };
    // A pass has 60 frames, so the events at 20 and 70 percent fall on frames 12 and 42. The
    // motion's own hit at 50 is moved onto each of them, and *2 doubles its reach of 10 to 20,
    // towards negative x. At frame 27, halfway between the events, the arm is back at rest.
    EXPECT_NEAR(arm(0, 12).x, -20, 0.1);  // 20 %
    EXPECT_NEAR(arm(0, 27).x, 0, 0.1);    // between both
    EXPECT_NEAR(arm(0, 42).x, -20, 0.1);  // 70 %
    // In the second animation the same thrust goes up: from the arm's height of 20 by nearly 20
    // more.
    EXPECT_NEAR(arm(1, 42).y, 39.7, 0.1); // upwards
    // The tip's place comes from the timing, though the description hangs it on the arm without a
    // place of its own.
    const Transform tip = data.poses(data.animations[0], 0)[1].place;
    EXPECT_EQ((Point{tip.x, tip.y}), (Point{-30, 40}));
}

TEST_F(DescriptionTest, MistakesNameTheirLine) {
    struct Case {
        const char *description, *error;
    };
    for (const auto& [description, error] : {
             Case{"motion a\n  arm x 0:0 50", "a.txt:2: no time:value: 50"},
             {"motion a\n  arm x 0:0\nmotion a\n  arm y 0:0", "a.txt:3: stands there twice"},
             {"guard : nobody in Eff", "a.txt:1: no family nobody"},
             {"guard in Eff\n  arm nothing", "a.txt:1: no picture nothing"},
             {"guard in Eff\n  arm - at 1", "a.txt:2: something is missing at its end"},
             {"guard in Eff\n  arm -\n  Hit = nothing", "a.txt:1: no motion nothing"},
             {"guard in Eff\n  arm - on hand\n  hand - on arm", "a.txt:1: arm hangs on itself"},
             {"stranger\n  arm -", "a.txt:1: where does it belong"},
         }) {
        try {
            guard(description);
            // Without this, a description that is wrongly accepted would pass unnoticed.
            ADD_FAILURE() << "no error: " << description;
        } catch (const std::runtime_error& problem) {
            EXPECT_THAT(problem.what(), testing::HasSubstr(error));
        }
    }
}

TEST_F(DescriptionTest, AtlasesHoldTrimmedPictures) {
    writeFile(root / "a.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="90" height="40">
        <svg id="dot" x="10" y="5" width="20" height="10"><rect x="4" y="1" width="6" height="3"/></svg>
        <svg id="bar" x="40" width="30" height="30"><rect width="30" height="30"/></svg></svg>)");
    // Drawn at two pixels a point, so the sizes in the SVG double.
    writeAtlas(root / "page", readDrawings(root / "a.svg"), 2);
    const Json page = Json::parse(*readFile(root / "page.plist"));
    const std::string pictures = *readFile(root / page["pictures"].get<std::string>());
    // With a clear point around them.
    for (const auto& [name, place] : {std::pair("dot.png", std::vector{16, 10, 6, 10, 40, 20}),
                                      {"bar.png", std::vector{64, 64, -2, -2, 60, 60}}}) {
        // The first two numbers are offset and length within the pictures file. The rest are the
        // trimmed width and height, its place in the full picture, and the full size. For the dot,
        // 6 by 3 points make 12 by 6 pixels, and 2 clear pixels on each side give 16 by 10. It
        // starts at x = 4 * 2 - 2 = 6 and, counted from the bottom, at y = 20 - 8 - 2 = 10.
        const auto numbers = page["frames"][name].get<std::vector<int>>();
        EXPECT_EQ(std::vector(numbers.begin() + 2, numbers.end()), place);
        const auto picture = decodePicture(pictures.substr(size_t(numbers[0]), size_t(numbers[1])));
        ASSERT_TRUE(picture && picture->width == place[0] && picture->height == place[1]);
        // Each pixel has four values with the opacity last. The corner lies in the clear margin;
        // the pixel at column 2, row 2 is the first of the drawing and has to be solid.
        EXPECT_EQ(picture->pixels[3], 0);
        EXPECT_EQ(picture->pixels[size_t(2 * place[0] + 2) * 4 + 3], 255);
    }
}
