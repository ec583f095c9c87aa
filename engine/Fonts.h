#pragma once
#include "engine/Frames.h"

class Renderer;
struct Font;

/// One character of a font at one size, drawn for two pixels a point. Lengths are points from the pen's place
/// on the base line.
struct Glyph {
    char32_t code;
    float advance = 0;
    float outline = 0;    ///< width; 0 is the character itself
    Ref<Texture> texture; ///< null until it is first drawn, and for blanks
    Rect box;
    bool drawn = false;
};

/// The fonts of the program, and what was drawn of them.
class Fonts {
public:
    Fonts();
    ~Fonts();

    /// A font file found along the search paths; any other name, or a missing file, means the system's font.
    Font& font(const std::string& name);
    /// Whether it has all characters of a text.
    bool covers(const Font& font, std::u32string_view text) const;
    float ascent(const Font& font, float size) const;
    float lineHeight(const Font& font, float size) const;
    /// Good for the life of the program.
    Glyph& glyph(Font& font, float size, char32_t code, float outline = 0);
    /// Makes the texture of a glyph, unless that has been done.
    void draw(Font& font, float size, Glyph& glyph);

private:
    struct Library;
    std::unique_ptr<Library> mLibrary;
    std::map<std::string, std::unique_ptr<Font>> mFonts;
};
