#pragma once
#include "engine/Armature.h"
#include "engine/Shapes.h"
#include "engine/Sprite.h"

/// What a finger does: it comes down and leaves somewhere else, or just touches. Places are in the window.
struct Gesture {
    Point from, to;
};

/// Shows the player what to press: all is dark but a framed hole, to which a finger points, and touches go
/// through there only. Its adder puts it over everything on the scene.
///
/// It steps back while something covers it or what it frames, and while that cannot be seen: then nothing is
/// dark, and everything can be touched.
class GuildClipLayer : public Node {
public:
    explicit GuildClipLayer(float fingerScale);

    /// At least large enough for a fingertip.
    void setClipSize(Size size);
    void setClipPosition(Point window);
    /// Frames a node, wherever it goes, and not a point more: beside it may be something else to touch. A
    /// place without a size stands for the button in it.
    void setClipUI(const Node& node);
    /// Closes the hole: all is dark, and nothing can be touched but what lies on this layer.
    void setClipNil();
    /// Whether the hole has a frame.
    void visibleBg(bool shows);
    /// How dark it is around the hole, 0 to 255. Touches go through the hole only, even when nothing is.
    void setDimming(int opacity) { mLayer->setOpacity(opacity); }

    /// Shows a drag in place of the finger that taps, until the hole moves.
    void showDrag(const Gesture& drag);
    /// Called when a finger has tapped in the hole, just before what lies there hears of it.
    void onTap(std::function<void()> tapped);
    /// Where words have room, beyond the finger: the middle of the edge from which on they hide nothing. They
    /// go up from there if it lies above the hole.
    struct Margin {
        Point at;
        bool above;
    };
    Margin margin() const;
    /// What it asks for now, if anything.
    std::optional<Gesture> gesture() const;

    void visit(Renderer& renderer, const Transform& parent, float opacity) override;
    bool letsTouchThrough(Point) const override { return !stepsBack(); }

private:
    bool stepsBack() const;
    bool isOpenAt(Point window) const { return mHole->visible() && mHole->containsWindow(window); }
    void openHole(Point window);
    void resize(Size size);
    /// Whether the finger comes from above the hole, as there is no room below.
    bool pointsDown() const;
    void placeFinger();
    void follow();

    Ref<ColorLayer> mLayer;
    Ref<NineSlice> mHole, mFrame;
    bool mHasFrame = true;
    std::optional<Weak<const Node>> mFollowed;
    std::optional<Gesture> mDrag;
    Ref<Node> mDragging;
};

/// A finger that taps. There is one at a time: a new one takes the place of the last, wherever that was.
Ref<Armature> showFinger(Node& parent, Point place, float scale);
void hideFinger();

/// A finger that drags again and again, in places of the parent. It goes with the parent, or when it is
/// removed.
Ref<Node> showDraggingFinger(Node& parent, const Gesture& drag);
