#pragma once
#include "engine/Ease.h"
#include "engine/Frames.h"
#include "engine/Time.h"

/// Where a bone is at one moment, in the armature's space, and how much of it shows.
struct Pose {
    Transform place;
    float alpha = 1;
};

/// What an armature file holds, shared by all armatures that are made from it. Plain data: it is read in any
/// thread.
///
///     {"atlases": ["Tower/figures.plist"], "box": [-45, 0, 90, 110],
///      "bones": [{"name": "body", "parent": "root", "picture": "onion.png", "rest": [0, 40, 0, 1, 1, 1]}],
///      "animations": [{"name": "Idle", "seconds": 1.2, "loop": true,
///                      "events": [{"name": "onAttackCB", "seconds": 0.7, "bone": "body"}],
///                      "tracks": [{"bone": "body", "channel": "y",
///                                  "keys": [0, 0, 0, 0.6, 5, 1, 1.2, 0, 1]}]}]}
///
/// Bones stand in drawing order. `rest` is x, y, turn in degrees clockwise, scale x, scale y and alpha, from
/// the parent; `zoom` scales the bone's pictures alone. A track moves one channel of `rest` by keys of time,
/// value and ease: it is added to place and turn, multiplied into scale, and in place of alpha.
struct ArmatureData {
    explicit ArmatureData(std::string_view json);

    struct Bone {
        std::string name, picture;
        int parent = -1;
        Color color;
        std::array<float, 6> rest{0, 0, 0, 1, 1, 1};
        Point zoom{1, 1};
        Ref<Frame> frame; ///< set by loadPictures
    };
    struct Event {
        Units time;
        int bone;
        std::string name;
    };
    struct Key {
        Units time;
        float value;
        Ease ease; ///< on the way here
    };
    struct Track {
        int bone, channel;
        std::vector<Key> keys;
    };
    struct Animation {
        std::string name;
        Units length;
        bool loop;
        std::vector<Event> events; ///< in order of time
        std::vector<Track> tracks;
        std::vector<std::vector<Pose>> poses; ///< of all bones, by step; made when first shown
    };

    int findBone(std::string_view name) const;
    int findAnimation(std::string_view name) const;

    /// Where all bones are after so many steps of the animation.
    const Pose* poses(Animation& animation, size_t step) const;
    /// Finds the pictures of the bones, unless that has been done.
    void loadPictures();

    Rect box; ///< of the art on frame 0 of the first animation
    std::vector<std::string> atlases, animationNames;
    std::vector<Bone> bones;
    std::vector<Animation> animations;

private:
    bool mHasPictures = false;
};
