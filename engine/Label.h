#pragma once
#include "engine/Fonts.h"
#include "engine/Node.h"
#include "engine/Renderer.h"

enum class Align : uint8_t { Start, Middle, End }; ///< left, centre, right; top, middle, bottom

/// Text, shown as given: no markup, no format signs. Its size is right as soon as the text is set.
class Label : public Node {
public:
    static constexpr const char* FONT = "font/JYT.TTF";
    explicit Label(std::string text = "", float fontSize = 20, const std::string& font = FONT);

    const std::string& text() const { return mText; }
    void setText(std::string text);
    /// A file found along the search paths; any other name means the system's font.
    void setFont(const std::string& font, float size);
    float fontSize() const { return mFontSize; }
    /// A width of 0 takes it away.
    void setOutline(Color color, float width);

    /// Lines no longer than this, broken between any two characters, Latin words whole where they fit; 0 =
    /// only where the text breaks.
    void setMaxWidth(float width);
    /// A box of fixed size in which the text is aligned; a width or height of 0 follows the text. In a box
    /// that is too narrow for a word, or too low for the lines, large text becomes smaller.
    void setBox(Size box);
    void setAlign(Align horizontal, Align vertical = Align::Middle);

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    void layOut();
    using Lines = std::vector<std::u32string_view>;
    /// Lines of a paragraph that are no wider than this.
    Lines wrap(std::u32string_view paragraph, float most) const;
    Lines lines(std::u32string_view text) const;
    bool fit(const Lines& lines) const;

    struct Placed {
        Glyph *glyph, *outline;
        Point pen;
    };
    std::string mText;
    Font* mFont;
    float mFontSize, mShownSize = mFontSize, mMaxWidth = 0, mOutlineWidth = 0;
    Color mOutline = BLACK;
    Size mBox;
    Align mHorizontal = Align::Start, mVertical = Align::Middle;
    std::vector<Placed> mPlaced;
};
