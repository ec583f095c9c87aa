#include "art/Sounds.h"

#include "base/Text.h"

#include <gmock/gmock.h>

#include <future>

TEST(Sounds, AreAsLoudAsTheirHeadingsSay) {
    const std::filesystem::path data = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "data";
    const std::vector<Sound> sounds = readSounds("art/sounds");
    std::vector<std::future<double>> excess;
    for (const Sound& sound : sounds)
        excess.push_back(std::async([&] {
            const int sides = sound.score.words.size() > 2 ? 2 : 1;
            return sound.excess(Wave(data / (sound.file + ".mp3"), sides));
        }));
    // MP3 takes up to one and a half from what hisses.
    for (size_t i = 0; i < sounds.size(); ++i) EXPECT_NEAR(excess[i].get(), 0, 2) << sounds[i].file;
}
