#include "engine/Fonts.h"

#include "base/Log.h"
#include "engine/Engine.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace {
constexpr int PAGE = 1024;
constexpr float DENSITY = 2; ///< pixels a point
constexpr const char* SYSTEM_FONT = "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc";
constexpr std::string_view SYSTEM_FAMILY = "Noto Sans CJK SC";
}

struct Fonts::Library {
    FT_Library handle = nullptr;
    FT_Stroker stroker = nullptr;
};

struct Font {
    FT_Face face = nullptr;
    std::unordered_map<uint64_t, Glyph> glyphs;
    ~Font() { FT_Done_Face(face); }
};

Fonts::Fonts() : mLibrary(std::make_unique<Library>()) {
    if (FT_Init_FreeType(&mLibrary->handle)) throw std::runtime_error("no fonts");
    FT_Stroker_New(mLibrary->handle, &mLibrary->stroker);
}

Fonts::~Fonts() {
    mFonts.clear();
    FT_Stroker_Done(mLibrary->stroker);
    FT_Done_FreeType(mLibrary->handle);
}

Font& Fonts::font(const std::string& name) {
    const std::string found = engine().files.find(name);
    const std::string path = found.empty() ? SYSTEM_FONT : found;
    std::unique_ptr<Font>& font = mFonts[path];
    if (font) return *font;

    font = std::make_unique<Font>();
    // A collection holds one face for each language area.
    for (FT_Long index = 0, count = 1; index < count; ++index) {
        FT_Face face = nullptr;
        if (FT_New_Face(mLibrary->handle, path.c_str(), index, &face)) break;
        count = face->num_faces;
        const bool wanted = index == 0 || SYSTEM_FAMILY == face->family_name;
        if (wanted) std::swap(font->face, face);
        if (face) FT_Done_Face(face);
    }
    if (!font->face) throw std::runtime_error("no font " + path);
    return *font;
}

namespace {
float units(const Font& font, long length, float size) {
    return float(length) * size / float(font.face->units_per_EM);
}
}

float Fonts::ascent(const Font& font, float size) const {
    // So that Chinese characters, and capitals nearly so, stand in the middle of their line.
    return lineHeight(font, size) / 2 + size * 0.38f;
}

float Fonts::lineHeight(const Font& font, float size) const {
    return units(font, font.face->ascender - font.face->descender, size);
}

Glyph& Fonts::glyph(Font& font, float size, char32_t code, float outline) {
    const auto key = uint64_t(code) << 32 | uint64_t(size * 8) << 12 | uint64_t(outline * 16);
    const auto [place, isNew] = font.glyphs.try_emplace(key);
    Glyph& glyph = place->second;
    if (isNew) {
        glyph.code = code;
        glyph.outline = outline;
        FT_Fixed advance = 0;
        FT_Get_Advance(font.face, FT_Get_Char_Index(font.face, code), FT_LOAD_NO_SCALE, &advance);
        glyph.advance = units(font, advance, size);
    }
    return glyph;
}

std::pair<Fonts::Page*, Point> Fonts::place(int width, int height) {
    if (!mPages.empty()) {
        Page& page = mPages.back();
        if (page.x + width + 1 > PAGE) page.x = 1, page.y += page.rowHeight + 1, page.rowHeight = 0;
    }
    if (mPages.empty() || mPages.back().y + height + 1 > PAGE) mPages.push_back({make<Texture>(PAGE, PAGE)});
    Page& page = mPages.back();
    const Point at{float(page.x), float(page.y)};
    page.x += width + 1;
    page.rowHeight = std::max(page.rowHeight, height);
    return {&page, at};
}

void Fonts::draw(Font& font, float size, Glyph& glyph) {
    if (std::exchange(glyph.drawn, true)) return;
    FT_Set_Char_Size(font.face, 0, FT_F26Dot6(size * DENSITY * 64), 72, 72);
    FT_Glyph shape;
    if (FT_Load_Char(font.face, glyph.code, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)
        || FT_Get_Glyph(font.face->glyph, &shape))
        return;
    if (glyph.outline > 0) {
        FT_Stroker_Set(mLibrary->stroker, FT_Fixed(glyph.outline * DENSITY * 64), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&shape, mLibrary->stroker, false, true);
    }
    if (!FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = drawn->bitmap;
        const int width = int(bitmap.width), height = int(bitmap.rows);
        if (width > 0 && height > 0 && width < PAGE - 2 && height < PAGE - 2) {
            const auto [page, at] = place(width, height);
            page->texture->write(int(at.x), int(at.y), width, height, bitmap.buffer, bitmap.pitch);
            glyph.texture = page->texture;
            glyph.part = {at.x / PAGE, at.y / PAGE, float(width) / PAGE, float(height) / PAGE};
            glyph.box = {float(drawn->left) / DENSITY, float(drawn->top - height) / DENSITY,
                         float(width) / DENSITY, float(height) / DENSITY};
        }
    }
    FT_Done_Glyph(shape);
}
