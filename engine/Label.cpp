/*
 * Breaks a text into lines, chooses its size, places its glyphs and draws them. Each setter stores
 * its values and runs layOut, which asks lines for the rows; lines splits the text into paragraphs
 * and has wrap break them. Those rows are views into the decoded text that layOut holds, so they
 * must not be kept beyond it. wrap, lines and fit measure with mShownSize, which layOut therefore
 * sets before it calls them. draw reads what layOut left in mPlaced and breaks no lines itself.
 */
#include "engine/Label.h"

#include "base/Text.h"
#include "engine/Engine.h"

namespace {
/// Smaller text cannot be read at arm's length.
constexpr float SMALLEST = 20;

// Digits, ASCII punctuation and Cyrillic letters count as well. A space does not, so a line may
// break on either side of it.
bool isLatin(char32_t code) { return code > ' ' && code < 0x2E80; }

/// Latin words stay whole, and Chinese marks stay with what they close or open.
bool belongTogether(char32_t one, char32_t next) {
    constexpr std::u32string_view CLOSING = U"，。、！？：；）》】」』”’…％", OPENING = U"（《【「『“‘";
    return (isLatin(one) && isLatin(next)) || CLOSING.find(next) != CLOSING.npos
           || OPENING.find(one) != OPENING.npos;
}

/// Whether a Latin word goes on in the next line.
bool breakWord(const std::vector<std::u32string_view>& lines) {
    return std::ranges::adjacent_find(lines,
                                      [](std::u32string_view one, std::u32string_view next) {
                                          // Both lines are views into one text, so they touch when
                                          // nothing was left out between them. "ab cd" broken at
                                          // its space does not touch, as wrap drops the space.
                                          const bool together = !one.empty() && !next.empty()
                                                                && one.data() + one.size() == next.data();
                                          return together && isLatin(one.back()) && isLatin(next.front());
                                      })
           != lines.end();
}
}

Label::Label(std::string text, float fontSize, const std::string& font)
    : mText(std::move(text)), mFont(&engine().fonts.font(font)), mFontSize(fontSize) {
    setAnchor({0.5f, 0.5f});
    setDrawing(true);
    layOut();
}

void Label::setText(std::string text) {
    if (text == mText) return;
    mText = std::move(text);
    layOut();
}

void Label::setFont(const std::string& font, float size) {
    mFont = &engine().fonts.font(font);
    mFontSize = size;
    layOut();
}

void Label::setOutline(Color color, float width) {
    mOutline = color;
    mOutlineWidth = width;
    // Line widths leave the outline out, but mPlaced needs glyphs made for the new width.
    layOut();
}

void Label::setMaxWidth(float width) {
    mMaxWidth = width;
    layOut();
}

void Label::setBox(Size box) {
    mBox = box;
    layOut();
}

void Label::setAlign(Align horizontal, Align vertical) {
    mHorizontal = horizontal;
    mVertical = vertical;
    layOut();
}

Label::Lines Label::wrap(std::u32string_view text, float most) const {
    const auto insideWord = [&](size_t i) { return i > 0 && belongTogether(text[i - 1], text[i]); };
    Lines lines;
    for (size_t start = 0;;) {
        size_t end = start, word = start; // the line may also end before the word
        float width = 0;
        for (; end < text.size(); ++end) {
            width += engine().fonts.glyph(*mFont, mShownSize, text[end]).advance;
            if (!insideWord(end)) word = end;
            // The first character is taken even when it is too wide, or the loop would never get
            // on.
            if (most > 0 && width > most && end > start) break;
        }
        if (end == text.size()) return lines.push_back(text.substr(start)), lines;
        // Without a place to break, `word` is still at `start`, and the line is cut between two
        // characters.
        if (word > start) end = word;
        // "aa bb" that overflows at its last letter breaks before "bb": the line is "aa", and the
        // space belongs to neither line.
        lines.push_back(text.substr(start, end - start - (text[end - 1] == ' ')));
        start = end + (text[end] == ' ');
    }
}

Label::Lines Label::lines(std::u32string_view text) const {
    constexpr size_t TORN_OFF = 4; // characters: a last line with fewer gets some of those before it
    Lines all;
    for (size_t start = 0, end = 0; end != text.npos; start = end + 1) {
        end = text.find('\n', start);
        const std::u32string_view paragraph = text.substr(start, end - start);
        Lines wrapped = wrap(paragraph, mMaxWidth);
        // At size 20, with a width of 100 and marks 20 wide, eleven marks give lines of 5, 5 and
        // 1. At 80 they become 4, 4 and 3; at 60 there would be a fourth line, so 80 stays.
        for (float most = mMaxWidth - mShownSize;
             most > 0 && wrapped.size() > 1 && wrapped.back().size() < TORN_OFF; most -= mShownSize) {
            Lines narrower = wrap(paragraph, most);
            if (narrower.size() > wrapped.size() || breakWord(narrower)) break;
            wrapped = std::move(narrower);
        }
        all.insert(all.end(), wrapped.begin(), wrapped.end());
    }
    return all;
}

/// Whether these lines stay in the box, and no word had to be broken for it.
bool Label::fit(const Lines& lines) const {
    const float height = engine().fonts.lineHeight(*mFont, mShownSize) * float(lines.size());
    return !(mBox.height > 0 && lines.size() > 1 && height > mBox.height) && !breakWord(lines);
}

void Label::layOut() {
    Fonts& fonts = engine().fonts;
    const std::u32string characters = decodeUtf8(mText);
    // Starts from the wanted size again, so that text once made smaller grows back when it gets
    // shorter.
    mShownSize = mFontSize;
    auto all = lines(characters);
    while (mBox.width > 0 && mShownSize > SMALLEST && !fit(all)) {
        mShownSize = std::max(mShownSize - 1, SMALLEST);
        all = lines(characters);
    }
    const float lineHeight = fonts.lineHeight(*mFont, mShownSize);

    mPlaced.clear();
    std::vector<std::pair<size_t, float>> ends; // of each line: its last glyph and its width
    // An empty text still has one row, but takes no height.
    Size measured{0, mText.empty() ? 0 : lineHeight * float(all.size())};
    for (size_t row = 0; row < all.size(); ++row) {
        float x = 0;
        for (const char32_t code : all[row]) {
            Glyph& glyph = fonts.glyph(*mFont, mShownSize, code);
            Glyph* outline =
                mOutlineWidth > 0 ? &fonts.glyph(*mFont, mShownSize, code, mOutlineWidth) : nullptr;
            mPlaced.push_back({&glyph, outline, {x, -float(row) * lineHeight}});
            x += glyph.advance;
        }
        ends.emplace_back(mPlaced.size(), x);
        measured.width = std::max(measured.width, x);
    }

    const Size box{mBox.width > 0 ? mBox.width : measured.width,
                   mBox.height > 0 ? mBox.height : measured.height};
    const auto share = [](Align align) { return float(align) / 2; };
    // In a box 100 high, text 40 high begins at 100 for Start, at 70 for Middle and at 40 for End.
    const float top = box.height - (box.height - measured.height) * share(mVertical);
    const float firstLine = top - fonts.ascent(*mFont, mShownSize);
    size_t i = 0;
    for (const auto& [end, width] : ends)
        for (; i < end; ++i)
            mPlaced[i].pen = mPlaced[i].pen + Point{(box.width - width) * share(mHorizontal), firstLine};
    setSize(box);
}

void Label::draw(Renderer& renderer, const Transform& world, Color color) {
    const Rect shown = world.inverse()(renderer.shown());
    const auto put = [&](Glyph* glyph, Point pen, Color ink) {
        // A long text is mostly out of sight; its glyphs are made when they come into view.
        if (pen.y > shown.top() + mShownSize || pen.y < shown.y - mShownSize * 2) return;
        engine().fonts.draw(*mFont, mShownSize, *glyph);
        if (!glyph->texture) return;
        const Rect& box = glyph->box;
        renderer.quad(*glyph->texture, {0, 0, 1, 1}, world,
                      {pen.x + box.x, pen.y + box.y, box.width, box.height}, ink);
    };
    // All outlines go first, or the outline of a glyph would cover its neighbour.
    if (mOutlineWidth > 0) {
        const Color ink{mOutline.r, mOutline.g, mOutline.b, uint8_t(mOutline.a * color.a / 255)};
        for (const Placed& placed : mPlaced) put(placed.outline, placed.pen, ink);
    }
    for (const Placed& placed : mPlaced) put(placed.glyph, placed.pen, color);
}
