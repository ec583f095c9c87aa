#pragma once
#include "engine/Shapes.h"

/// The dark ground under a dialog. As long as it is visible no touch goes through it. However many lie on top
/// of each other, the screen is darkened once: only the one that came last is drawn.
class MaskLayer : public ColorLayer {
public:
    explicit MaskLayer(Color color = {0, 0, 0, 128});

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;
};

/// Shows a box in the middle of the window, on a mask of its own, over the running scene or over the parent
/// that is given. The box closes when its mask is removed.
void showOnMask(const Ref<Node>& box, Node* parent = nullptr, int zOrder = 1000);
