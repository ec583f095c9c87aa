/*
 * Writes a text as a quoted JSON string: runs of plain characters are copied whole, and the
 * character that ends a run is escaped.
 */
#include "server/Record.h"

void writeJson(std::string& out, std::string_view text) {
    // Compared as unsigned, so the bytes of UTF-8 letters from 0x80 on count as plain.
    const auto isPlain = [](char c) { return uint8_t(c) >= ' ' && c != '"' && c != '\\'; };
    out += '"';
    for (auto at = text.begin();; ++at) {
        const auto special = std::find_if_not(at, text.end(), isPlain);
        out.append(at, special);
        if (special == text.end()) break;
        at = special;
        if (*at == '"' || *at == '\\')
            (out += '\\') += *at;
        else
            (out += "\\u00") += {"0123456789abcdef"[*at >> 4], "0123456789abcdef"[*at & 15]};
    }
    out += '"';
}
