#pragma once
#include "engine/Engine.h"

/// A callback for something that ends later. Once another scene has taken the place of this one, it does
/// nothing.
template <class F> auto whileRunning(Node& scene, F function) {
    return [weak = Weak<Node>(&scene), function = std::move(function)](const auto&... values) {
        if (weak && &engine().director.scene() == weak.get()) function(values...);
    };
}
