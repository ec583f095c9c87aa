#pragma once
#include "base/Record.h"

#include <nlohmann/json.hpp>

/// For whoever builds JSON or looks into it. Records are read with Record.h alone, which compiles much
/// faster.

namespace detail {
template <class T, class> struct Serializer : nlohmann::adl_serializer<T> {};
template <class T>
requires std::is_arithmetic_v<T> || std::same_as<T, std::string>
struct Serializer<T, void> : nlohmann::adl_serializer<T> {
    static void from_json(const Json& json, T& value) { value = read<T>(json); }
};

/// For members of type Json, which would else take the field for a text.
inline void to_json(Json& json, const Field& field) { json = field.operator Json(); }
}

/// The value that the text holds; nothing when the text is broken.
std::optional<Json> parseJson(std::string_view text);
