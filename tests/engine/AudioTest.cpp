#include "tests/engine/Headless.h"

#include <SDL_mixer.h>

/// Plays on a device that nobody hears.
class AudioTest : public Headless {
protected:
    Audio& audio = engine().audio;

    AudioTest() {
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        engine().files.addSearchPath(folder);
        for (const char* name : {"a.mp3", "b.mp3", "c.mp3", "d.mp3", "music.mp3"})
            writeFile(folder / name, silence());
    }

    /// A fifth of a second: eight frames of 417 bytes with nothing in them.
    static std::string silence() {
        std::string file;
        for (int i = 0; i < 8; ++i) file += "\xFF\xFB\x90\x64" + std::string(413, '\0');
        return file;
    }
    bool waitPlaying(int count) {
        return wait([&] { return Mix_Playing(-1) == count; });
    }
};

TEST_F(AudioTest, WithoutADeviceHandlesAreTheSame) {
    const int first = audio.playEffect("a.mp3"), second = audio.playEffect("a.mp3", true);
    EXPECT_GT(first, 0);
    EXPECT_GT(second, first);
    std::vector<std::string> lines;
    const auto console = redirectLog([&](std::string_view line) { lines.emplace_back(line); });
    for (int i = 0; i < 2; ++i) EXPECT_EQ(audio.playEffect("missing.mp3"), 0);
    audio.playMusic("missing.mp3");
    redirectLog(console);
    EXPECT_THAT(lines, testing::Each(testing::HasSubstr("missing.mp3")));
    EXPECT_EQ(lines.size(), 2u);
    steps(2);
    std::vector<int> stopped;
    audio.onSound([&](int handle, const std::string&, bool) { stopped.push_back(handle); });
    audio.stopEffect(first);
    audio.stopEffects();
    EXPECT_THAT(stopped, testing::ElementsAre(first, second));
    audio.onSound([](int, const std::string&, bool) {});
}

TEST_F(AudioTest, EqualEffectsAtOnceAreOne) {
    int heard = 0;
    audio.onSound([&](int, const std::string&, bool) { ++heard; });
    for (int i = 0; i < 5; ++i) audio.playEffect("a.mp3");
    EXPECT_EQ(heard, 1);
    steps(10);
    audio.playEffect("a.mp3");
    EXPECT_EQ(heard, 2);
    audio.onSound([](int, const std::string&, bool) {});
}

TEST_F(AudioTest, EffectsStopByHandleAndPauseTogether) {
    audio.open();
    const int first = audio.playEffect("a.mp3", true);
    audio.playEffect("b.mp3", true);
    ASSERT_TRUE(waitPlaying(2));
    audio.playEffect("c.mp3", true); // asked for, but not yet heard
    audio.pauseEffects();
    audio.playEffect("d.mp3", true);
    ASSERT_TRUE(waitPlaying(4));
    EXPECT_EQ(Mix_Paused(-1), 3);
    audio.resumeEffects();
    EXPECT_EQ(Mix_Paused(-1), 0);

    audio.stopEffect(first);
    audio.stopEffect(first);
    EXPECT_EQ(Mix_Playing(-1), 3);
    const int unheard = audio.playEffect("a.mp3", true);
    audio.stopEffect(unheard);
    steps(3);
    EXPECT_EQ(Mix_Playing(-1), 3);
    audio.stopEffects();
    EXPECT_EQ(Mix_Playing(-1), 0);
}

TEST_F(AudioTest, AnUnloadedFileSoundsToItsEnd) {
    audio.open();
    // Two want the same loop. It is heard once, until both are done with it.
    const int first = audio.playEffect("a.mp3", true), second = audio.playEffect("a.mp3", true);
    ASSERT_TRUE(waitPlaying(1));
    audio.stopEffect(first);
    audio.unload("a.mp3");
    steps(3);
    EXPECT_EQ(Mix_Playing(-1), 1);
    audio.stopEffect(second);
    steps(10);                               // or the next would be taken for an echo
    EXPECT_GT(audio.playEffect("a.mp3"), 0); // loaded again
    EXPECT_TRUE(waitPlaying(1));
    EXPECT_TRUE(waitPlaying(0));
}

TEST_F(AudioTest, MusicStartsAnewAndEnds) {
    audio.open();
    audio.playMusic("music.mp3");
    audio.playMusic("a.mp3", false);
    EXPECT_TRUE(Mix_PlayingMusic());
    EXPECT_TRUE(wait([] { return !Mix_PlayingMusic(); }));
    audio.playMusic("music.mp3");
    audio.stopMusic();
    EXPECT_FALSE(Mix_PlayingMusic());
}
