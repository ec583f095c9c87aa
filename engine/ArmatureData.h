#pragma once
#include "base/Json.h"
#include "engine/Frames.h"

/// An armature file. Frames are counted from 0, sixty a second; lengths are design points.
struct ArmatureData {
    /// How a bone stands at a frame, in the armature's space. Between two keys it changes evenly.
    struct Key {
        float frame;
        Transform place;
        float opacity; ///< 0 to 1
    };
    struct Bone {
        std::string name = field("name");
        std::string picture = field("picture", ""); ///< name of a frame; empty for a mere place
        Rect box = toRect(field("box", std::vector<float>{0, 0, 0, 0})); ///< that the picture fills
        Color color = toColor(field("color", std::vector<uint8_t>{255, 255, 255}));

        /// Found when it is first drawn, so that nothing but drawing needs pictures.
        mutable Ref<Frame> frame;
    };
    struct Event {
        int frame = field("frame");
        size_t bone = field("bone", size_t(0));
        std::string name = field("name");
    };
    struct Animation {
        int length = field("length"); ///< in frames, at least 1
        bool loops = field("loops", false);
        std::vector<Event> events = field("events", std::vector<Event>{}); ///< in order of their frames
        std::vector<std::vector<Key>> bones = toKeys(field("keys"));       ///< of each bone, first at frame 0

        Key at(size_t bone, float frame) const;
    };

    std::vector<std::string> atlases = field("atlases", std::vector<std::string>{});
    Rect box = toRect(field("box")); ///< the figure's size, from its origin
    std::vector<Bone> bones = field("bones");
    std::vector<std::string> names = field("names"); ///< of the animations, the first one first
    std::vector<Animation> animations = field("animations");

    static Rect toRect(const std::vector<float>& numbers);
    static Color toColor(const std::vector<uint8_t>& numbers);
    /// Eight numbers a key: frame, transform, opacity.
    static std::vector<std::vector<Key>> toKeys(const std::vector<std::vector<float>>& numbers);
};
