#pragma once
#include "engine/Shapes.h"

/// The dark ground under a dialog. As long as it is visible no touch goes through it. However many lie on top
/// of each other, the screen is darkened once: only the one that came last is drawn.
class MaskLayer : public ColorLayer {
public:
    explicit MaskLayer(Color color = {0, 0, 0, 128});

    /// Called at the next touch, and only then. A later function of the same name takes its place.
    void addTouchFunc(const std::string& name, std::function<void()> func) {
        mTouchFuncs[name] = std::move(func);
    }

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    std::map<std::string, std::function<void()>> mTouchFuncs;
};

/// Shows a box in the middle of the window, on a mask of its own, over the running scene or over the parent
/// that is given. The box closes when its mask is removed.
void showOnMask(const Ref<Node>& box, Node* parent = nullptr, int zOrder = 1000);
