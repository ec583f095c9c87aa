#include "src/battle/UserInterfaceLayer.h"

#include "engine/Engine.h"

Ref<Node> UserInterfaceLayer::create(std::function<bool()> isGuildLvl) {
    const auto layer = makeLayer();
    layer->setTouchEnabled(false);
    layer->setTouch({.began = [isGuildLvl = std::move(isGuildLvl)](const Touch&) {
        if (isGuildLvl()) return Claim::Ignore;
        engine().audio.playEffect("music/Common_S_Clik.mp3");
        return Claim::Take;
    }});
    return layer;
}
