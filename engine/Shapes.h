#pragma once
#include "engine/Node.h"
#include "engine/Renderer.h"

/// A coloured box, as large as the window unless it is told otherwise.
class ColorLayer : public Node {
public:
    explicit ColorLayer(Color color);
    ColorLayer(Color color, Size size);
    /// A second colour at the lower edge.
    void setGradient(Color top, Color bottom);
    void setBlend(Blend blend) { mBlend = blend; }

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    std::optional<std::array<Color, 2>> mGradient;
    Blend mBlend = Blend::Normal;
};

/// Calls a function at every drawing, which draws lines and polygons in the node's own space.
class DrawNode : public Node {
public:
    using Draw = std::function<void(Renderer& renderer, const Transform& world)>;
    explicit DrawNode(Draw draw);

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    Draw mDraw;
};

/// Shows its children only where its stencil is, or only where it is not. Touches are clipped by the
/// stencil's bounding rectangle. Without a stencil, or with a hidden inverted one, everything shows.
class ClipNode : public Node {
public:
    explicit ClipNode(const Ref<Node>& stencil = nullptr, bool inverted = false);
    void setStencil(const Ref<Node>& stencil);
    Node* stencil() const { return mStencil.get(); }

    void visit(Renderer& renderer, const Transform& parent, float opacity) override;
    bool letsTouchThrough(Point window) const override;

private:
    Ref<Node> mStencil;
    const bool mInverted;
};
