#include "base/ProgramFolder.h"
#include "src/battle/GameMap.h"
#include "src/common/Sounds.h"
#include "tables/Tables.h"
#include "tests/battle/BattleField.h"
#include "tests/battle/LegionField.h"
#include "tools/defender/Defender.h"
#include "tools/defender/Teams.h"
#include "tools/recorder/SoundTrack.h"

/// What the player hears of a battle that somebody plays by simple rules.
class SoundTest : public BattleField {
protected:
    void SetUp() override {
        BattleField::SetUp();
        addArt();
        engine().files.addSearchPath(programFolder() / "data");
    }
};

TEST_F(SoundTest, NoSecondIsCutOff) {
    for (const int level : {8, 20}) {
        chooseTeam(tables().TollgateScv.at(level));
        const SoundTrack sound;
        build(BattleEntry{.level = level, .germ = 1});
        playMusic(text("music/", battle->level.MusicID, ".mp3"));
        battle->countDown();
        for (int i = 0; i < 150 && !battle->isOver(); ++i)
            playOn(*battle, [&] {
                clock.time += toSeconds(STEP);
                steps(1);
            });
        stopMusic();
        const Wave heard = sound.mix();
        EXPECT_GT(heard.loudness(heard.seconds()), -24) << "level " << level;
        EXPECT_LE(heard.peak(), 0) << "level " << level << " is cut off";
    }
}

using LegionSoundTest = LegionField;

TEST_F(LegionSoundTest, ManyBeamsAreNotLouderThanOne) {
    engine().files.addSearchPath(programFolder() / "data");
    PVPData data = onions(10);
    for (PvpBattleSide* side : {&data.self, &data.enemy})
        for (PvpFormationEntry& army : side->formation) {
            army.lord_no = "T0701";
            army.lord_equip = {{"7B1S1T1", 0}, {"7B2S1T1", 0}, {"7B3S1T1", 0}};
        }
    const SoundTrack sound;
    playMusic("music/BattleBGM.mp3");
    build(data).start();
    for (int i = 0; i < 20 * 60; ++i) {
        clock.time += toSeconds(STEP);
        steps(1);
    }
    stopMusic();
    EXPECT_LE(sound.mix().peak(), 0) << "it is cut off";
}
