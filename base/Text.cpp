/*
 * Turns numbers into text, and text into pieces, numbers or code points. Nothing is kept between
 * calls. Bad input throws nothing here: toNumber answers with an empty result, and broken UTF-8
 * counts as one byte and becomes U+FFFD.
 */
#include "base/Text.h"

#include <charconv>

void detail::append(std::string& out, double number) {
    char digits[32];
    // The format drops zeros at the end, so 3.0 gives "3" and 0.1 + 0.2 gives "0.3". A sign, 14
    // digits, a point and an exponent such as e-308 need 21 characters, so 32 are enough.
    out.append(digits, size_t(snprintf(digits, sizeof digits, "%.14g", number)));
}

std::string padded(long long number, int digits) {
    char out[32];
    return {out, size_t(snprintf(out, sizeof out, "%0*lld", digits, number))};
}

std::vector<std::string> splitAll(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    for (size_t from = 0;;) {
        const size_t to = text.find(separator, from);
        // Without a further separator the length is far too big, and substr cuts it to the rest.
        // After a separator at the very end this adds an empty piece.
        pieces.emplace_back(text.substr(from, to - from));
        if (to == text.npos) return pieces;
        from = to + 1;
    }
}

std::vector<std::string> splitList(std::string_view text, char separator) {
    std::vector<std::string> pieces = splitAll(text, separator);
    // There is always a last piece to drop, as even an empty text gives one: "a;b;" leaves a and
    // b, but "a;b" only a.
    pieces.pop_back();
    return pieces;
}

std::optional<double> toNumber(std::string_view text) {
    const std::string_view blanks = " \t\r\n\f\v";
    const size_t from = text.find_first_not_of(blanks);
    if (from == text.npos) return {};
    text = text.substr(from, text.find_last_not_of(blanks) + 1 - from);

    const bool negative = text[0] == '-';
    if (negative || text[0] == '+') text.remove_prefix(1);
    // from_chars would take a minus of its own, so a second sign as in "+-5" is refused here.
    if (text.empty() || text[0] == '-' || text[0] == '+') return {};

    const char* end = text.data() + text.size();
    double number = 0;
    std::from_chars_result result;
    if (text.size() > 2 && text[0] == '0' && (text[1] == 'x' || text[1] == 'X')) {
        // from_chars does not know the prefix, so it begins behind it: "0x10" is 16.
        result = std::from_chars(text.data() + 2, end, number, std::chars_format::hex);
    } else {
        if (text[0] != '.' && (text[0] < '0' || text[0] > '9')) return {}; // "inf" and "nan" are texts
        result = std::from_chars(text.data(), end, number);
    }
    if (result.ec != std::errc() || result.ptr != end) return {};
    return negative ? -number : number;
}

int lineAt(std::string_view text, size_t at) {
    const std::string_view before = text.substr(0, at);
    return 1 + int(std::count(before.begin(), before.end(), '\n'));
}

size_t characterLength(std::string_view text, size_t at) {
    const auto lead = uint8_t(text[at]);
    const size_t length = lead < 0xC2 || lead > 0xF4 ? 1 : lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    if (length == 1 || at + length > text.size()) return 1;
    for (size_t i = 1; i < length; ++i)
        if ((uint8_t(text[at + i]) & 0xC0) != 0x80) return 1;
    // Some are longer than need be, half of a UTF-16 pair, or beyond the last character.
    const auto next = uint8_t(text[at + 1]);
    const bool isNone = (lead == 0xE0 && next < 0xA0) || (lead == 0xED && next >= 0xA0)
                        || (lead == 0xF0 && next < 0x90) || (lead == 0xF4 && next >= 0x90);
    return isNone ? 1 : length;
}

std::u32string decodeUtf8(std::string_view text) {
    std::u32string out;
    out.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const size_t length = characterLength(text, i);
        char32_t code = uint8_t(text[i]);
        if (length == 1 && code >= 0x80) code = 0xFFFD;
        // Keeps the lead byte's own bits: 0x0F for three bytes, so E9 87 91 becomes U+91D1.
        if (length > 1) code &= 0x7Fu >> length;
        for (size_t k = 1; k < length; ++k) code = code << 6 | (uint8_t(text[i + k]) & 0x3F);
        out += code;
        i += length;
    }
    return out;
}
