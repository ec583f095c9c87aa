/*
 * Moves a content node behind a clipping window, by finger, by its own momentum or towards a
 * target. Touches set the offset directly through place(), while animate() measures the finger's
 * speed step by step and lets the content glide, or return to its limits, after release. One
 * finger at a time holds the view, and gripping or setting an offset ends whatever motion was
 * under way.
 */
#include "engine/ScrollView.h"

namespace {
constexpr float SLIP = 10; ///< as far as a finger may go and still touch a thing
}

ScrollView::ScrollView(Size view, bool horizontal)
    : ClipNode(make<ColorLayer>(BLACK, view)), mContent(make<Node>()), mHorizontal(horizontal) {
    add(mContent);
    Node::setSize(view);
    setAnimated();
    setTouch({.began =
                  [this](const Touch& touch) {
                      if (!containsWindow(touch.at) || (!mScrollEnabled && !wantsTaps()))
                          return Claim::Ignore;
                      // Further fingers are taken too, but move nothing while the first one holds.
                      if (!mFinger) grip(touch, false);
                      return Claim::Take;
                  },
              .moved =
                  [this](const Touch& touch) {
                      if (mFinger == touch.finger) drag(touch);
                  },
              .ended =
                  [this](const Touch& touch) {
                      if (mFinger != touch.finger) return;
                      mFinger.reset();
                      const bool stayed = std::abs(along(touch.at - touch.start)) <= SLIP;
                      if (!mDragged && stayed && wantsTaps() && containsWindow(touch.at)) tapped(touch.at);
                  },
              .cancelled =
                  [this](const Touch& touch) {
                      if (mFinger == touch.finger) mFinger.reset();
                  },
              .steal =
                  [this](const Touch& touch) {
                      if (mFinger == touch.finger) return mDragged || scrolls(touch);
                      if (mFinger || !scrolls(touch)) return false;
                      // This touch has passed the slip already, so its next move shifts the
                      // content without another test.
                      grip(touch, true);
                      return true;
                  }});
}

void ScrollView::grip(const Touch& touch, bool dragged) {
    mFinger = touch.finger;
    mDragged = dragged;
    mSpeed = {};
    mStepStart = offset();
    mTarget.reset();
}

// In a horizontal view a way of (12, 9) scrolls, but (12, 15) leans across and (8, 0) is within
// the slip.
bool ScrollView::scrolls(const Touch& touch) const {
    const float room =
        along({mContent->size().width - size().width, mContent->size().height - size().height});
    const Point way = touch.at - touch.start;
    const float across = mHorizontal ? way.y : way.x; // may be meant for a list inside this one, or around it
    return mScrollEnabled && room > 0 && std::abs(along(way)) > SLIP
           && std::abs(along(way)) >= std::abs(across);
}

void ScrollView::drag(const Touch& touch) {
    if (!mDragged) {
        // The move that passes the slip only starts the drag; the content follows from the next
        // one, without a jump.
        mDragged = scrolls(touch);
        return;
    }
    const Point way = fromWindow(touch.at) - fromWindow(touch.previous);
    const float pull = clamp(offset()) == offset() ? 1 : 0.4f; // beyond its end the content resists
    place(offset() + (mHorizontal ? Point{way.x * pull, 0} : Point{0, way.y * pull}));
}

Point ScrollView::smallestOffset() const {
    const Size content = mContent->size();
    // With y upwards, a view 100 high and content of 300 give -200, which shows the top; 0 shows
    // the bottom. Content of 60 gives 40, and clamp() holds it there, at the top.
    return {std::min(size().width - content.width, 0.f), size().height - content.height};
}

Point ScrollView::clamp(Point offset) const {
    const Point smallest = smallestOffset();
    return {std::clamp(offset.x, smallest.x, 0.f),
            std::clamp(offset.y, smallest.y, std::max(smallest.y, 0.f))};
}

void ScrollView::place(Point offset) {
    mContent->setPosition(offset);
    // Lets animate() tell moves made here from those made by others.
    mLast = offset;
    scrolled();
    // Calls a copy, so that the handler may replace itself while it runs.
    if (const auto handler = mOnScroll) handler();
}

void ScrollView::setOffset(Point offset, bool animated) {
    mSpeed = {};
    mTarget.reset();
    if (animated)
        mTarget = clamp(offset);
    else
        place(clamp(offset));
}

void ScrollView::setContentSize(Size size) {
    // Keeps the distance from the top: in a view of 100, content growing from 300 to 400 takes the
    // offset from -150 to -250.
    const float fromTop = offset().y - smallestOffset().y;
    mContent->setSize(size);
    setOffset({offset().x, smallestOffset().y + fromTop});
}

void ScrollView::setSize(Size view) {
    const float fromTop = offset().y - smallestOffset().y;
    Node::setSize(view);
    stencil()->setSize(view);
    setOffset({offset().x, smallestOffset().y + fromTop});
}

void ScrollView::animate() {
    const Point now = offset();
    if (!(now == mLast)) place(now); // an action moves the content
    if (mFinger) {
        // Smooths uneven moves: a steady 10 points a step gives 6, then 8.4, then 9.36.
        mSpeed = (now - mStepStart) * 0.6f + mSpeed * 0.4f;
    } else {
        if (!mTarget && !(clamp(now) == now)) mTarget = clamp(now);
        if (mTarget) {
            const Point left = *mTarget - now;
            const bool there = left.length() < 0.5f;
            // Covers a fifth of the way left each step, 100 becoming 80 and then 64, and lands
            // exactly once less than half a point remains.
            place(there ? *mTarget : now + left * 0.2f);
            if (there) mTarget.reset();
            mSpeed = {};
        } else if (mSpeed.length() > 0.1f) {
            // A speed of 10 glides on for nearly 190 points, unless it passes a limit, from where
            // the next step turns back.
            mSpeed = mSpeed * 0.95f;
            place(now + mSpeed);
        }
    }
    mStepStart = offset();
}
