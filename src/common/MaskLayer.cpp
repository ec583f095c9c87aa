#include "src/common/MaskLayer.h"

#include "engine/Engine.h"
#include "src/common/Global.h"

namespace {
/// Those on stage, in the order in which they came.
struct Masks : std::vector<const MaskLayer*> {};
}

MaskLayer::MaskLayer(Color color) : ColorLayer(color) {
    onEnter([this] { engine().own<Masks>().push_back(this); });
    onExit([this] { std::erase(engine().own<Masks>(), this); });
    setTouch({.covers = true});
}

void MaskLayer::draw(Renderer& renderer, const Transform& world, Color color) {
    if (engine().own<Masks>().back() == this) ColorLayer::draw(renderer, world, color);
}

void showOnMask(const Ref<Node>& box, Node* parent, int zOrder) {
    const auto mask = make<MaskLayer>();
    box->setPosition(Global::centerPoint());
    mask->add(box);
    (parent ? *parent : engine().director.scene()).add(mask, zOrder);
}
