#include "engine/Frames.h"

#include "base/Json.h"
#include "engine/Engine.h"

#include <fstream>

Texture::Texture(Picture picture)
    : mWidth(picture.width), mHeight(picture.height),
      mPixels(
          std::async(std::launch::deferred, [ready = std::move(picture)] { return PagePicture(ready); })) {}

namespace {
/// Of a PNG file, from its first bytes.
std::optional<std::pair<int, int>> sizeOf(const std::string& file) {
    char bytes[24];
    std::ifstream stream(file, std::ios::binary);
    return stream.read(bytes, sizeof bytes) ? pngSize({bytes, sizeof bytes}) : std::nullopt;
}

/// The pixels of a picture file: from now on in another thread, or else when they are asked for.
std::future<PagePicture> readPixels(const std::string& file, bool now) {
    return std::async(now ? std::launch::async : std::launch::deferred, [file] {
        std::optional<Picture> picture = decodePicture(readFile(file).value_or(""));
        if (!picture) logLine("broken picture", file);
        return PagePicture(picture ? std::move(*picture) : Picture{1, 1, std::vector<uint8_t>(4)});
    });
}
}

/// An atlas file as it was read; made in any thread.
struct Frames::File {
    std::string error;
    int width = 0, height = 0;
    float density = 1;
    std::map<std::string, std::vector<float>> frames;
    std::future<PagePicture> pixels;

    File(const std::string& path, bool readAhead) {
        struct Record {
            std::string picture = field("picture");
            float density = field("density");
            std::map<std::string, std::vector<float>> frames = field("frames");
        };
        try {
            Record record = read<Record>(Json::parse(readFile(path).value_or("")));
            for (const auto& [name, numbers] : record.frames)
                if (numbers.size() != 8) throw std::runtime_error(name + " needs 8 numbers");
            const std::string picture = std::filesystem::path(path).parent_path() / record.picture;
            const auto size = sizeOf(picture);
            if (!size) throw std::runtime_error("no picture " + picture);
            std::tie(width, height) = *size;
            density = record.density;
            frames = std::move(record.frames);
            pixels = readPixels(picture, readAhead);
        } catch (const std::exception& problem) { error = text(path, ": ", problem.what()); }
    }
};

void Frames::build(Atlas& atlas, const std::string& name, File file) {
    if (!file.error.empty()) throw std::runtime_error(file.error);
    const auto texture = make<Texture>(file.width, file.height, std::move(file.pixels));
    const auto width = float(file.width), height = float(file.height);
    const float point = 1 / file.density;
    for (const auto& [frameName, n] : file.frames) {
        const auto frame = make<Frame>();
        frame->name = frameName;
        frame->texture = texture;
        // A point of the gap around it comes along: that makes its edges smooth when it turns.
        const float gap = file.density, left = std::min(gap, n[0]), top = std::min(gap, n[1]);
        const float across = left + n[2] + std::min(gap, width - n[0] - n[2]);
        const float low = std::min(gap, height - n[1] - n[3]), down = top + n[3] + low;
        frame->part = {(n[0] - left) / width, (n[1] - top) / height, across / width, down / height};
        frame->trimmed = {(n[4] - left) * point, (n[5] - low) * point, across * point, down * point};
        frame->size = {n[6] * point, n[7] * point};
        atlas.frames[frameName] = frame;
        mAtlasOf[frameName] = name;
    }
    atlas.loaded = true;
    atlas.version = engine().files.version(name);
}

bool Frames::load(const std::string& name) {
    Atlas& atlas = mAtlases[name];
    if (atlas.loaded) return true;
    const std::string& path = engine().files.find(name);
    if (path.empty()) return logOnce("no atlas", name), false;
    build(atlas, name, File(path, readAhead));
    return true;
}

void Frames::loadLater(const std::string& name, std::function<void(bool)> done) {
    const std::string& path = engine().files.find(name);
    if (mAtlases[name].loaded || path.empty()) {
        if (path.empty()) logOnce("no atlas", name);
        return engine().later([done, found = !path.empty()] { done(found); });
    }
    auto& waiting = mWaiting[name];
    waiting.push_back(std::move(done));
    if (waiting.size() > 1) return; // on its way already

    engine().background([name, path, ahead = readAhead]() -> std::function<void()> {
        const auto file = std::make_shared<File>(path, ahead);
        if (ahead && file->error.empty()) file->pixels.wait();
        return [name, file] {
            Frames& frames = engine().frames;
            const auto callbacks = std::move(frames.mWaiting[name]);
            frames.mWaiting.erase(name);
            Atlas& atlas = frames.mAtlases[name];
            if (!file->error.empty())
                logLine(file->error);
            else if (!atlas.loaded)
                frames.build(atlas, name, std::move(*file));
            for (const auto& callback : callbacks) callback(atlas.loaded);
        };
    });
}

Ref<Frame> Frames::find(const std::string& name) {
    if (const auto known = mAtlasOf.find(name); known != mAtlasOf.end() && load(known->second)) {
        const auto& frames = mAtlases[known->second].frames;
        if (const auto found = frames.find(name); found != frames.end()) return found->second;
    }
    if (const auto known = mPictures.find(name); known != mPictures.end()) return known->second.frame;
    const Ref<Frame> frame = readPicture(name);
    if (frame->texture)
        mPictures[name] = {frame,
                           engine().files.version(name)}; // a missing one may still come, with an update
    return frame;
}

Ref<Frame> Frames::readPicture(const std::string& name) {
    const auto frame = make<Frame>();
    frame->name = name;
    const std::string& path = name.empty() ? name : engine().files.find(name);
    if (const auto size = sizeOf(path)) {
        frame->texture = make<Texture>(size->first, size->second, readPixels(path, readAhead));
    } else if (std::optional<Picture> picture = decodePicture(readFile(path).value_or(""))) {
        frame->texture = make<Texture>(std::move(*picture));
    } else {
        if (!name.empty()) logOnce(path.empty() ? "no picture" : "broken picture", name);
        return frame;
    }
    // Art folders hold two pixels a point; those for small displays end in "-sd" and hold one.
    const float density = path.find("-sd/") == std::string::npos ? 2 : 1;
    frame->size = Size{float(frame->texture->width()), float(frame->texture->height())} * (1 / density);
    frame->trimmed = {0, 0, frame->size.width, frame->size.height};
    frame->part = {0, 0, 1, 1};
    return frame;
}

void Frames::retain(const std::string& name) {
    if (load(name)) mAtlases[name].retained = true;
}

void Frames::release(const std::string& name) { mAtlases[name].retained = false; }

void Frames::purge() {
    std::vector<std::string> changed;
    for (auto& [name, atlas] : mAtlases) {
        const bool used = atlas.retained
                          || std::any_of(atlas.frames.begin(), atlas.frames.end(),
                                         [](const auto& one) { return one.second->holders() > 1; });
        const bool current = !atlas.loaded || atlas.version == engine().files.version(name);
        if (used && current) continue;
        if (used) changed.push_back(name);
        atlas.frames.clear();
        atlas.loaded = false;
    }
    for (const std::string& name : changed) load(name);
    // A name that also stands in an atlas which is still loaded is found there.
    for (const auto& [name, atlas] : mAtlases)
        for (const auto& [frame, unused] : atlas.frames) mAtlasOf[frame] = name;
    std::erase_if(mPictures, [](const auto& one) {
        const auto& [frame, version] = one.second;
        return frame->holders() == 1 || (!version.empty() && version != engine().files.version(one.first));
    });
}
