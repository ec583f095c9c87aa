#include "src/common/Scrollbar.h"

#include "engine/Engine.h"
#include "engine/Sprite.h"

Ref<Node> createScrollbar(ScrollView& view) {
    engine().frames.load("ui/Depot.plist");
    const auto made = make<NineSlice>("slipping.png");
    made->setVisible(false);
    view.onScroll([&view, weak = Weak<NineSlice>(made)] {
        const auto bar = weak.get();
        if (!bar || !bar->parent()) return;
        const Size shown = view.size();
        const float content = view.content().size().height;
        bar->setVisible(content > shown.height);
        if (!bar->visible()) return;

        const float height = std::max(shown.height * shown.height / content, bar->originalSize().height);
        bar->setSize({bar->size().width, height});
        const float share = view.offset().y / view.smallestOffset().y; // 1 at the top
        const float middle = std::clamp(shown.height * share, height / 2, shown.height - height / 2);
        Point place{shown.width, middle};
        for (const Node* node = &view; node && node != bar->parent(); node = node->parent())
            place = node->transform()(place);
        bar->setPosition(place);
    });
    return made;
}
