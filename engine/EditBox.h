#pragma once
#include "engine/Label.h"
#include "engine/Shapes.h"
#include "engine/Sprite.h"
#include "engine/Window.h"

/// One line of text that the player types, with composed input. It takes taps by its rectangle, whatever its
/// opacity; its own parts are no children, so a screen may hide all of these and draw the text itself.
class EditBox : public Node {
public:
    enum class Event { Begin, Change, End };

    explicit EditBox(Size size, const std::string& background = "", float fontSize = 24);

    const std::string& text() const { return mText; }
    /// Raises no event.
    void setText(const std::string& text);
    void setPlaceholder(const std::string& text);
    /// In characters; 0 = any.
    void setMaxLength(int characters) { mMaxLength = characters; }
    /// End comes with the return key or a touch elsewhere; none comes when the box is removed while editing.
    void onEvent(std::function<void(EditBox&, Event)> handler) { mOnEvent = std::move(handler); }
    Label& label() { return *mLabel; }

    void setSize(Size size) override;

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    void begin();
    void end();
    void finish();
    void type(const std::string& text);
    void eraseLast();
    void select(bool all);
    void raise(Event event);
    void show();
    bool editing() const { return bool(mOutside); }

    Ref<NineSlice> mBackground;
    Ref<Label> mLabel, mPlaceholder;
    Ref<ColorLayer> mCursor, mSelection; ///< the latter shows while all text is selected
    Ref<ClipNode> mWindow;               ///< onto the label and the cursor
    Ref<Node> mOutside;                  ///< on top of the scene while editing, to see touches elsewhere
    TextInput mInput;
    std::string mText, mComposed;
    int mMaxLength = 0;
    std::function<void(EditBox&, Event)> mOnEvent;
};
