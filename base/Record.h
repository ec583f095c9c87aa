#pragma once
#include "base/Log.h"

#include <nlohmann/json_fwd.hpp>

namespace detail {
template <class T, class = void> struct Serializer;
}
/// A value of JSON. Whoever takes a number or a text out of it, with get() and value() too, does so by
/// read().
using Json = nlohmann::basic_json<std::map, std::vector, std::string, bool, int64_t, uint64_t, double,
                                  std::allocator, detail::Serializer>;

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
/// A missing field without a fallback throws and is named; null counts as missing. Numbers may come as their
/// decimal text; a map may come as a list of maps; an empty list and an empty map stand for each other.

template <class T> T read(const Json& json);

namespace detail {
/// The object that the record being made reads from.
inline thread_local const Json* source = nullptr;

[[noreturn]] void wrongJson(const char* wanted, const Json& json);
[[noreturn]] void noField(const char* name);
bool isNull(const Json& json);
bool isObject(const Json& json);
bool truthFrom(const Json& json);
double numberFrom(const Json& json);
int64_t integerFrom(const Json& json);
std::string textFrom(const Json& json);
const Json* findField(const char* name);
/// Throws unless it is a list.
size_t countItems(const Json& json);
const Json& itemAt(const Json& list, size_t index);
/// Calls for each entry of a map, or of a list of maps. The key is a text.
void eachEntry(const Json& json, const std::function<void(const Json& key, const Json& value)>& call);

template <class T> struct Reader {
    static T from(const Json& json) {
        if constexpr (std::is_same_v<T, bool>) {
            return truthFrom(json);
        } else if constexpr (std::is_integral_v<T>) {
            const int64_t number = integerFrom(json);
            if (!std::in_range<T>(number)) wrongJson("a smaller number", json);
            return T(number);
        } else if constexpr (std::is_floating_point_v<T>) {
            return T(numberFrom(json));
        } else if constexpr (std::is_enum_v<T>) {
            return T(read<std::underlying_type_t<T>>(json));
        } else {
            if (!isObject(json)) wrongJson("an object", json);
            const Json* outer = std::exchange(source, &json);
            struct Back {
                const Json* outer;
                ~Back() { source = outer; }
            } back{outer};
            return T();
        }
    }
};
template <> struct Reader<Json> { static Json from(const Json& json); };
template <> struct Reader<std::string> {
    static std::string from(const Json& json) { return textFrom(json); }
};
template <class T> struct Reader<std::optional<T>> {
    static std::optional<T> from(const Json& json) {
        if (isNull(json)) return {};
        return read<T>(json);
    }
};
template <class T> struct Reader<std::vector<T>> {
    static std::vector<T> from(const Json& json) {
        std::vector<T> list;
        const size_t count = countItems(json);
        list.reserve(count);
        for (size_t i = 0; i < count; ++i) list.push_back(read<T>(itemAt(json, i)));
        return list;
    }
};
template <class Key, class T> struct Reader<std::map<Key, T>> {
    static std::map<Key, T> from(const Json& json) {
        std::map<Key, T> map;
        eachEntry(json,
                  [&](const Json& key, const Json& value) { map.emplace(read<Key>(key), read<T>(value)); });
        return map;
    }
};

/// A field on its way into a member of any type.
struct Field {
    const char* name;
    const Json* value;
    template <class T> operator T() const {
        if (value) return read<T>(*value);
        noField(name);
    }
};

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

/// An empty map: a record that is read from it has all its fallbacks.
const Json& noFields();
