#include "engine/Frames.h"

#include "base/Json.h"
#include "engine/Engine.h"

void Texture::readPixels() {
    if (mFile.empty() || !mPicture.pixels.empty()) return;
    std::optional<Picture> picture = decodePicture(readFile(mFile).value_or(""));
    if (!picture || picture->width != mWidth || picture->height != mHeight)
        throw std::runtime_error("broken picture " + mFile);
    mPicture = std::move(*picture);
}

void Texture::write(int x, int y, int width, int height, const uint8_t* bytes, int pitch) {
    for (int row = 0; row < height; ++row)
        std::copy_n(bytes + row * pitch, width, &mMask[size_t(y + row) * size_t(mWidth) + size_t(x)]);
    if (mNewFrom == mNewTo) mNewFrom = y;
    mNewFrom = std::min(mNewFrom, y);
    mNewTo = std::max(mNewTo, y + height);
}

/// An atlas file as it was read; made in any thread.
struct Frames::File {
    std::string picture, error;
    int width = 0, height = 0;
    float density = 1;
    std::map<std::string, std::array<float, 8>> frames;
    Picture pixels;

    File(const std::string& path, bool withPixels) {
        try {
            const Json json = Json::parse(readFile(path).value_or(""));
            density = json.at("density");
            frames = json.at("frames").get<decltype(frames)>();
            picture = std::filesystem::path(path).parent_path() / json.at("picture").get<std::string>();
            const std::string bytes = readFile(picture).value_or("");
            const auto size = pngSize(bytes);
            if (!size) throw std::runtime_error("no picture " + picture);
            std::tie(width, height) = *size;
            if (withPixels) pixels = decodePicture(bytes).value_or(Picture{});
        } catch (const std::exception& problem) { error = text(path, ": ", problem.what()); }
    }
};

void Frames::build(Atlas& atlas, const std::string& name, File file) {
    if (!file.error.empty()) throw std::runtime_error(file.error);
    const auto texture = make<Texture>(file.picture, file.width, file.height);
    texture->mPicture = std::move(file.pixels);
    const auto width = float(file.width), height = float(file.height);
    const float point = 1 / file.density;
    for (const auto& [frameName, n] : file.frames) {
        const auto frame = make<Frame>();
        frame->name = frameName;
        frame->texture = texture;
        frame->part = {n[0] / width, n[1] / height, n[2] / width, n[3] / height};
        frame->trimmed = {n[4] * point, n[5] * point, n[2] * point, n[3] * point};
        frame->size = {n[6] * point, n[7] * point};
        atlas.frames[frameName] = frame;
        mAtlasOf[frameName] = name;
    }
    atlas.loaded = true;
}

bool Frames::load(const std::string& name) {
    Atlas& atlas = mAtlases[name];
    if (atlas.loaded) return true;
    const std::string& path = engine().files.find(name);
    if (path.empty()) return logOnce("no atlas", name), false;
    build(atlas, name, File(path, false));
    return true;
}

void Frames::loadLater(const std::string& name, std::function<void(bool)> done) {
    const std::string& path = engine().files.find(name);
    if (name.ends_with(".png")) return loadPictureLater(name, path, std::move(done));
    if (mAtlases[name].loaded || path.empty()) {
        if (path.empty()) logOnce("no atlas", name);
        return engine().later([done, found = !path.empty()] { done(found); });
    }
    auto& waiting = mWaiting[name];
    waiting.push_back(std::move(done));
    if (waiting.size() > 1) return; // on its way already

    engine().background([name, path, ahead = readAhead]() -> std::function<void()> {
        return [name, file = std::make_shared<File>(path, ahead)] {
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

void Frames::loadPictureLater(const std::string& name, const std::string& path,
                              std::function<void(bool)> done) {
    engine().background([=, this, ahead = readAhead]() -> std::function<void()> {
        auto pixels = std::make_shared<std::optional<Picture>>();
        if (ahead) *pixels = decodePicture(readFile(path).value_or(""));
        return [=, this] {
            const Ref<Texture> texture = find(name)->texture;
            if (texture && *pixels) texture->mPicture = std::move(**pixels);
            done(bool(texture));
        };
    });
}

Ref<Frame> Frames::find(const std::string& name) {
    if (const auto known = mAtlasOf.find(name); known != mAtlasOf.end() && load(known->second))
        return mAtlases[known->second].frames[name];
    Ref<Frame>& picture = mPictures[name];
    if (!picture) picture = readPicture(name);
    return picture;
}

Ref<Frame> Frames::readPicture(const std::string& name) {
    const auto frame = make<Frame>();
    frame->name = name;
    const std::string& path = name.empty() ? name : engine().files.find(name);
    if (path.empty()) {
        if (!name.empty()) logOnce("no picture", name);
        return frame;
    }
    const std::string bytes = readFile(path).value_or("");
    if (const auto size = pngSize(bytes)) {
        frame->texture = make<Texture>(path, size->first, size->second);
    } else if (std::optional<Picture> picture = decodePicture(bytes)) {
        frame->texture = make<Texture>(std::move(*picture));
    } else {
        logLine("broken picture", path);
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
    for (auto& [name, atlas] : mAtlases) {
        const bool used = atlas.retained
                          || std::any_of(atlas.frames.begin(), atlas.frames.end(),
                                         [](const auto& one) { return one.second->holders() > 1; });
        if (used) continue;
        atlas.frames.clear();
        atlas.loaded = false;
    }
    // A name that also stands in an atlas which is still loaded is found there.
    for (const auto& [name, atlas] : mAtlases)
        for (const auto& [frame, unused] : atlas.frames) mAtlasOf[frame] = name;
    std::erase_if(mPictures, [](const auto& one) { return one.second->holders() == 1; });
}
