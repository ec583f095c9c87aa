#include "src/frame/MaskLayer.h"

#include "src/frame/Global.h"

namespace {
std::vector<const MaskLayer*> masks; ///< on stage, in the order in which they came
}

MaskLayer::MaskLayer(Color color) : ColorLayer(color) {
    onEnter([this] { masks.push_back(this); });
    onExit([this] { std::erase(masks, this); });
    setTouch({.began = [this](const Touch&) {
        for (const auto& [name, func] : std::exchange(mTouchFuncs, {})) func();
        return Claim::Take;
    }});
}

void MaskLayer::draw(Renderer& renderer, const Transform& world, Color color) {
    if (masks.back() == this) ColorLayer::draw(renderer, world, color);
}

void showOnMask(const Ref<Node>& box, Node* parent, int zOrder) {
    const auto mask = make<MaskLayer>();
    box->setPosition(Global::centerPoint());
    mask->add(box);
    (parent ? *parent : engine().director.scene()).add(mask, zOrder);
}

Ref<ColorLayer> createShade() { return make<ColorLayer>(Color{0, 0, 0, 128}, Global::resSize * 3); }
