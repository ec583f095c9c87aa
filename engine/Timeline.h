#pragma once
#include "engine/Actions.h"
#include "engine/Ease.h"
#include "engine/Node.h"

/// Leads nodes of a layout through their keys, and calls back at some moments.
struct Timeline {
    enum class Property : uint8_t { Place, Scale, Rotation, Opacity, Color, Visible };
    using Value = std::array<float, 3>;
    /// The ease concerns the way that leads to the key.
    struct Key {
        Units time;
        Value value;
        Ease ease;
    };
    /// One property of one node. Before its first key and after its last one it stays as these say.
    struct Track {
        Ref<Node> node;
        Property property;
        std::vector<Key> keys;
    };
    /// A callback keyframe, "channel:name".
    struct Call {
        Units time;
        std::string name;
        std::function<void()> function;
    };

    std::string name;
    Units length = 0;
    bool loops = false;
    std::vector<Track> tracks;
    std::vector<Call> calls; ///< in order of time

    void show(Units time) const;
};
