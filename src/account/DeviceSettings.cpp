#include "src/account/DeviceSettings.h"

#include "engine/Engine.h"
#include "src/net/Endpoints.h"

namespace {
const char* keyOf(Setting setting) {
    static constexpr std::array KEYS{"SoundSwitch", "MusicSwitch", "SNotiSwitch"};
    return KEYS[size_t(setting)];
}
std::string keyOfComic(int comic) { return text("ComicPlay", comic); }
std::string keyOfIntroduction(int number) { return text(server().Uin, "_LockTollagePlayer", number); }
}

bool isOn(Setting setting) { return engine().store.getInteger(keyOf(setting), 1) != 0; }

void toggle(Setting setting) {
    engine().store.set(keyOf(setting), isOn(setting) ? 0 : 1);
    applyVolumes();
}

void applyVolumes() {
    engine().audio.setEffectVolume(isOn(Setting::Sound) ? 1 : 0);
    engine().audio.setMusicVolume(isOn(Setting::Music) ? 1 : 0);
}

bool isComicPlayed(int comic) { return engine().store.getInteger(keyOfComic(comic)) != 0; }
void setComicPlay(int comic) { engine().store.set(keyOfComic(comic), 1); }

bool getLockTollgatePlayer(int introduction) {
    return engine().store.getInteger(keyOfIntroduction(introduction)) != 0;
}

void setLockTollgatePlayer(int introduction) {
    engine().store.set(keyOfIntroduction(introduction), 1);
    engine().store.flush();
}
