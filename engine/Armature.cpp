#include "engine/Armature.h"

#include "engine/ArmatureData.h"
#include "engine/Engine.h"

// --- Files ---

namespace {
/// Stands in for files that are missing.
const std::shared_ptr<const ArmatureData>& nothing() {
    static const auto data = std::make_shared<const ArmatureData>(
        read<ArmatureData>({{"box", {0, 0, 0, 0}}, {"bones", {}}, {"names", {}}, {"animations", {}}}));
    return data;
}

std::string nameOf(const std::string& file) { return std::filesystem::path(file).stem().string(); }

void check(const ArmatureData& data) {
    if (data.animations.size() != data.names.size() || data.animations.empty())
        throw std::runtime_error("animations and their names do not fit");
    for (const ArmatureData::Animation& animation : data.animations) {
        if (animation.length < 1 || animation.bones.size() != data.bones.size())
            throw std::runtime_error("an animation lacks frames or bones");
        for (const ArmatureData::Event& event : animation.events)
            if (event.bone >= data.bones.size()) throw std::runtime_error("an event of an unknown bone");
    }
}

/// Null, and a log line, when the file is broken.
std::shared_ptr<const ArmatureData> parse(const std::string& path) {
    try {
        const auto data = std::make_shared<const ArmatureData>(
            read<ArmatureData>(Json::parse(readFile(path).value_or(""))));
        check(*data);
        return data;
    } catch (const std::exception& problem) {
        logLine("broken armature", path, problem.what());
        return nullptr;
    }
}

/// The first colour tinted by the second; its alpha stays.
Color product(Color a, Color b) {
    const auto part = [](int x, int y) { return uint8_t((x * y + 127) / 255); };
    return {part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), a.a};
}

/// Where the trimmed part of a frame lies when the whole picture fills a box.
Rect fill(const Frame& frame, const Rect& box) {
    const float x = box.width / frame.size.width, y = box.height / frame.size.height;
    return {box.x + frame.trimmed.x * x, box.y + frame.trimmed.y * y, frame.trimmed.width * x,
            frame.trimmed.height * y};
}

ArmatureData::Key between(const ArmatureData::Key& a, const ArmatureData::Key& b, float frame) {
    const float share = (frame - a.frame) / (b.frame - a.frame);
    const auto mix = [share](float from, float to) { return from + (to - from) * share; };
    return {frame,
            {mix(a.place.a, b.place.a), mix(a.place.b, b.place.b), mix(a.place.c, b.place.c),
             mix(a.place.d, b.place.d), mix(a.place.x, b.place.x), mix(a.place.y, b.place.y)},
            mix(a.opacity, b.opacity)};
}
}

Rect ArmatureData::toRect(const std::vector<float>& n) { return {n.at(0), n.at(1), n.at(2), n.at(3)}; }
Color ArmatureData::toColor(const std::vector<uint8_t>& n) { return {n.at(0), n.at(1), n.at(2)}; }

std::vector<std::vector<ArmatureData::Key>> ArmatureData::toKeys(
    const std::vector<std::vector<float>>& numbers) {
    std::vector<std::vector<Key>> bones;
    for (const std::vector<float>& n : numbers) {
        if (n.empty() || n.size() % 8) throw std::runtime_error("a key has eight numbers");
        std::vector<Key>& keys = bones.emplace_back();
        for (size_t i = 0; i < n.size(); i += 8)
            keys.push_back({n[i], {n[i + 1], n[i + 2], n[i + 3], n[i + 4], n[i + 5], n[i + 6]}, n[i + 7]});
    }
    return bones;
}

ArmatureData::Key ArmatureData::Animation::at(size_t bone, float frame) const {
    const std::vector<Key>& keys = bones[bone];
    const auto next = std::upper_bound(keys.begin() + 1, keys.end(), frame,
                                       [](float value, const Key& key) { return value < key.frame; });
    return next == keys.end() ? keys.back() : between(next[-1], *next, frame);
}

bool Armatures::exists(const std::string& name) const {
    const auto found = mFiles.find(name);
    return found != mFiles.end() && found->second.data;
}

bool Armatures::load(const std::string& file) {
    if (exists(nameOf(file))) return true;
    const std::string& path = engine().files.find(file);
    if (path.empty()) return logLine("no armature file", file), false;
    const File& known = mFiles[nameOf(file)] = {file, parse(path)};
    if (!known.data) return false;
    for (const std::string& atlas : known.data->atlases)
        if (engine().files.exists(atlas)) engine().frames.load(atlas);
    return true;
}

void Armatures::loadLater(const std::string& file, std::function<void(bool)> done) {
    const std::string path = engine().files.find(file);
    if (exists(nameOf(file)) || path.empty()) {
        if (path.empty()) logLine("no armature file", file);
        return engine().later([done, found = !path.empty()] { done(found); });
    }
    auto& waiting = mWaiting[file];
    waiting.push_back(std::move(done));
    if (waiting.size() > 1) return; // on its way already

    engine().background([this, file, path]() -> std::function<void()> {
        return [this, file, data = parse(path)] {
            File& known = mFiles[nameOf(file)];
            if (!known.data) known = {file, data};
            // Answered when the atlases are there too.
            const auto left = std::make_shared<int>(1);
            const auto answer = [this, file, data, left](bool) {
                if (--*left > 0) return;
                const auto callbacks = std::move(mWaiting[file]);
                mWaiting.erase(file);
                for (const auto& callback : callbacks) callback(bool(data));
            };
            if (data)
                for (const std::string& atlas : data->atlases)
                    if (engine().files.exists(atlas)) ++*left, engine().frames.loadLater(atlas, answer);
            answer(true);
        };
    });
}

void Armatures::purge() {
    for (auto& [name, file] : mFiles)
        if (file.data.use_count() == 1) file.data = nullptr;
}

std::shared_ptr<const ArmatureData> Armatures::find(const std::string& name) {
    const auto known = mFiles.find(name);
    if (known == mFiles.end() || !load(std::string(known->second.path))) return nullptr;
    return known->second.data;
}

// --- Bones ---

const std::string& Bone::name() const {
    static const std::string unknown;
    return mNumber < 0 ? unknown : mArmature->mData->bones[size_t(mNumber)].name;
}

Point Bone::position() const {
    const Transform place = mArmature->placeOf(*this);
    return {place.x, place.y};
}

Point Bone::windowPosition() const { return mArmature->toWindow(position()); }

Point Bone::scale() const {
    const Transform place = mArmature->placeOf(*this);
    const float x = std::hypot(place.a, place.b);
    return {x, x == 0 ? 0 : (place.a * place.d - place.b * place.c) / x};
}

void Bone::setVisible(bool visible) {
    mVisible = visible;
    showChosen();
}

const Bone::Display* Bone::find(int index) const {
    for (const Display& display : mDisplays)
        if (display.index == index) return &display;
    return nullptr;
}

void Bone::put(Display display, bool choosing) {
    std::erase_if(mDisplays, [&](const Display& old) {
        if (old.index == display.index && old.holder) old.holder->remove();
        return old.index == display.index;
    });
    mDisplays.push_back(std::move(display));
    if (choosing) mChosen = mDisplays.back().index;
    showChosen();
}

void Bone::setDisplay(int index, const Ref<Node>& display, bool choosing) {
    const auto holder = make<Node>();
    holder->add(display);
    put({index, nullptr, holder}, choosing);
    if (mNumber < 0) return;
    // Beyond all other children: these are drawn with their bone, not after the figure.
    mArmature->add(holder, INFINITY);
    mArmature->mHasDisplays = true;
    mArmature->placeDisplays();
}

void Bone::setSkin(int index, const std::string& frame, bool choosing) {
    put({index, frame.empty() ? nullptr : engine().frames.find(frame), nullptr}, choosing);
}

void Bone::removeDisplay(int index) { put({index, nullptr, nullptr}, false); }

void Bone::choose(int index) {
    mChosen = index;
    showChosen();
}

Node* Bone::display(int index) const {
    const Display* display = find(index);
    return display && display->holder && !display->holder->children().empty()
               ? display->holder->children().front().get()
               : nullptr;
}

void Bone::showChosen() {
    for (const Display& display : mDisplays)
        if (display.holder) display.holder->setVisible(mVisible && display.index == mChosen);
}

// --- Armature ---

Armature::Armature(const std::string& name) : mData(engine().armatures.find(name)) {
    if (!mData) {
        logLine("no armature", name);
        mData = nothing();
    }
    mBones.reserve(mData->bones.size());
    for (int i = 0; i < int(mData->bones.size()); ++i) mBones.push_back(Bone(*this, i));
    const Rect& box = mData->box;
    setContentBox(box);
    if (box.width > 0 && box.height > 0) setAnchor({-box.x / box.width, -box.y / box.height});
    setDrawing(true);
    setAnimated();
}

const std::vector<std::string>& Armature::animations() const { return mData->names; }

int Armature::indexOf(const std::string& animation) const {
    const std::vector<std::string>& names = mData->names;
    const auto found = std::find(names.begin(), names.end(), animation);
    return found == names.end() ? -1 : int(found - names.begin());
}

bool Armature::hasAnimation(const std::string& animation) const { return indexOf(animation) >= 0; }

const std::string& Armature::current() const {
    static const std::string none;
    return mStarted ? mData->names[mAnimation] : none;
}

double Armature::duration(const std::string& animation) const {
    const int index = indexOf(animation);
    return index < 0 ? 0 : mData->animations[size_t(index)].length / 60.0;
}

void Armature::play(const std::string& animation, std::optional<bool> loop) {
    if (animation.empty()) return;
    const int index = indexOf(animation);
    if (index < 0) return logLine("no animation", animation);
    play(index, loop);
}

void Armature::play(int index, std::optional<bool> loop) {
    if (index < 0 || index >= int(mData->animations.size())) return logLine("no animation", index);
    mAnimation = size_t(index);
    mFrame = 0;
    mNextEvent = 0;
    mLoops = loop.value_or(mData->animations[mAnimation].loops);
    mPlaying = mStarted = true;
    mHeld = false;
    mStep = engine().scheduler.steps();
    ++mRun;
    placeDisplays();
    report(Movement::Start);
}

void Armature::stop() {
    mPlaying = false;
    ++mRun;
}

void Armature::onMovement(std::function<void(Armature&, Movement, const std::string&)> handler) {
    mOnMovement = std::move(handler);
}

void Armature::onFrame(std::function<void(Bone&, const std::string&, int, int)> handler) {
    mOnFrame = std::move(handler);
}

void Armature::report(Movement movement) {
    if (const auto handler = mOnMovement) handler(*this, movement, mData->names[mAnimation]);
}

void Armature::animate() {
    if (!mPlaying || mHeld || mStep == engine().scheduler.steps()) return;
    mFrame += double(mSpeed);

    // What a handler leaves undone by a pause or removal follows when the animation goes on.
    const auto& [length, loops, events, bones] = mData->animations[mAnimation];
    const uint32_t run = mRun;
    while (run == mRun && mPlaying && !mHeld && !paused() && onStage()) {
        if (mNextEvent < events.size() && events[mNextEvent].frame <= mFrame) {
            const ArmatureData::Event& event = events[mNextEvent++];
            if (const auto handler = mOnFrame)
                handler(mBones[event.bone], event.name, event.frame, int(std::min(mFrame, double(length))));
        } else if (mFrame < length) {
            break;
        } else if (mLoops) {
            mFrame -= length;
            mNextEvent = 0;
            report(Movement::LoopComplete);
        } else {
            mFrame = length;
            mPlaying = false;
            report(Movement::Complete);
        }
    }
    placeDisplays();
}

Bone& Armature::bone(const std::string& name) {
    for (Bone& bone : mBones)
        if (bone.name() == name) return bone;
    logLine("no bone", name);
    if (!mUnknownBone) mUnknownBone.reset(new Bone(*this, -1));
    return *mUnknownBone;
}

bool Armature::hasBone(const std::string& name) const {
    return std::any_of(mBones.begin(), mBones.end(), [&](const Bone& bone) { return bone.name() == name; });
}

Transform Armature::placeOf(const Bone& bone) const {
    if (bone.mNumber < 0) return {};
    return mData->animations[mAnimation].at(size_t(bone.mNumber), float(mFrame)).place;
}

void Armature::placeDisplays() {
    if (!mHasDisplays) return;
    for (const Bone& bone : mBones)
        for (const Bone::Display& display : bone.mDisplays) {
            if (!display.holder) continue;
            const Transform place = placeOf(bone);
            const Point scale = bone.scale();
            display.holder->setPosition(place.x, place.y);
            display.holder->setScale(scale.x, scale.y);
            display.holder->setRotation(float(-std::atan2(place.b, place.a) * 180 / M_PI));
        }
}

void Armature::draw(Renderer& renderer, const Transform& world, Color color) {
    for (const Bone& bone : mBones) {
        const ArmatureData::Key key = mData->animations[mAnimation].at(size_t(bone.mNumber), float(mFrame));
        if (!bone.mVisible || key.opacity <= 0) continue;
        const float opacity = float(color.a) * key.opacity;

        const Bone::Display* display = bone.find(bone.mChosen);
        if (display && display->holder) {
            display->holder->visit(renderer, world, opacity / 255);
            continue;
        }
        const ArmatureData::Bone& own = mData->bones[size_t(bone.mNumber)];
        const bool authored = !display && bone.mChosen == 0;
        if (authored && !own.frame) own.frame = engine().frames.find(own.picture);
        const Ref<Frame> frame = authored ? own.frame : display ? display->skin : nullptr;
        if (!frame || !frame->texture) continue;
        const auto [width, height] = frame->size;
        Color tint{color.r, color.g, color.b, uint8_t(opacity + 0.5f)};
        if (authored) tint = product(tint, own.color);
        renderer.quad(frame->texture.get(), frame->part, world * key.place,
                      fill(*frame, authored ? own.box : Rect{-width / 2, -height / 2, width, height}), tint,
                      mShade);
    }
}
