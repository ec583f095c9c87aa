#include "engine/Audio.h"

#include "base/Log.h"
#include "engine/Engine.h"

#include <SDL_mixer.h>

#include <future>

namespace {
constexpr int MOST = 64;      ///< more effects than this at once stay silent
constexpr uint64_t TIDY = 60; ///< steps between looks for what can be let go
/// Steps. The same effect again before that would only be louder, and many in a row would rattle.
constexpr uint64_t APART = 10;

struct FreeChunk {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
};
using Chunk = std::unique_ptr<Mix_Chunk, FreeChunk>;

int toMixer(float volume) { return int(std::clamp(volume, 0.f, 1.f) * MIX_MAX_VOLUME); }
}

/// A decoded file.
struct Audio::Sound {
    std::future<Chunk> loading; ///< on a thread of its own, so that it waits for no picture
    Chunk chunk = nullptr;      ///< null while it loads, and for a broken file
    bool unload = false;
    std::vector<int> loops{}; ///< handles under which it is to go on; the first to begin sounds for all
    int loop = 0;             ///< that one, which may have been let go
    uint64_t next = 0;        ///< the step from which on it may start again

    bool ready() const {
        return !loading.valid() || loading.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
};

struct Audio::Effect {
    int handle;
    Sound* sound;
    bool loop;
    int volume; ///< as it was when the effect was asked for
    bool paused = false;
    int channel = -1; ///< -1 before it has started, MOST when it cannot

    bool over() const { return channel >= 0 && !Mix_Playing(channel); }
};

Audio::Audio() = default;

Audio::~Audio() {
    if (!mOpen) return;
    stopMusic();
    stopEffects();
    mSounds.clear();
    Mix_AllocateChannels(0); // or the next one would halt those that have gone
    Mix_CloseAudio();
}

void Audio::open() {
    Mix_Init(MIX_INIT_MP3);
    mOpen = Mix_OpenAudio(44'100, AUDIO_S16SYS, 2, 512) == 0;
    if (!mOpen) return logLine("no sound device", Mix_GetError());
    Mix_AllocateChannels(MOST);
    mSounds.clear(); // nothing has been decoded so far
}

void Audio::playMusic(const std::string& file, bool loop) {
    stopMusic();
    const std::string& path = engine().files.find(file);
    if (path.empty()) return logLine("no music", file);
    mListener(0, file, loop);
    if (!mOpen) return;
    mMusic = Mix_LoadMUS(path.c_str());
    if (!mMusic || Mix_PlayMusic(mMusic, loop ? -1 : 1) != 0) logLine("broken music", file, Mix_GetError());
    if (mPaused) Mix_PauseMusic();
}

void Audio::stopMusic() {
    mListener(0, "", false);
    if (mMusic) Mix_FreeMusic(std::exchange(mMusic, nullptr));
}

void Audio::pauseMusic(bool paused) {
    mPaused = paused;
    paused ? Mix_PauseMusic() : Mix_ResumeMusic();
}

int Audio::playEffect(const std::string& file, bool loop) {
    auto sound = mSounds.find(file);
    if (sound == mSounds.end()) {
        const std::string& path = engine().files.find(file);
        if (path.empty()) return logOnce("no sound", file), 0;
        const auto load = [path] {
            Chunk chunk(Mix_LoadWAV(path.c_str()));
            if (!chunk) logLine("broken sound", path, Mix_GetError());
            return chunk;
        };
        sound = mSounds.emplace(file, Sound{}).first;
        if (mOpen) sound->second.loading = std::async(std::launch::async, load);
    }
    ++mLastHandle;
    if (loop) {
        std::vector<int>& loops = sound->second.loops;
        loops.push_back(mLastHandle);
        if (loops.size() > 1) return mLastHandle;
        sound->second.loop = mLastHandle;
    } else if (mSteps < sound->second.next) {
        return mLastHandle;
    }
    sound->second.next = mSteps + APART;
    mListener(mLastHandle, file, loop);
    if (mOpen) mEffects.push_back({mLastHandle, &sound->second, loop, mVolume});
    return mLastHandle;
}

void Audio::stopEffect(int handle) {
    if (!handle) return;
    for (auto& [file, sound] : mSounds)
        if (std::erase(sound.loops, handle)) {
            if (!sound.loops.empty()) return;
            handle = sound.loop;
        }
    mListener(handle, "", false);
    std::erase_if(mEffects, [&](const Effect& effect) {
        if (effect.handle != handle) return false;
        if (effect.channel >= 0 && !effect.over()) Mix_HaltChannel(effect.channel);
        return true;
    });
}

void Audio::pauseEffects() {
    for (Effect& effect : mEffects) effect.paused = true;
    Mix_Pause(-1);
}

void Audio::resumeEffects() {
    for (Effect& effect : mEffects) effect.paused = false;
    Mix_Resume(-1);
}

void Audio::stopEffects() {
    Mix_HaltChannel(-1);
    mEffects.clear();
    for (auto& [file, sound] : mSounds)
        if (!std::exchange(sound.loops, {}).empty()) mListener(sound.loop, "", false);
}

void Audio::unload(const std::string& file) {
    if (const auto sound = mSounds.find(file); sound != mSounds.end()) sound->second.unload = true;
}

void Audio::setMusicVolume(float volume) { Mix_VolumeMusic(toMixer(volume)); }
void Audio::setEffectVolume(float volume) { Mix_Volume(-1, mVolume = toMixer(volume)); }

void Audio::update() {
    ++mSteps;
    std::erase_if(mEffects, [](const Effect& effect) { return effect.over(); });
    for (Effect& effect : mEffects)
        if (effect.channel < 0 && effect.sound->ready()) start(effect);
    if (mSteps % TIDY) return;
    std::erase_if(mSounds, [&](const auto& entry) {
        const auto plays = [&](const Effect& effect) { return effect.sound == &entry.second; };
        return entry.second.unload && entry.second.ready()
               && std::none_of(mEffects.begin(), mEffects.end(), plays);
    });
}

void Audio::start(Effect& effect) {
    // A channel that has just fallen silent may still belong to an effect in the list.
    int channel = 0;
    const auto taken = [&](const Effect& other) { return other.channel == channel; };
    while (std::any_of(mEffects.begin(), mEffects.end(), taken)) ++channel;
    effect.channel = channel;
    if (effect.sound->loading.valid()) effect.sound->chunk = effect.sound->loading.get();
    if (!effect.sound->chunk || channel >= MOST) return void(effect.channel = MOST);
    Mix_Volume(channel, effect.volume);
    Mix_PlayChannel(channel, effect.sound->chunk.get(), effect.loop ? -1 : 0);
    if (effect.paused) Mix_Pause(channel);
}
