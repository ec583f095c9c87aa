#include "base/Files.h"
#include "base/ProgramFolder.h"
#include "engine/Engine.h"
#include "engine/Window.h"
#include "src/battle/GameMap.h"
#include "src/common/Module.h"
#include "src/common/Sounds.h"
#include "tables/Messages.h"
#include "tables/Tables.h"
#include "tools/defender/Defender.h"
#include "tools/defender/Teams.h"
#include "tools/recorder/SoundTrack.h"

#include <iostream>

namespace {
namespace fs = std::filesystem;
constexpr int WIDTH = 400, HEIGHT = 710; ///< of a picture: a phone at arm's length
constexpr int COLUMNS = 5, ROWS = 2;     ///< of the pictures of a second
constexpr int STEPS = 60 / (COLUMNS * ROWS);

/// The pictures of one second, row by row.
class Strip {
public:
    void add(const Picture& picture) {
        const int left = mCount % COLUMNS * WIDTH, top = mCount / COLUMNS * HEIGHT;
        ++mCount;
        for (int y = 0; y < HEIGHT; ++y)
            std::copy_n(&picture.pixels[size_t(y * WIDTH) * 4], WIDTH * 4,
                        &mSheet.pixels[size_t((top + y) * WIDTH * COLUMNS + left) * 4]);
    }
    bool isFull() const { return mCount == COLUMNS * ROWS; }
    std::string png() const { return encodePng(mSheet); }

private:
    int mCount = 0;
    Picture mSheet{.width = WIDTH * COLUMNS,
                   .height = HEIGHT * ROWS,
                   .pixels = std::vector<uint8_t>(size_t(WIDTH * COLUMNS * HEIGHT * ROWS) * 4)};
};

Ref<Battle> begin(int level) {
    engine().frames.retain("ui/CommonIcon.plist"); // as every screen has it
    const auto battle = make<Battle>(BattleEntry{.level = level, .germ = 1});
    engine().director.replace(battle->root);
    playMusic(text("music/", battle->level.MusicID, ".mp3"));
    battle->map->showArrow();
    battle->countDown();
    return battle;
}
}

/// record DIR LEVEL [FROM TO]: a player of simple rules plays the level. DIR gets ten pictures for each of
/// these seconds, else of the whole battle, and sound.wav, which is all that the player hears until then.
int main(int count, char** words) {
    if (count != 3 && count != 5) return fputs("usage: record DIR LEVEL [FROM TO]\n", stderr), 2;
    try {
        const fs::path out = words[1];
        const int from = count == 5 ? std::stoi(words[3]) : 0, to = count == 5 ? std::stoi(words[4]) : 1500;
        fs::create_directories(out);
        ManualClock clock;
        Window window({.width = WIDTH, .height = HEIGHT, .offscreen = true});
        Engine program({.writable = out / "settings", .window = window.points(), .clock = &clock});
        Module::start(programFolder().parent_path());
        program.language = messageLanguage = "EN";
        chooseTeam(tables().TollgateScv.at(std::stoi(words[2])));

        const SoundTrack sound;
        const Ref<Battle> battle = begin(std::stoi(words[2]));
        Strip strip;
        int steps = 0;
        const auto step = [&] {
            clock.time += toSeconds(STEP);
            engine().tick();
            const int second = steps / 60;
            if (++steps % STEPS != 0 || second < from || second >= to) return;
            strip.add(window.picture());
            if (!strip.isFull()) return;
            writeFile(out / text("second-", padded(second, 3), ".png"), strip.png());
            strip = {};
        };
        while (!battle->isOver() && !program.halted() && steps < to * 60) playOn(*battle, step);
        for (int i = 0; i < 180 && steps < to * 60; ++i) step(); // what follows the end
        sound.mix().write(out / "sound.wav");
    } catch (const std::exception& problem) {
        std::cerr << "record: " << problem.what() << '\n';
        return 1;
    }
}
