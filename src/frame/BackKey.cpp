#include "src/frame/BackKey.h"

#include "engine/BackButton.h"
#include "engine/Engine.h"

namespace {
constexpr int FINGER = -1; ///< no other touch has this number

const BackButton* topmost(const Node& below) {
    if (!below.visible()) return nullptr;
    const auto& children = below.children();
    for (size_t i = children.size(); i-- > 0;)
        if (const BackButton* const found = topmost(*children[i])) return found;
    return dynamic_cast<const BackButton*>(&below);
}
}

void goBackByKey(int code) {
    const BackButton* const button = code == BACK_KEY ? topmost(engine().director.scene()) : nullptr;
    if (!button) return;
    const Point middle = button->toWindow({button->size().width / 2, button->size().height / 2});
    engine().touches.began(FINGER, middle);
    engine().touches.ended(FINGER, middle);
}
