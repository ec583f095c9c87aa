#pragma once
#include "engine/Node.h"
#include "engine/Renderer.h"

enum class Align : uint8_t { Start, Middle, End }; ///< left, centre, right; top, middle, bottom

/// Text, shown as given: no markup, no format signs. Its size is right as soon as the text is set.
class Label : public Node {
public:
    static constexpr const char* FONT = "font/JYT.TTF";
    explicit Label(std::string text = "", float fontSize = 20, std::string font = FONT);

    const std::string& text() const { return mText; }
    void setText(std::string text);
    /// A file found along the search paths; any other name means the system's font.
    void setFont(std::string font, float size);
    float fontSize() const { return mFontSize; }
    void setOutline(Color color, float width);

    /// Lines no longer than this, broken between any two characters; 0 = only where the text breaks.
    void setMaxWidth(float width);
    /// A box of fixed size in which the text is aligned; a size of 0 follows the text.
    void setBox(Size box);
    void setAlign(Align horizontal, Align vertical = Align::Middle);

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    void layOut();

    struct Glyph;
    std::string mText, mFont;
    float mFontSize, mMaxWidth = 0, mOutlineWidth = 0;
    Color mOutline = BLACK;
    Size mBox;
    Align mHorizontal = Align::Start, mVertical = Align::Middle;
    std::vector<Glyph> mGlyphs;
};
