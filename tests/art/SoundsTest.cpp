#include "art/Sounds.h"

#include "base/ProgramFolder.h"
#include "base/Text.h"

#include <gmock/gmock.h>

TEST(Sounds, AreAsLoudAsTheirHeadingsSay) {
    const std::filesystem::path data = programFolder() / "data";
    for (const Sound& sound : readSounds("art/sounds")) {
        const Wave heard(data / (sound.file + ".mp3"), sound.isMusic() ? 2 : 1);
        // MP3 takes up to one and a half from what hisses.
        EXPECT_NEAR(sound.excess(heard), 0, 2) << sound.file;
    }
}
