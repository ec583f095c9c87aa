#pragma once
#include "base/Text.h"

/// The language that the player reads: a column of the text tables, "CN" or "EN".
inline std::string messageLanguage = "CN";
/// The one that the system speaks, or English.
const char* systemLanguage();

/// The text of a message key in that language, with the numbers that it tells of a rule or a row. A key
/// without a text comes back as it is, so a finished text may stand in its place.
std::string getMessage(std::string_view key);

/// The name of a character, of one of its steps, or of its pieces. No id has no name.
std::string getTowerName(std::string_view id);
/// A value of an objective as the player reads it: an id of a character becomes its name.
std::string getTowerNameByString(std::string_view value);

/// What a star or bonus objective asks for, with the parameters of its level filled in.
std::string getObjectiveText(std::string_view id, std::string_view prop1, std::string_view prop2);

/// How long ago a mail was sent: "5 min ago".
std::string getMailAge(int64_t seconds);

namespace detail {
std::string fillText(std::string_view pattern, const std::vector<std::string>& values);
}

/// Puts the values in the places of %d and %s, in their order: fillText(getMessage("HintTollgate"), 7).
/// Places without a value stay, and values without a place are dropped.
template <class... Values> std::string fillText(std::string_view pattern, const Values&... values) {
    return detail::fillText(pattern, {text(values)...});
}
