#include "engine/ArmatureData.h"

#include "base/Json.h"
#include "engine/Engine.h"

namespace {
constexpr const char* CHANNELS[] = {"x", "y", "turn", "scaleX", "scaleY", "alpha"};
constexpr int SCALE_X = 3, ALPHA = 5;

struct BoneRecord {
    std::string name = field("name");
    std::string parent = field("parent", "");
    std::string picture = field("picture", "");
    std::vector<int> color = field("color", std::vector<int>{255, 255, 255});
    std::vector<float> rest = field("rest", std::vector<float>{0, 0, 0, 1, 1, 1});
    std::vector<float> zoom = field("zoom", std::vector<float>{1, 1});
};
struct TrackRecord {
    std::string bone = field("bone");
    std::string channel = field("channel");
    std::vector<float> keys = field("keys");
};
struct EventRecord {
    std::string name = field("name");
    double seconds = field("seconds");
    std::string bone = field("bone", "");
};
struct AnimationRecord {
    std::string name = field("name");
    double seconds = field("seconds");
    bool loop = field("loop", false);
    std::vector<EventRecord> events = field("events", std::vector<EventRecord>());
    std::vector<TrackRecord> tracks = field("tracks", std::vector<TrackRecord>());
};
struct ArmatureRecord {
    std::vector<std::string> atlases = field("atlases", std::vector<std::string>());
    std::vector<float> box = field("box");
    std::vector<BoneRecord> bones = field("bones");
    std::vector<AnimationRecord> animations = field("animations");
};

float valueAt(const std::vector<ArmatureData::Key>& keys, Units time) {
    const auto next =
        std::find_if(keys.begin(), keys.end(), [&](const auto& key) { return key.time > time; });
    if (next == keys.begin()) return next->value;
    const auto& from = next[-1];
    if (next == keys.end()) return from.value;
    return from.value
           + (next->value - from.value)
                 * eased(next->ease, float(time - from.time) / float(next->time - from.time));
}

Transform placeOf(const std::array<float, 6>& state) {
    const float angle = state[2] * float(-M_PI / 180), sine = std::sin(angle), cosine = std::cos(angle);
    return {cosine * state[3], sine * state[3], -sine * state[4], cosine * state[4], state[0], state[1]};
}

template <class List> int indexOf(const List& list, std::string_view name) {
    for (size_t i = 0; i < list.size(); ++i)
        if (list[i].name == name) return int(i);
    return -1;
}
}

ArmatureData::ArmatureData(std::string_view json) {
    const auto record = read<ArmatureRecord>(Json::parse(json));
    const auto bone = [&](const std::string& name) {
        const int index = name.empty() ? -1 : findBone(name);
        if (index < 0 && !name.empty()) throw std::runtime_error("no bone " + name);
        return index;
    };
    box = {record.box.at(0), record.box.at(1), record.box.at(2), record.box.at(3)};
    atlases = record.atlases;
    for (const BoneRecord& one : record.bones) {
        Bone& made = bones.emplace_back();
        made.name = one.name, made.picture = one.picture;
        made.color = {uint8_t(one.color.at(0)), uint8_t(one.color.at(1)), uint8_t(one.color.at(2))};
        for (size_t i = 0; i < made.rest.size(); ++i) made.rest[i] = one.rest.at(i);
        made.zoom = {one.zoom.at(0), one.zoom.at(1)};
    }
    for (size_t i = 0; i < bones.size(); ++i) bones[i].parent = bone(record.bones[i].parent);
    for (const Bone& one : bones) {
        size_t above = 0;
        for (int up = one.parent; up >= 0; up = bones[size_t(up)].parent)
            if (++above == bones.size()) throw std::runtime_error(one.name + " hangs on itself");
    }

    if (record.animations.empty() && !bones.empty()) throw std::runtime_error("no animation");
    for (const AnimationRecord& one : record.animations) {
        Animation& made = animations.emplace_back(one.name, std::max(STEP, toUnits(one.seconds)), one.loop);
        animationNames.push_back(one.name);
        for (const EventRecord& event : one.events)
            made.events.push_back(
                {std::min(toUnits(event.seconds), made.length), bone(event.bone), event.name});
        std::stable_sort(made.events.begin(), made.events.end(),
                         [](const Event& a, const Event& b) { return a.time < b.time; });
        for (const auto& [name, channel, keys] : one.tracks) {
            const auto found = std::find(std::begin(CHANNELS), std::end(CHANNELS), channel);
            if (found == std::end(CHANNELS) || keys.empty() || keys.size() % 3)
                throw std::runtime_error(text("broken track ", channel, " of ", name, " in ", one.name));
            Track& track = made.tracks.emplace_back(bone(name), int(found - CHANNELS));
            for (size_t i = 0; i < keys.size(); i += 3)
                track.keys.push_back({toUnits(keys[i]), keys[i + 1], Ease(int(keys[i + 2]))});
        }
    }
}

int ArmatureData::findBone(std::string_view name) const { return indexOf(bones, name); }
int ArmatureData::findAnimation(std::string_view name) const { return indexOf(animations, name); }

const Pose* ArmatureData::poses(Animation& animation, size_t step) const {
    if (step >= animation.poses.size()) animation.poses.resize(size_t(animation.length / STEP) + 2);
    std::vector<Pose>& made = animation.poses[step];
    if (!made.empty()) return made.data();

    std::vector<std::array<float, 6>> states(bones.size());
    std::vector<Transform> places(bones.size());
    for (size_t i = 0; i < bones.size(); ++i) states[i] = bones[i].rest;
    const Units time = std::min(Units(step) * STEP, animation.length);
    for (const Track& track : animation.tracks) {
        const float value = valueAt(track.keys, time);
        float& state = states[size_t(track.bone)][size_t(track.channel)];
        state = track.channel == ALPHA ? value : track.channel >= SCALE_X ? state * value : state + value;
    }
    made.reserve(bones.size());
    for (size_t i = 0; i < bones.size(); ++i) places[i] = placeOf(states[i]);
    for (size_t i = 0; i < bones.size(); ++i) {
        Pose pose{places[i], states[i][ALPHA]};
        for (int up = bones[i].parent; up >= 0; up = bones[size_t(up)].parent) {
            pose.place = places[size_t(up)] * pose.place;
            pose.alpha *= states[size_t(up)][ALPHA];
        }
        made.push_back(pose);
    }
    return made.data();
}

void ArmatureData::loadPictures() {
    if (std::exchange(mHasPictures, true)) return;
    for (const std::string& atlas : atlases) engine().frames.load(atlas);
    for (Bone& bone : bones)
        if (!bone.picture.empty()) bone.frame = engine().frames.find(bone.picture);
}
