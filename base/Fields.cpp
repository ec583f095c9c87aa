#include "base/Fields.h"

namespace {
/// Characters that stand for themselves inside a JSON text.
constexpr auto PLAIN = [] {
    std::array<bool, 256> plain{};
    for (size_t c = ' '; c < plain.size(); ++c) plain[c] = c != '"' && c != '\\';
    return plain;
}();
}

void writeJson(std::string& out, std::string_view text) {
    out += '"';
    for (const char *at = text.begin(), *const end = text.end();;) {
        const char* const start = at;
        while (at != end && PLAIN[uint8_t(*at)]) ++at;
        out.append(start, at);
        if (at == end) break;
        const char special = *at++;
        if (special == '"' || special == '\\')
            (out += '\\') += special;
        else
            (out += "\\u00") += {"0123456789abcdef"[special >> 4], "0123456789abcdef"[special & 15]};
    }
    out += '"';
}
