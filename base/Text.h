#pragma once
#include "base/Std.h"

namespace detail {
void append(std::string& out, double number);
template <class T> void append(std::string& out, const T& part) {
    if constexpr (std::is_same_v<T, bool>)
        out += part ? "true" : "false";
    else if constexpr (std::is_same_v<T, char>)
        out += part;
    else if constexpr (std::is_integral_v<T>)
        out += std::to_string(part);
    else if constexpr (std::is_arithmetic_v<T>)
        append(out, double(part));
    else
        out += part;
}
}

/// Joins texts and numbers: text("tollgate/", 7, "road.json"). Whole numbers have no decimal point.
template <class... Parts> std::string text(const Parts&... parts) {
    std::string out;
    (detail::append(out, parts), ...);
    return out;
}

/// The number with at least `digits` digits, zeros in front: padded(7, 3) is "007".
std::string padded(long long number, int digits);

/// The pieces between the separators; empty ones are kept.
std::vector<std::string> splitAll(std::string_view text, char separator);

/// The pieces that a separator follows, as lists in table cells are written; the rest is dropped.
std::vector<std::string> splitList(std::string_view text, char separator = ';');

/// The number that the text holds, blanks around it allowed; nothing if it holds anything else.
/// Understands a sign, a fraction, an exponent, and hexadecimal after 0x.
std::optional<double> toNumber(std::string_view text);

/// The line, from 1 on, in which this byte stands.
int lineAt(std::string_view text, size_t at);

/// Length in bytes of the UTF-8 character that begins at this byte; 1 for a broken one.
size_t characterLength(std::string_view text, size_t at);

/// The characters of a UTF-8 text as code points; broken bytes become U+FFFD.
std::u32string decodeUtf8(std::string_view text);
