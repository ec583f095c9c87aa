#include "src/common/BackKey.h"

#include "engine/Button.h"
#include "engine/Engine.h"

namespace {
constexpr int MOUSE = -1; ///< its finger, which lets go of what it holds

const Button* topmost(const Node& below) {
    if (!below.visible() || !below.touchable()) return nullptr;
    const auto& children = below.children();
    for (size_t i = children.size(); i-- > 0;)
        if (const Button* const found = topmost(*children[i])) return found;
    const auto* const button = dynamic_cast<const Button*>(&below);
    return button && button->leadsBack ? button : nullptr;
}
}

void goBackByKey(int code) {
    const Button* const button = code == BACK_KEY ? topmost(engine().director.scene()) : nullptr;
    if (!button) return;
    const Point middle = button->toWindow({button->size().width / 2, button->size().height / 2});
    engine().touches.began(MOUSE, middle);
    engine().touches.ended(MOUSE, middle);
}
