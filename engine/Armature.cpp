#include "engine/Armature.h"

#include "base/Log.h"
#include "engine/Engine.h"

// --- Bone ---

const std::string& Bone::name() const {
    static const std::string none;
    return mIndex < 0 ? none : mArmature.mData->bones[size_t(mIndex)].name;
}

Transform Bone::place() const { return mIndex < 0 ? Transform() : mArmature.now()[size_t(mIndex)].place; }

Point Bone::position() const { return place()(Point()); }

Point Bone::windowPosition() const { return mArmature.toWindow(position()); }

Point Bone::scale() const {
    const Transform to = place();
    const float width = std::hypot(to.a, to.b);
    return {width, width == 0 ? 0 : to.area() / width};
}

void Bone::put(int index, const Display& display) {
    if (size_t(index) >= mDisplays.size()) mDisplays.resize(size_t(index) + 1);
    const Display before = std::exchange(mDisplays[size_t(index)], display);
    if (before.holder) before.holder->remove();
}

void Bone::setDisplay(int index, const Ref<Node>& node, bool chooseIt) {
    const auto holder = make<Holder>();
    put(index, {.holder = holder});
    choose(chooseIt ? index : mChosen);
    follow();
    mArmature.mCarries = true;
    mArmature.add(holder);
    holder->add(node);
}

void Bone::setSkin(int index, const std::string& frame, bool chooseIt) {
    put(index, {.skin = engine().frames.find(frame)});
    if (chooseIt) choose(index);
}

void Bone::removeDisplay(int index) { put(index, {}); }

void Bone::choose(int index) {
    mChosen = index;
    for (size_t i = 0; i < mDisplays.size(); ++i)
        if (mDisplays[i].holder) mDisplays[i].holder->setVisible(int(i) == index);
}

const Bone::Display* Bone::shown() const {
    return mVisible && size_t(mChosen) < mDisplays.size() ? &mDisplays[size_t(mChosen)] : nullptr;
}

Node* Bone::display(int index) const {
    const Node* holder = size_t(index) < mDisplays.size() ? mDisplays[size_t(index)].holder.get() : nullptr;
    return holder && !holder->children().empty() ? holder->children().front().get() : nullptr;
}

void Bone::follow() {
    for (const Display& display : mDisplays)
        if (display.holder) display.holder->follow(place());
}

// --- Armature ---

Armature::Armature(const std::string& name) : mName(name) {
    static const auto nothing =
        std::make_shared<ArmatureData>(R"({"box":[0,0,0,0],"bones":[],"animations":[]})");
    const auto& loaded = engine().armatures.mLoaded;
    const auto found = loaded.find(name);
    if (found == loaded.end()) logOnce("no armature", name);
    mData = found == loaded.end() ? nothing : found->second.data;

    const Rect& box = mData->box;
    setContentBox(box);
    if (box.width > 0 && box.height > 0) setAnchor({-box.x / box.width, -box.y / box.height});
    setDrawing(true);
    setAnimated();
    if (engine().frames.readAhead) mData->loadPictures(); // they are on their way when it is first drawn
}

void Armature::play(const std::string& animation, std::optional<bool> loop) {
    if (animation.empty()) return;
    const int index = mData->findAnimation(animation);
    if (index < 0) return logOnce("no animation", mName, animation);
    play(index, loop);
}

void Armature::play(int index, std::optional<bool> loop) {
    if (index < 0 || size_t(index) >= mData->animations.size()) return logOnce("no animation", mName, index);
    mAnimation = size_t(index);
    mLoops = loop.value_or(animation().loop);
    mTime = 0;
    mNextEvent = 0;
    mPlayed = mPlaying = true;
    mStill = false;
    mBorn = engine().scheduler.steps();
    ++mRun;
    followBones();
    report(Movement::Start);
}

void Armature::stop() {
    mPlaying = false;
    ++mRun;
}

void Armature::pauseAnimation() { mStill = true; }
void Armature::resumeAnimation() { mStill = false; }

const std::string& Armature::current() const {
    static const std::string none;
    return mPlayed ? animation().name : none;
}

double Armature::duration(const std::string& name) const {
    const int index = mData->findAnimation(name);
    return index < 0 ? 0 : toSeconds(mData->animations[size_t(index)].length);
}

namespace {
/// A handler may replace itself: whoever calls it holds it meanwhile.
template <class Handler> std::shared_ptr<Handler> shared(Handler handler) {
    return handler ? std::make_shared<Handler>(std::move(handler)) : nullptr;
}
}

void Armature::onMovement(std::function<void(Armature&, Movement, const std::string&)> handler) {
    mOnMovement = shared(std::move(handler));
}

void Armature::onFrame(std::function<void(Bone&, const std::string&, int, int)> handler) {
    mOnFrame = shared(std::move(handler));
}

void Armature::report(Movement movement) {
    if (const auto handler = mOnMovement) (*handler)(*this, movement, current());
}

void Armature::animate() {
    if (!mPlaying || mStill || mBorn == engine().scheduler.steps()) return;
    mTime += std::llround(float(STEP) * mSpeed);
    followBones();

    const uint32_t run = mRun;
    const auto& [name, length, loop, events, tracks, poses] = animation();
    for (;;) {
        // What a pause inside a handler leaves over comes when the animation goes on.
        while (mNextEvent < events.size() && events[mNextEvent].time <= mTime) {
            const ArmatureData::Event& event = events[mNextEvent++];
            if (const auto handler = mOnFrame)
                (*handler)(boneAt(event.bone), event.name, int(event.time / STEP),
                           int(std::min(mTime, length) / STEP));
            if (!goesOn(run)) return;
        }
        if (mTime < length) return;
        if (!mLoops) {
            mTime = length;
            mPlaying = false;
            return report(Movement::Complete);
        }
        mTime -= length;
        mNextEvent = 0;
        report(Movement::LoopComplete);
        if (!goesOn(run)) return;
    }
}

Bone& Armature::boneAt(int index) {
    if (mBones.empty()) {
        const int count = int(mData->bones.size());
        mBones.reserve(size_t(count) + 1);
        for (int i = 0; i < count; ++i) mBones.emplace_back(*this, i);
        mBones.emplace_back(*this, -1);
    }
    return index < 0 ? mBones.back() : mBones[size_t(index)];
}

Bone& Armature::bone(const std::string& name) {
    const int index = mData->findBone(name);
    if (index < 0) logOnce("no bone", mName, name);
    return boneAt(index);
}

void Armature::followBones() {
    if (!mCarries) return;
    for (Bone& bone : mBones) bone.follow();
}

Pose Armature::Moment::operator[](size_t bone) const {
    const Pose &a = from[bone], &b = to[bone];
    if (share == 0) return a;
    const auto between = [this](float one, float other) { return one + (other - one) * share; };
    return {{between(a.place.a, b.place.a), between(a.place.b, b.place.b), between(a.place.c, b.place.c),
             between(a.place.d, b.place.d), between(a.place.x, b.place.x), between(a.place.y, b.place.y)},
            between(a.alpha, b.alpha)};
}

Armature::Moment Armature::now() const {
    auto& playing = mData->animations[mAnimation];
    const auto at = [&](Units time) { return mData->poses(playing, size_t(time / STEP)); };
    if (mTime < playing.length) return {at(mTime), at(mTime + STEP), float(mTime % STEP) / float(STEP)};
    const Pose* last = at(playing.length + STEP - 1);
    return {last, last, 0};
}

void Armature::draw(Renderer& renderer, const Transform& world, Color color) {
    if (mData->bones.empty()) return;
    mData->loadPictures();
    static const Bone::Display authored{.authored = true};
    const Moment moment = now();
    for (size_t i = 0; i < mData->bones.size(); ++i) {
        const ArmatureData::Bone& part = mData->bones[i];
        const Bone::Display* display = mBones.empty() ? &authored : mBones[i].shown();
        if (!display) continue;
        const Frame* frame = display->authored ? part.frame.get() : display->skin.get();
        if (!display->holder && (!frame || !frame->texture)) continue;
        const Pose pose = moment[i];
        if (pose.alpha <= 0) continue;
        if (display->holder) {
            display->holder->show(renderer, world, pose.alpha * float(color.a) / 255);
            continue;
        }
        Color mixed = display->authored ? part.color : WHITE;
        if (color != WHITE)
            mixed = {uint8_t(mixed.r * color.r / 255), uint8_t(mixed.g * color.g / 255),
                     uint8_t(mixed.b * color.b / 255), color.a};
        mixed.a = uint8_t(float(mixed.a) * std::min(pose.alpha, 1.f) + 0.5f);
        // Pictures have their centre on the bone.
        const auto [x, y] = part.zoom;
        const Rect& pixels = frame->trimmed;
        const Rect box{(pixels.x - frame->size.width / 2) * x, (pixels.y - frame->size.height / 2) * y,
                       pixels.width * x, pixels.height * y};
        renderer.quad(*frame->texture, {0, 0, 1, 1}, world * pose.place, box, mixed, mShade);
    }
}

// --- Armatures ---

namespace {
/// Armatures are named like their files.
std::string nameOf(const std::string& file) { return std::filesystem::path(file).stem(); }

/// Of the file and of the pictures that it shows.
std::string versionOf(const std::string& file, const ArmatureData& data) {
    std::string version = engine().files.version(file);
    for (const std::string& atlas : data.atlases) version += engine().files.version(atlas);
    return version;
}

/// Throws, naming the file and what is wrong in it.
std::shared_ptr<ArmatureData> readArmature(const std::string& path) {
    try {
        return std::make_shared<ArmatureData>(readFile(path).value_or(""));
    } catch (const std::exception& problem) { throw BrokenFile(path, text(path, ": ", problem.what())); }
}
}

bool Armatures::load(const std::string& file) {
    if (exists(nameOf(file))) return true;
    return engine().files.withSound([&] {
        const std::string& path = engine().files.find(file);
        if (path.empty()) return logOnce("no armature file", file), false;
        keep(file, readArmature(path));
        return true;
    });
}

void Armatures::loadLater(const std::string& file, std::function<void(bool)> done) {
    auto& waiting = mWaiting[file];
    waiting.push_back(std::move(done));
    if (waiting.size() > 1) return; // on its way already
    if (exists(nameOf(file))) return loadPictures(file);
    const std::string& path = engine().files.find(file);
    if (path.empty()) {
        logOnce("no armature file", file);
        return engine().later([this, file] { answer(file, false); });
    }

    engine().background([this, file, path]() -> std::function<void()> {
        try {
            return [this, file, data = readArmature(path)] {
                if (!exists(nameOf(file))) keep(file, data);
                loadPictures(file);
            };
        } catch (const BrokenFile&) {
            return [this, file] {
                try {
                    load(file) ? loadPictures(file) : answer(file, false); // another of its name
                } catch (const BrokenFile& broken) {
                    logLine(broken.what());
                    answer(file, false);
                }
            };
        }
    });
}

void Armatures::loadPictures(const std::string& file) {
    const std::vector<std::string>& atlases = mLoaded[nameOf(file)].data->atlases;
    if (!engine().frames.readAhead || atlases.empty())
        return engine().later([this, file] { answer(file, true); });
    const auto left = std::make_shared<size_t>(atlases.size());
    for (const std::string& atlas : atlases)
        engine().frames.loadLater(atlas, [this, file, left](bool) {
            if (--*left == 0) answer(file, true);
        });
}

void Armatures::answer(const std::string& file, bool loaded) {
    const auto waiting = mWaiting.extract(file);
    for (const auto& done : waiting.mapped()) done(loaded);
}

void Armatures::keep(const std::string& file, std::shared_ptr<ArmatureData> data) {
    const std::string version = versionOf(file, *data);
    mLoaded[nameOf(file)] = {std::move(data), file, version};
}

void Armatures::purge() {
    std::erase_if(mLoaded, [](const auto& one) { return one.second.data.use_count() == 1; });
    std::vector<std::string> changed;
    for (const auto& [name, one] : mLoaded)
        if (one.version != versionOf(one.file, *one.data)) changed.push_back(one.file);
    for (const std::string& file : changed) {
        auto old = mLoaded.extract(nameOf(file));
        try {
            if (load(file)) continue;
        } catch (const BrokenFile& broken) { logLine(broken.what()); }
        mLoaded.insert(std::move(old));
    }
}
