#include "tools/recorder/SoundTrack.h"

#include "engine/Engine.h"

SoundTrack::SoundTrack() : mStart(engine().clock.now()) {
    engine().audio.onSound([this](int handle, const std::string& file, bool loop) {
        if (!file.empty())
            return mParts.push_back({handle, engine().files.find(file), loop, now(), HUGE_VAL});
        for (Part& part : mParts)
            if (part.handle == handle) part.to = std::min(part.to, now());
    });
}

SoundTrack::~SoundTrack() {
    engine().audio.onSound([](int, const std::string&, bool) {});
}

double SoundTrack::now() const { return engine().clock.now() - mStart; }

Wave SoundTrack::mix() const {
    Wave all(now(), 2);
    std::map<std::string, Wave> files;
    const auto place = [&](double seconds) { return size_t(std::llround(seconds * Wave::RATE)) * 2; };
    for (const Part& part : mParts) {
        const auto& sound = files.try_emplace(part.path, part.path, 2).first->second.samples;
        const size_t from = place(part.from),
                     end = std::min(all.samples.size(), place(std::min(part.to, now())));
        for (size_t i = from; i < end && (part.loop || i - from < sound.size()); ++i)
            all.samples[i] += sound[(i - from) % sound.size()];
    }
    return all;
}
