#pragma once
#include "engine/Armature.h"
#include "engine/Shapes.h"
#include "engine/Sprite.h"

/// Shows the player what to press: all is dark but a framed hole, to which a finger points, and touches go
/// through there only. Its adder puts it over everything on the scene. It steps back while a message box is
/// open, which lies below it.
class GuildClipLayer : public Node {
public:
    explicit GuildClipLayer(float fingerScale);

    /// At least large enough for a fingertip.
    void setClipSize(Size size);
    void setClipPosition(Point window);
    /// Frames a node: the hole lies on its anchor or, shifted, to the right of it and below.
    void setClipUI(const Node& node, bool shift, bool finger);
    /// Closes the hole: all is dark, and nothing can be touched but what lies on this layer.
    void setClipNil();
    void visibleBg(bool shows) { mFrame->setVisible(shows); }
    /// Moves the finger from where it is.
    void setArrowPos(float dx, float dy);
    /// Nothing is dark any more, but touches still go through the hole only.
    void setMainColor(Color color);
    void setDimming(int opacity) { mLayer->setOpacity(opacity); }

    void visit(Renderer& renderer, const Transform& parent, float opacity) override;
    bool letsTouchThrough(Point window) const override;

private:
    Ref<ColorLayer> mLayer;
    Ref<NineSlice> mHole, mFrame;
};

/// A finger that taps. There is one at a time: a new one takes the place of the last, wherever that was.
Ref<Armature> showFinger(Node& parent, Point place, float scale);
void hideFinger();
