#pragma once
#include "engine/Label.h"
#include "engine/Sprite.h"

/// What happens to a control; the numbers stand in layouts. A layout lists the ones that call back.
enum ControlEvent {
    TOUCH_DOWN = 1,
    RELEASE_INSIDE = 32,
    RELEASE_OUTSIDE = 64,
    TOUCH_CANCEL = 128, ///< the finger went on to scroll, the button left the stage or was disabled meanwhile
};

/// A picture with a caption that gives way under the finger and springs back. Disabled, it is dimmed and
/// fires nothing, but still takes the touch, so that it does not reach what lies below.
///
/// Every TOUCH_DOWN is followed by exactly one of the other events. When one button acts, all others that are
/// held at that moment are cancelled, since it may change what they were there for.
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
    bool leadsBack = false; ///< a key may do the same

    void setSize(Size size) override;
    void visit(Renderer& renderer, const Transform& parent, float opacity) override;

private:
    void press(bool pressed);
    void end(const Touch& touch, ControlEvent event);
    void fire(ControlEvent event);
    /// How the button gives way now, in its own space.
    Transform squash() const;

    Ref<NineSlice> mPicture; ///< null for a clear button
    Ref<Label> mCaption;
    int mEvents = 0;
    Callback mCallback;
    bool mEnabled = true;
    std::optional<int> mFinger;  ///< the finger that has pressed it
    bool mPressed = false;       ///< the finger is on it now
    uint64_t mPressedChange = 0; ///< step in which the finger came or went; 0 once it has sprung back
};
