#pragma once
#include "engine/Label.h"
#include "engine/Sprite.h"

/// What happens to a control; the numbers stand in layouts. A layout lists the ones that call back.
enum ControlEvent {
    TOUCH_DOWN = 1,
    RELEASE_INSIDE = 32,
    RELEASE_OUTSIDE = 64,
    TOUCH_CANCEL = 128,
};

/// A picture with a caption that presses back when pressed. Disabled, it is dimmed and fires nothing, but
/// still takes the touch, so that it does not reach what lies below.
class Button : public Node {
public:
    using Callback = std::function<void(Button&, ControlEvent)>;

    /// A nine-slice of the given size; an empty picture makes a clear button.
    explicit Button(const std::string& picture = "", Size size = {}, const std::string& caption = "");

    /// Called for the events in this sum of ControlEvent numbers; takes the place of the callback before.
    void onEvent(int events, Callback callback);
    void onClick(std::function<void()> callback);

    void setEnabled(bool enabled);
    bool enabled() const { return mEnabled; }
    void setPicture(const std::string& picture);
    Label& caption() { return *mCaption; }

    void setSize(Size size) override;

private:
    void fire(ControlEvent event);

    Ref<NineSlice> mPicture;
    Ref<Label> mCaption;
    int mEvents = 0;
    Callback mCallback;
    bool mEnabled = true;
};
