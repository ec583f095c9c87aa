/*
 * Draws coloured boxes, calls a drawing function, and confines the drawing of a subtree to the
 * shape of another node. Clipping is a fixed sequence on the renderer: the stencil, then the
 * content, then the end of the clip. Touches follow a coarser rule, the stencil's bounds.
 */
#include "engine/Shapes.h"

#include "engine/Engine.h"

ColorLayer::ColorLayer(Color color) : ColorLayer(color, engine().window()) {}

ColorLayer::ColorLayer(Color color, Size size) {
    setDrawing(true);
    setColor(color);
    setOpacity(color.a);
    setSize(size);
}

void ColorLayer::setGradient(Color top, Color bottom) { mGradient = {top, bottom}; }

void ColorLayer::draw(Renderer& renderer, const Transform& world, Color color) {
    // A gradient colour keeps its own alpha, scaled by that of the node: 128 under 128 gives 128 *
    // 128 / 255 = 64.
    const auto faded = [&](Color c) { return Color{c.r, c.g, c.b, uint8_t(c.a * color.a / 255)}; };
    const Color top = mGradient ? faded((*mGradient)[0]) : color,
                low = mGradient ? faded((*mGradient)[1]) : color;
    if (mBlend != Blend::Normal) renderer.setBlend(mBlend);
    renderer.box(world, {0, 0, size().width, size().height}, {low, low, top, top});
    if (mBlend != Blend::Normal) renderer.setBlend(Blend::Normal);
}

DrawNode::DrawNode(Draw draw) : mDraw(std::move(draw)) { setDrawing(true); }

void DrawNode::draw(Renderer& renderer, const Transform& world, Color) { mDraw(renderer, world); }

ClipNode::ClipNode(const Ref<Node>& stencil, bool inverted) : mStencil(stencil), mInverted(inverted) {}

void ClipNode::setStencil(const Ref<Node>& stencil) { mStencil = stencil; }

void ClipNode::visit(Renderer& renderer, const Transform& parent, float opacity) {
    if (!mStencil || (mInverted && !mStencil->visible())) return Node::visit(renderer, parent, opacity);
    if (!visible()) return;
    renderer.beginStencil(mInverted);
    // The stencil is placed in this node's own space, like a child, but gets opacity 1, so the
    // node's fading is not passed on to it.
    mStencil->visit(renderer, parent * transform(), 1);
    renderer.beginClip();
    Node::visit(renderer, parent, opacity);
    renderer.endClip();
}

bool ClipNode::letsTouchThrough(Point window) const {
    return !mStencil || mInverted || mStencil->bounds().contains(fromWindow(window));
}
