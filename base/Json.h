#pragma once
#include "base/Log.h"

#include <nlohmann/json.hpp>

using Json = nlohmann::json;

/// Records name each of their fields once:
///
///     struct Player {
///         int gold = field("gold");
///         std::string name = field("dis_name", "");
///         std::optional<int> rank = field("rank", std::nullopt);
///         std::vector<Tower> towers = field("towers");
///     };
///     Player player = read<Player>(json);
///
/// A missing field without a fallback throws and is named. Numbers may come as their decimal text; a map may
/// come as a list of maps; an empty list and an empty map stand for each other.

template <class T> T read(const Json& json);

namespace detail {
/// The object that the record being made reads from.
inline thread_local const Json* source = nullptr;

[[noreturn]] void wrongJson(const char* wanted, const Json& json);
double numberFrom(const Json& json);
int64_t integerFrom(const Json& json);
std::string textFrom(const Json& json);
const Json* findField(const char* name);

template <class T> struct Reader {
    static T from(const Json& json) {
        if constexpr (std::is_same_v<T, bool>) {
            return json.is_boolean() ? json.get<bool>() : numberFrom(json) != 0;
        } else if constexpr (std::is_integral_v<T>) {
            const int64_t number = integerFrom(json);
            if (!std::in_range<T>(number)) wrongJson("a smaller number", json);
            return T(number);
        } else if constexpr (std::is_floating_point_v<T>) {
            return T(numberFrom(json));
        } else if constexpr (std::is_enum_v<T>) {
            return T(read<std::underlying_type_t<T>>(json));
        } else {
            if (!json.is_object()) wrongJson("an object", json);
            const Json* outer = std::exchange(source, &json);
            struct Back {
                const Json* outer;
                ~Back() { source = outer; }
            } back{outer};
            return T();
        }
    }
};
template <> struct Reader<Json> {
    static Json from(const Json& json) { return json; }
};
template <> struct Reader<std::string> {
    static std::string from(const Json& json) { return textFrom(json); }
};
template <class T> struct Reader<std::optional<T>> {
    static std::optional<T> from(const Json& json) {
        if (json.is_null()) return {};
        return read<T>(json);
    }
};
template <class T> struct Reader<std::vector<T>> {
    static std::vector<T> from(const Json& json) {
        std::vector<T> list;
        if (!json.is_array() && !json.empty()) wrongJson("a list", json);
        for (const Json& item : json) list.push_back(read<T>(item));
        return list;
    }
};
template <class Key, class T> struct Reader<std::map<Key, T>> {
    static std::map<Key, T> from(const Json& json) {
        std::map<Key, T> map;
        if (json.is_array()) {
            for (const Json& part : json) map.merge(from(part));
        } else {
            if (!json.is_object()) wrongJson("a map", json);
            for (const auto& [key, value] : json.items()) map.emplace(read<Key>(Json(key)), read<T>(value));
        }
        return map;
    }
};

/// A field on its way into a member of any type.
struct Field {
    const char* name;
    const Json* value;
    template <class T> operator T() const {
        if (value) return read<T>(*value);
        throw std::runtime_error(text("no field \"", name, "\" in ", source->dump().substr(0, 200)));
    }
};
/// For members of type Json, which would else take the field for a text.
inline void to_json(Json& json, const Field& field) { json = field.operator Json(); }

/// A field that may be missing, on its way into an optional member.
struct OptionalField {
    const Json* value;
    template <class T> operator std::optional<T>() const {
        return value ? read<std::optional<T>>(*value) : std::nullopt;
    }
};
}

inline detail::Field field(const char* name) { return {name, detail::findField(name)}; }

inline detail::OptionalField field(const char* name, std::nullopt_t) { return {detail::findField(name)}; }

/// The fallback stands in for a missing field.
template <class T> T field(const char* name, T fallback) {
    const Json* value = detail::findField(name);
    return value ? read<T>(*value) : fallback;
}
inline std::string field(const char* name, const char* fallback) {
    return field(name, std::string(fallback));
}

/// Makes a number, text, list, map or record from JSON; throws when it does not fit.
template <class T> T read(const Json& json) { return detail::Reader<T>::from(json); }

/// The value that the text holds; nothing when the text is broken.
std::optional<Json> parseJson(std::string_view text);
