#pragma once
#include "engine/Shapes.h"

/// A window onto a larger content node that a finger drags, with a little bounce at its ends. What it hides
/// can neither be seen nor pressed. A drag of more than 10 points takes the touch from a button under the
/// finger.
class ScrollView : public ClipNode {
public:
    explicit ScrollView(Size view, bool horizontal = false);

    /// Put children here; its size is the size of the content.
    Node& content() { return *mContent; }
    void setContentSize(Size size);

    /// Place of the content's lower left corner: y runs from -(content height - view height), the content's
    /// top in view, to 0, its bottom in view.
    Point offset() const;
    void setOffset(Point offset, bool animated = false);
    Point smallestOffset() const;

    /// Called whenever the offset changes, also by setOffset.
    void onScroll(std::function<void()> handler);
    void setScrollEnabled(bool enabled);
    void setBounce(bool bounce);

private:
    Ref<Node> mContent;
};
