/*
 * Finds frames by name, first in atlases and then as single picture files, and makes the textures
 * behind them. A texture starts with its size and a source, which reads and decodes the pixels
 * when they are wanted. Atlases go through File, which reads and checks without touching shared
 * state, and then through build, which enters the frames in the maps; load does both at once,
 * loadLater splits them. Names stay known after purge has emptied their atlas, so that find can
 * load it again.
 */
#include "engine/Frames.h"

#include "base/Json.h"
#include "engine/Engine.h"
#include "engine/Renderer.h"

#include <fstream>

namespace {
constexpr int PIECE = Pages::LARGEST - 2 * Pages::BORDER;

/// Pixels of a picture that takes more than a moment to read.
constexpr int LARGE = 50'000;

/// Into how many pieces a length is cut, and how long they are: whole pixels in every size of the picture.
int piecesOf(int length) { return (length + PIECE - 1) / PIECE; }
int pieceOf(int length) {
    // Both divisions round up. Were PIECE 400 and BORDER 8, a length of 1000 would make 3 pieces:
    // 334, rounded up to 336, which leaves 328 for the last. The length has to be at least 1.
    const int even = (length + piecesOf(length) - 1) / piecesOf(length);
    return (even + Pages::BORDER - 1) / Pages::BORDER * Pages::BORDER;
}
}

// Lays out the grid of pieces but does not call the source.
Texture::Texture(int width, int height, Source source)
    : mWidth(width), mHeight(height), mSource(std::move(source)), mColumns(piecesOf(width)),
      mRows(piecesOf(height)), mPieceWidth(pieceOf(width)), mPieceHeight(pieceOf(height)),
      mPieces(size_t(mColumns * mRows)) {}

// Copies of the source share one picture through the pointer. Each call still hands out a copy,
// because the pixels may be asked for again.
Texture::Texture(Picture picture)
    : Texture(picture.width, picture.height,
              [kept = std::make_shared<const Picture>(std::move(picture))] { return *kept; }) {}

void Texture::readAhead() {
    // A texture on the pages needs no reading; it is marked as just seen instead.
    if (mRenderer)
        mSeen = mRenderer->mPicture; // others make room first
    else if (!mPixels.valid())
        mPixels = std::async(std::launch::async, [source = mSource] { return PagePicture(source()); });
}

bool Texture::isArriving() const {
    // Waiting for no time merely asks. False also when no reading was begun.
    return mPixels.valid() && mPixels.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

namespace {
/// A picture, which may stand among others in its file.
struct Place {
    std::string file;
    size_t from = 0, length = 0;

    std::string read(size_t most = SIZE_MAX) const {
        // The length stays as asked for even if the file gives less; the rest is then zeros.
        std::string bytes(std::min(length, most), '\0');
        std::ifstream stream(file, std::ios::binary);
        stream.seekg(std::streamoff(from));
        stream.read(bytes.data(), std::streamsize(bytes.size()));
        return bytes;
    }
};

Ref<Texture> textureAt(const Place& place, int width, int height) {
    // Runs whenever the pixels are wanted, perhaps in another thread, so it holds copies. The grid
    // of pieces was cut for the promised size, so a picture of any other size is replaced by a
    // transparent one that fits.
    return make<Texture>(width, height, [place, width, height] {
        std::optional<Picture> picture = decodePicture(place.read());
        if (picture && picture->width == width && picture->height == height) return std::move(*picture);
        logLine("broken picture", place.file);
        return Picture{width, height, std::vector<uint8_t>(size_t(width * height) * 4)};
    });
}
}

/// An atlas file as it was read; made in any thread.
struct Frames::File {
    std::string path, error, pictures;
    float density = 1;
    std::map<std::string, std::vector<double>> frames;

    // Problems are kept as text and not thrown, since this may run in the background; build throws
    // them where they can be handled.
    explicit File(const std::string& from) : path(from) {
        struct Record {
            std::string pictures = field("pictures");
            float density = field("density");
            std::map<std::string, std::vector<double>> frames = field("frames");
        };
        try {
            Record record = read<Record>(Json::parse(readFile(path).value_or("")));
            // build takes n[0] to n[7] without a check of its own.
            for (const auto& [name, numbers] : record.frames)
                if (numbers.size() != 8) throw std::runtime_error(name + " needs 8 numbers");
            // Set after all checks, so a file with broken numbers has no frames. The pictures'
            // path counts from the atlas file's folder.
            pictures = std::filesystem::path(path).parent_path() / record.pictures;
            density = record.density;
            frames = std::move(record.frames);
        } catch (const std::exception& problem) { error = text(path, ": ", problem.what()); }
    }
};

void Frames::build(Atlas& atlas, const std::string& name, File file) {
    // Thrown before the atlas is touched.
    if (!file.error.empty()) throw BrokenFile(file.path, file.error);
    const float point = 1 / file.density;
    for (const auto& [frameName, n] : file.frames) {
        const auto frame = make<Frame>();
        frame->name = frameName;
        // The numbers are offset and length in the pictures file, width and height in pixels, left
        // and lower edge of the trimmed part, and the untrimmed size. At density 2, the last six
        // as 100, 60, 10, 6, 120, 80 give a texture of 100 by 60 pixels, shown at (5, 3) with 50
        // by 30 points in a frame of 60 by 40.
        frame->texture = textureAt({file.pictures, size_t(n[0]), size_t(n[1])}, int(n[2]), int(n[3]));
        const auto points = [&](size_t i) { return float(n[i]) * point; };
        frame->trimmed = {points(4), points(5), points(2), points(3)};
        frame->size = {points(6), points(7)};
        atlas.frames[frameName] = frame;
        // When two atlases hold the same name, the one built last gets it.
        mAtlasOf[frameName] = name;
    }
    atlas.loaded = true;
    atlas.version = engine().files.version(name);
}

bool Frames::load(const std::string& name) {
    Atlas& atlas = mAtlases[name];
    if (atlas.loaded) return true;
    return engine().files.withSound([&] {
        const std::string& path = engine().files.find(name);
        if (path.empty()) return logOnce("no atlas", name), false;
        build(atlas, name, File(path));
        return true;
    });
}

void Frames::loadLater(const std::string& name, std::function<void(bool)> done) {
    const std::string& path = engine().files.find(name);
    if (mAtlases[name].loaded || path.empty()) {
        if (path.empty()) logOnce("no atlas", name);
        // Even a known answer goes through later, so `done` is not called from inside this call.
        return engine().later([done, found = !path.empty()] { done(found); });
    }
    auto& waiting = mWaiting[name];
    // Callers that want the same atlas queue under its name, and the first alone starts the
    // reading.
    waiting.push_back(std::move(done));
    if (waiting.size() > 1) return; // on its way already

    // The outer function reads the file and nothing else; the one it returns changes the maps.
    engine().background([name, path]() -> std::function<void()> {
        const auto file = std::make_shared<File>(path);
        return [name, file] {
            Frames& frames = engine().frames;
            // Taken out before any is called, since a callback may ask for the same atlas and
            // begin a new queue.
            const auto callbacks = std::move(frames.mWaiting[name]);
            frames.mWaiting.erase(name);
            Atlas& atlas = frames.mAtlases[name];
            try {
                // The atlas may have been loaded by a direct call in the meantime; then what was
                // read here is dropped.
                if (!file->error.empty())
                    frames.load(name); // or another of its name
                else if (!atlas.loaded)
                    frames.build(atlas, name, std::move(*file));
            } catch (const BrokenFile& broken) { logLine(broken.what()); }
            for (const auto& callback : callbacks) callback(atlas.loaded);
        };
    });
}

Ref<Frame> Frames::find(const std::string& name) {
    const Ref<Frame> frame = findFrame(name);
    Texture* const texture = frame->texture.get();
    // At most 50,000 pixels are left until they are drawn: 200 by 250 is not read ahead, 256 by
    // 256 is.
    if (!readAhead || !texture || texture->width() * texture->height() <= LARGE) return frame;
    texture->readAhead();
    if (texture->isOnPage()) return frame;
    // Clears out textures that are gone or on a page, and this one too, so that it stands in the
    // list once, at the end.
    std::erase_if(mAhead, [=](const Weak<Texture>& other) {
        return !other || other->isOnPage() || other.get() == texture;
    });
    mAhead.push_back(texture);
    return frame;
}

bool Frames::isReading() const {
    return std::ranges::any_of(mAhead, [](const auto& texture) { return texture && texture->isArriving(); });
}

Ref<Texture> Frames::takeRead() {
    const auto next = std::ranges::find_if(
        mAhead, [](const auto& one) { return one && !one->isOnPage() && !one->isArriving(); });
    if (next == mAhead.end()) return {};
    // Held before its entry goes. Each entry is handed out once.
    const Ref<Texture> texture = next->get();
    mAhead.erase(next);
    return texture;
}

Ref<Frame> Frames::findFrame(const std::string& name) {
    // May load an atlas again that was purged, and so may throw if its file is broken. A name that
    // the atlas no longer has is looked for among the single pictures.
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
    if (name.empty()) return frame;
    const std::string& path = engine().files.find(name);
    if (path.empty()) return logOnce("no picture", name), frame;
    const Place place{path, 0, size_t(std::filesystem::file_size(path))};
    // The first 24 bytes of a PNG include its width and height. Where they do not suffice, the
    // whole file is read.
    auto size = pictureSize(place.read(24));
    if (!size) size = pictureSize(place.read());
    if (!size) return logOnce("broken picture", name), frame;
    frame->texture = textureAt(place, size->first, size->second);
    // Art folders hold two pixels a point; those for small displays end in "-sd" and hold one.
    const float density = path.find("-sd/") == std::string::npos ? 2 : 1;
    frame->size = Size{float(frame->texture->width()), float(frame->texture->height())} * (1 / density);
    // Nothing was trimmed, so the texture shows the whole picture.
    frame->trimmed = {0, 0, frame->size.width, frame->size.height};
    return frame;
}

void Frames::retain(const std::string& name) {
    // An atlas that is missing is not marked.
    if (load(name)) mAtlases[name].retained = true;
}

// The frames stay until the next purge.
void Frames::release(const std::string& name) { mAtlases[name].retained = false; }

void Frames::purge() {
    std::vector<std::string> changed;
    for (auto& [name, atlas] : mAtlases) {
        // The atlas itself holds each frame once; a second holder means that someone uses it.
        const bool used = atlas.retained
                          || std::any_of(atlas.frames.begin(), atlas.frames.end(),
                                         [](const auto& one) { return one.second->holders() > 1; });
        const bool current = !atlas.loaded || atlas.version == engine().files.version(name);
        if (!used)
            atlas = {};
        else if (!current)
            changed.push_back(name);
    }
    for (const std::string& name : changed) {
        Atlas& atlas = mAtlases[name];
        // Set aside so that load finds the atlas empty and reads it. If that fails, the old frames
        // return with their old version, so a later purge can try again. Frames already in use
        // stay as they are; new ones go to those who ask anew.
        Atlas old = std::exchange(atlas, {});
        atlas.retained = old.retained;
        try {
            if (load(name)) continue;
        } catch (const BrokenFile& broken) { logLine(broken.what()); }
        atlas = std::move(old);
    }
    // A name that also stands in an atlas which is still loaded is found there.
    for (const auto& [name, atlas] : mAtlases)
        for (const auto& [frame, unused] : atlas.frames) mAtlasOf[frame] = name;
    std::erase_if(mPictures, [](const auto& one) {
        const auto& [frame, version] = one.second;
        // One holder is the map itself. Without a version, as for frames that were added by hand,
        // there is no file to compare with.
        return frame->holders() == 1 || (!version.empty() && version != engine().files.version(one.first));
    });
}
