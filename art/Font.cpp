#include "art/Font.h"

#include "base/Text.h"

#include <ft2build.h>
#include FT_FREETYPE_H

namespace {
size_t numberAt(const std::string& bytes, size_t at, size_t length) {
    size_t value = 0;
    for (size_t i = 0; i < length; ++i) value = value << 8 | uint8_t(bytes.at(at + i));
    return value;
}

void putNumber(std::string& bytes, size_t at, size_t value) {
    for (size_t i = 4; i-- > 0; value >>= 8) bytes.at(at + i) = char(value & 255);
}

/// Its place in the collection.
size_t indexOf(const std::string& collection, const std::string& family) {
    FT_Library library;
    FT_Init_FreeType(&library);
    const size_t count = numberAt(collection, 8, 4);
    size_t found = count;
    for (size_t i = 0; i < count && found == count; ++i) {
        FT_Face face;
        if (FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(collection.data()),
                               FT_Long(collection.size()), FT_Long(i), &face))
            continue;
        if (face->family_name == family) found = i;
        FT_Done_Face(face);
    }
    FT_Done_FreeType(library);
    if (found == count) throw std::runtime_error(text("no font ", family));
    return found;
}
}

std::string fontFrom(const std::string& collection, const std::string& family) {
    // A header of 12 bytes, then 16 for each table: name, check sum, place and length. Only the places
    // change.
    const size_t header = numberAt(collection, 12 + 4 * indexOf(collection, family), 4);
    const size_t tables = numberAt(collection, header + 4, 2);
    std::string font = collection.substr(header, 12 + 16 * tables);
    for (size_t i = 0; i < tables; ++i) {
        const size_t entry = 12 + 16 * i, place = numberAt(font, entry + 8, 4),
                     length = numberAt(font, entry + 12, 4);
        putNumber(font, entry + 8, font.size());
        font += collection.substr(place, length);
        font.resize((font.size() + 3) & ~size_t(3));
    }
    return font;
}
