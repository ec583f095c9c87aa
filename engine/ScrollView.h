#pragma once
#include "engine/Shapes.h"

/// A window onto a larger content node that a finger drags, with a little bounce at its ends. What it hides
/// can neither be seen nor pressed. A drag of more than 10 points takes the touch from a button under the
/// finger.
class ScrollView : public ClipNode {
public:
    explicit ScrollView(Size view, bool horizontal = false);

    /// Put children here; its size is the size of the content. It may run actions of its own.
    Node& content() { return *mContent; }
    /// Keeps the distance from the top; at first the top shows.
    void setContentSize(Size size);

    /// Place of the content's lower left corner: y runs from -(content height - view height), the content's
    /// top in view, to 0, its bottom in view. Content that fits stays at the top.
    Point offset() const { return mContent->position(); }
    void setOffset(Point offset, bool animated = false);
    Point smallestOffset() const;

    /// Called whenever the offset changes, and by every setOffset.
    void onScroll(std::function<void()> handler) { mOnScroll = std::move(handler); }
    /// Whether a finger can scroll.
    void setScrollEnabled(bool enabled) { mScrollEnabled = enabled; }
    bool scrollEnabled() const { return mScrollEnabled; }

    void setSize(Size view) override;
    void animate() override;

protected:
    /// The offset has changed.
    virtual void scrolled() {}
    /// Whether touches that do not scroll are wanted, and where one has ended.
    virtual bool wantsTaps() const { return false; }
    virtual void tapped(Point /*window*/) {}

private:
    Point clamp(Point offset) const;
    float along(Point way) const { return mHorizontal ? way.x : way.y; }
    bool scrolls(const Touch& touch) const;
    void grip(const Touch& touch, bool dragged);
    void drag(const Touch& touch);
    void place(Point offset);

    Ref<Node> mContent;
    bool mHorizontal, mScrollEnabled = true;
    std::function<void()> mOnScroll;
    std::optional<int> mFinger; ///< the finger that holds the content
    bool mDragged = false;
    Point mLast;                  ///< offset that was last told
    Point mStepStart, mSpeed;     ///< offset in the last step; points a step
    std::optional<Point> mTarget; ///< offset that the content glides to
};
