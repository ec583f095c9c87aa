#include "src/frame/Sounds.h"

#include "engine/Engine.h"

namespace {
std::string looping; ///< the music that goes on until another takes its place
}

void playMusic(const std::string& file, bool loop) {
    if (loop && file == looping) return;
    looping = loop ? file : "";
    engine().audio.playMusic(file, loop);
}

void stopMusic() {
    looping.clear();
    engine().audio.stopMusic();
}

void playButtonSound() { engine().audio.playEffect("music/Common_S_Button.mp3"); }
