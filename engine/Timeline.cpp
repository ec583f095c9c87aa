/*
 * Puts nodes into the state that their tracks have at a given time. Each call works from the keys
 * alone, so times may be shown in any order; the callbacks of the timeline are not run here.
 */
#include "engine/Timeline.h"

namespace {
void set(Node& node, Timeline::Property property, const Timeline::Value& value) {
    // Clamped before the cast, which would otherwise wrap: 260 becomes 255, not 4.
    const auto byte = [](float number) { return uint8_t(std::clamp(std::lround(number), 0l, 255l)); };
    switch (property) {
    case Timeline::Property::Place: return node.setPosition(value[0], value[1]);
    case Timeline::Property::Scale: return node.setScale(value[0], value[1]);
    case Timeline::Property::Rotation: return node.setRotation(value[0]);
    case Timeline::Property::Opacity: return node.setOpacity(byte(value[0]));
    case Timeline::Property::Color: return node.setColor({byte(value[0]), byte(value[1]), byte(value[2])});
    case Timeline::Property::Visible: return node.setVisible(value[0] != 0);
    }
}
}

void Timeline::show(Units time) const {
    for (const Track& track : tracks) {
        const auto next = std::upper_bound(track.keys.begin(), track.keys.end(), time,
                                           [](Units wanted, const Key& key) { return wanted < key.time; });
        // A track needs at least one key, and its keys in order of time. Of several keys at the
        // same time the last one counts.
        Value value = (next == track.keys.begin() ? next : next - 1)->value;
        if (next != track.keys.begin() && next != track.keys.end() && track.property != Property::Visible) {
            const Key& from = *(next - 1);
            // Here from.time <= time < next->time, so the divisor is never 0. Time 250 between
            // keys at 0 and 1000 gives 0.25 before easing.
            const float share = eased(next->ease, float(time - from.time) / float(next->time - from.time));
            for (size_t i = 0; i < value.size(); ++i) value[i] += (next->value[i] - value[i]) * share;
        }
        set(*track.node, track.property, value);
    }
}
