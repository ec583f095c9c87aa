#include "src/common/TipsLayer.h"

#include "engine/Engine.h"
#include "engine/Shapes.h"

Ref<Node> TipsLayer::create(const Ref<Node>& content) {
    const auto layer = make<ColorLayer>(Color{0, 0, 0, 110});
    layer->add(content);
    layer->setTouch({
        .ended =
            [layer = layer.get(), content](const Touch& touch) {
                const auto [width, height] = content->size();
                const Point corner = content->position() - Point{width / 2, height / 2};
                if (!Rect{corner.x, corner.y, width, height}.containsInside(layer->fromWindow(touch.at)))
                    layer->remove();
            },
        .covers = true,
    });
    engine().director.scene().add(layer, 1000);
    return layer;
}
