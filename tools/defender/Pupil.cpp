#include "tools/defender/Pupil.h"

#include "engine/Layout.h"
#include "src/battle/lessons/Lesson.h"

namespace {
/// The topmost of its kind that can be seen.
template <class T> const T* find(const Node& below, const std::function<bool(const T&)>& suits) {
    if (!below.visible()) return nullptr;
    const auto& children = below.children();
    for (size_t i = children.size(); i-- > 0;)
        if (const T* found = find<T>(*children[i], suits)) return found;
    const T* const here = dynamic_cast<const T*>(&below);
    return here && suits(*here) ? here : nullptr;
}
}

std::optional<Gesture> nextAnswer(const Node& scene) {
    if (const auto* lesson = find<Lesson>(scene, [](const Lesson&) { return true; }))
        if (const auto* box =
                find<Layout>(*lesson, [](const Layout& layout) { return layout.find("Button1"); })) {
            const Node& button = *box->find("Button1");
            const Point middle = button.toWindow({button.size().width / 2, button.size().height / 2});
            return Gesture{middle, middle};
        }
    const auto* light =
        find<GuildClipLayer>(scene, [](const GuildClipLayer& layer) { return layer.gesture().has_value(); });
    return light ? light->gesture() : std::nullopt;
}
