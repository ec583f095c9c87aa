#pragma once
#include "engine/Label.h"
#include "engine/Sprite.h"

/// One line of text that the player types, with composed input. It takes taps by its rectangle, whatever its
/// opacity and whether its parts show or not.
class EditBox : public Node {
public:
    enum class Event { Begin, Change, End };

    EditBox(Size size, const std::string& background = "", float fontSize = 24);

    const std::string& text() const;
    /// Raises no event.
    void setText(const std::string& text);
    void setPlaceholder(const std::string& text);
    /// In characters; 0 = any.
    void setMaxLength(int characters);
    /// End comes with the return key or a touch elsewhere; none comes when the box is removed while editing.
    void onEvent(std::function<void(EditBox&, Event)> handler);
    Label& label();
};
