#include "src/common/Sounds.h"

#include "engine/Engine.h"

namespace {
/// The music that goes on until another takes its place.
struct Looping {
    std::string file;
};
}

void playMusic(const std::string& file, bool loop) {
    std::string& looping = engine().own<Looping>().file;
    if (loop && file == looping) return;
    looping = loop ? file : "";
    engine().audio.playMusic(file, loop);
}

void stopMusic() {
    engine().own<Looping>().file.clear();
    engine().audio.stopMusic();
}

void playButtonSound() { engine().audio.playEffect("music/Common_S_Button.mp3"); }
