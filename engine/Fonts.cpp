/*
 * Turns characters into textures for text, with FreeType. A name leads to a Font, and a character,
 * size and outline in it lead to a Glyph, which at first knows its advance alone, so that text can
 * be measured without being rendered. The texture comes later, from draw, once a glyph. Every face
 * belongs to a single FreeType library that is opened on first use. Fonts and glyphs are kept once
 * made, so references to them stay good while others are added.
 */
#include "engine/Fonts.h"

#include "base/Log.h"
#include "base/Require.h"
#include "engine/Engine.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace {
constexpr float DENSITY = 2; ///< pixels a point
constexpr const char* SYSTEM_FONT = "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc";
constexpr std::string_view SYSTEM_FAMILY = "Noto Sans CJK SC";
}

struct Font {
    FT_Face face = nullptr;
    std::unordered_map<uint64_t, Glyph> glyphs;
    // Gives back one reference. The system's face may be shared by several fonts and outlives each
    // of them.
    ~Font() { FT_Done_Face(face); }
};

namespace {
/// Null when the file cannot be read.
FT_Face openFace(FT_Library library, const std::string& path) {
    // Face 0 serves when no face is of the system's family, and a file with one face never enters
    // the loop. After a match the swap leaves the unwanted face in `next`, so the same line frees
    // it either way.
    FT_Face face = nullptr;
    if (FT_New_Face(library, path.c_str(), 0, &face)) return nullptr;
    // A collection holds one face for each language area.
    for (FT_Long index = 1; index < face->num_faces && SYSTEM_FAMILY != face->family_name; ++index) {
        FT_Face next = nullptr;
        if (FT_New_Face(library, path.c_str(), index, &next)) break;
        if (SYSTEM_FAMILY == next->family_name) std::swap(face, next);
        FT_Done_Face(next);
    }
    return face;
}

/// Open as long as the program runs.
FT_Library freeType() {
    static const FT_Library library = [] {
        FT_Library opened = nullptr;
        if (FT_Init_FreeType(&opened)) throw std::runtime_error("no fonts");
        return opened;
    }();
    return library;
}

/// Slow to open, so that is done once.
FT_Face systemFace() {
    static const FT_Face face = openFace(freeType(), SYSTEM_FONT);
    require(face, "no font ", SYSTEM_FONT);
    // One more reference for the Font that takes the face, because its destructor gives one back.
    // Without it, the first such font to go would close the face for the others.
    FT_Reference_Face(face);
    return face;
}
}

struct Fonts::Library {
    FT_Stroker stroker = nullptr;
    Library() { FT_Stroker_New(freeType(), &stroker); }
    ~Library() { FT_Stroker_Done(stroker); }
};

Fonts::Fonts() : mLibrary(std::make_unique<Library>()) {}
Fonts::~Fonts() = default;

Font& Fonts::font(const std::string& name) {
    // A missing one stands there by its name, and is not looked for again.
    if (const auto missing = mFonts.find(name); missing != mFonts.end()) return *missing->second;
    const std::string& path = engine().files.find(name);
    // Found fonts are kept by path, so two names that lead to one file share a Font and its
    // glyphs.
    std::unique_ptr<Font>& font = mFonts[path.empty() ? name : path];
    if (font) return *font;

    font = std::make_unique<Font>();
    if (!path.empty() && !(font->face = openFace(freeType(), path))) logLine("broken font", path);
    if (!font->face) font->face = systemFace();
    return *font;
}

namespace {
// From the font's own units to points: 500 units at size 24, with 1000 units to the em, are 12
// points.
float units(const Font& font, long length, float size) {
    return float(length) * size / float(font.face->units_per_EM);
}
}

bool Fonts::covers(const Font& font, std::u32string_view text) const {
    // Index 0 is FreeType's mark for a missing character. Line breaks are never drawn, so they
    // count as covered.
    return std::ranges::all_of(
        text, [&](char32_t code) { return code == '\n' || FT_Get_Char_Index(font.face, code) != 0; });
}

float Fonts::ascent(const Font& font, float size) const {
    // So that Chinese characters, and capitals nearly so, stand in the middle of their line.
    return lineHeight(font, size) / 2 + size * 0.38f;
}

float Fonts::lineHeight(const Font& font, float size) const {
    // The descender is negative below the base line, so subtracting it adds its depth.
    return units(font, font.face->ascender - font.face->descender, size);
}

Glyph& Fonts::glyph(Font& font, float size, char32_t code, float outline) {
    // The code fills the upper 32 bits, the size in eighths starts at bit 12 and the outline in
    // sixteenths lies below: size 24 with outline 1.5 gives 192 and 24. Outlines must stay under
    // 256 points, or they run into the size. Sizes that fall in the same eighth, as 24 and 24.05,
    // share a glyph.
    const auto key = uint64_t(code) << 32 | uint64_t(size * 8) << 12 | uint64_t(outline * 16);
    const auto [place, isNew] = font.glyphs.try_emplace(key);
    Glyph& glyph = place->second;
    if (isNew) {
        glyph.code = code;
        glyph.outline = outline;
        FT_Fixed advance = 0;
        // Unscaled, so the face needs no size set for measuring.
        FT_Get_Advance(font.face, FT_Get_Char_Index(font.face, code), FT_LOAD_NO_SCALE, &advance);
        glyph.advance = units(font, advance, size);
    }
    return glyph;
}

void Fonts::draw(Font& font, float size, Glyph& glyph) {
    // Marked before the work, so a character that fails is not tried again; its texture stays
    // null.
    if (std::exchange(glyph.drawn, true)) return;
    // Set for every glyph, since one face serves all sizes. FreeType counts in 64ths, and at 72
    // dots an inch a point is a pixel: size 24 becomes 48 pixels, or 3072.
    FT_Set_Char_Size(font.face, 0, FT_F26Dot6(size * DENSITY * 64), 72, 72);
    FT_Glyph shape;
    if (FT_Load_Char(font.face, glyph.code, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)
        || FT_Get_Glyph(font.face->glyph, &shape))
        return;
    if (glyph.outline > 0) {
        FT_Stroker_Set(mLibrary->stroker, FT_Fixed(glyph.outline * DENSITY * 64), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        // Takes the outer border alone and replaces the shape by it; filled, it covers the
        // character too, widened by the outline on every side.
        FT_Glyph_StrokeBorder(&shape, mLibrary->stroker, false, true);
    }
    // On success the bitmap replaces the shape, on failure the shape stays, so the one release at
    // the end fits both.
    if (!FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = drawn->bitmap;
        // A clear border makes the edges smooth wherever they lie between the pixels of the screen.
        const int width = int(bitmap.width) + 2, height = int(bitmap.rows) + 2;
        std::vector<uint8_t> ink(size_t(width * height));
        for (int y = 0; y < height - 2; ++y)
            std::copy_n(bitmap.buffer + y * bitmap.pitch, bitmap.width, &ink[size_t((y + 1) * width + 1)]);
        if (bitmap.rows > 0) {
            // The texture may ask for its pixels more than once, so the source keeps the ink. The
            // same value in all four channels is white multiplied by its alpha.
            glyph.texture = make<Texture>(width, height, [=, ink = std::move(ink)] {
                Picture pixels{width, height, {}};
                for (const uint8_t alpha : ink) pixels.pixels.insert(pixels.pixels.end(), 4, alpha);
                return pixels;
            });
            glyph.texture->setSharp();
        }
        // The border moves the lower left corner out by one pixel: with 30 rows and a top of 28,
        // the height is 32 and the lower edge 28 - 32 + 1 = -3 pixels, or -1.5 points.
        glyph.box = {float(drawn->left - 1) / DENSITY, float(drawn->top - height + 1) / DENSITY,
                     float(width) / DENSITY, float(height) / DENSITY};
    }
    FT_Done_Glyph(shape);
}
