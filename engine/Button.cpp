#include "engine/Button.h"

#include "engine/Engine.h"

Button::Button(const std::string& picture, Size size, const std::string& caption)
    : mCaption(make<Label>(caption, 28.f)) {
    setAnchor({0.5, 0.5});
    mCaption->setAlign(Align::Middle, Align::Middle);
    add(mCaption);
    setPicture(picture);
    if (size == Size{} && mPicture) size = mPicture->originalSize();
    setSize(size);

    setTouch({.began =
                  [this](const Touch& touch) {
                      if (!containsWindow(touch.at)) return Claim::Ignore;
                      if (mFinger || !mEnabled) return Claim::Take;
                      mFinger = touch.finger;
                      press(true);
                      fire(TOUCH_DOWN);
                      return Claim::Take;
                  },
              .moved =
                  [this](const Touch& touch) {
                      if (mFinger == touch.finger) press(containsWindow(touch.at));
                  },
              .ended =
                  [this](const Touch& touch) {
                      end(touch, containsWindow(touch.at) ? RELEASE_INSIDE : RELEASE_OUTSIDE);
                  },
              .cancelled = [this](const Touch& touch) { end(touch, TOUCH_CANCEL); }});
}

void Button::onEvent(int events, Callback callback) {
    mEvents = events;
    mCallback = std::move(callback);
}

void Button::onClick(std::function<void()> callback) {
    onEvent(RELEASE_INSIDE, [callback = std::move(callback)](Button&, ControlEvent) { callback(); });
}

void Button::setEnabled(bool enabled) {
    mEnabled = enabled;
    if (mPicture) mPicture->setShade(enabled ? Shade::Normal : Shade::Grey);
    mCaption->setOpacity(enabled ? 255 : 160);
}

void Button::setPicture(const std::string& picture) {
    if (mPicture) mPicture->remove();
    mPicture = picture.empty() ? nullptr : make<NineSlice>(picture);
    if (mPicture) add(mPicture, -1);
    setEnabled(mEnabled);
    setSize(size());
}

void Button::setSize(Size size) {
    Node::setSize(size);
    mCaption->setPosition(size.width / 2, size.height / 2);
    if (!mPicture) return;
    const float width = size.width - std::min(24.f, size.width / 8);
    mCaption->setMaxWidth(width);
    mCaption->setBox({width, 1}); // one line, in smaller letters when it is long
    mPicture->setSize(size);
    mPicture->setPosition(size.width / 2, size.height / 2);
}

void Button::end(const Touch& touch, ControlEvent event) {
    if (mFinger != touch.finger) return;
    mFinger.reset();
    press(false);
    if (!mEnabled) event = TOUCH_CANCEL;
    if (event == RELEASE_INSIDE && mEvents & event)
        engine().touches.drop([](const Node& taker) { return dynamic_cast<const Button*>(&taker); });
    fire(event);
}

void Button::fire(ControlEvent event) {
    if (!(mEvents & event)) return;
    const Callback call = mCallback; // it may put another in its place
    call(*this, event);
}

void Button::press(bool pressed) {
    if (pressed == mPressed) return;
    mPressed = pressed;
    mPressedChange = engine().scheduler.steps();
}

Transform Button::squash() const {
    // Counted in steps of the program, so that buttons answer in a paused game too.
    const float steps = float(engine().scheduler.steps() - mPressedChange);
    const float down = 0.1f, inward = mPressed ? down * std::min(steps / 3, 1.f)
                                               : down * std::exp(-steps / 5) * std::cos(steps * 0.6f);
    const float x = 1 + inward * 0.3f, y = 1 - inward;
    return {x, 0, 0, y, size().width / 2 * (1 - x), size().height / 2 * (1 - y)};
}

void Button::visit(Renderer& renderer, const Transform& parent, float opacity) {
    constexpr Color warmGrey{238, 228, 210};
    if (mPicture) mPicture->setColor(mEnabled ? color() : warmGrey);
    if (!mPressedChange) return Node::visit(renderer, parent, opacity);
    if (!mPressed && engine().scheduler.steps() - mPressedChange > 40) mPressedChange = 0;
    Node::visit(renderer, parent * transform() * squash() * transform().inverse(), opacity);
}
