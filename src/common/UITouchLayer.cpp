#include "src/common/UITouchLayer.h"

#include "engine/Director.h"
#include "src/common/Effects.h"

Ref<Node> UITouchLayer::create() {
    const auto layer = makeLayer();
    const auto ripple = loadArmature("Eff/UI/eff_ui_touch/eff_ui_touch.ExportJson");
    ripple->setVisible(false);
    ripple->onMovement([](Armature& armature, Movement movement, const std::string&) {
        if (movement != Movement::Start) armature.setVisible(false);
    });
    layer->add(ripple);
    layer->setTouch({
        .began = [](const Touch&) { return Claim::Follow; },
        .ended =
            [layer = layer.get(), ripple = ripple.get()](const Touch& touch) {
                ripple->setPosition(layer->fromWindow(touch.at));
                ripple->setVisible(true);
                ripple->play(0);
            },
    });
    return layer;
}
