#pragma once
#include "base/Json.h"

#include <charconv>

/// Records that are both written and read name each of their fields once:
///
///     struct TeamEntry {
///         int pos = 0;
///         std::string id;
///         void fields(auto&& field) { field("pos", pos), field("id", id); }
///     };
///     std::string json = toJson(entry);
///     TeamEntry same = read<TeamEntry>(Json::parse(json)); // what is missing keeps its default
template <class T>
concept Record = requires(T& record) {
    record.fields([](const char*, auto&) {});
};

/// Others stand as a list of values: `auto values() { return std::tie(id, exp); }` is ["1B1S1T1",30].
template <class T>
concept ListRecord = requires(T& record) {
    record.values();
};

/// Appends a number, text, list, map, tuple or record as JSON text. Truths are 1 and 0.
void writeJson(std::string& out, std::string_view text);
template <class T> void writeJson(std::string& out, const T& value);

template <class T> std::string toJson(const T& value) {
    std::string out;
    writeJson(out, value);
    return out;
}

namespace detail {
template <class T> constexpr bool isTuple = false;
template <class... Parts> constexpr bool isTuple<std::tuple<Parts...>> = true;
template <class T> constexpr bool isOptional = false;
template <class T> constexpr bool isOptional<std::optional<T>> = true;

/// Between two parts; nothing before the first one.
inline void comma(std::string& out) {
    if (out.back() != '{' && out.back() != '[') out += ',';
}

template <class T, class... Rest>
void writeMembers(std::string& out, std::string_view name, const T& value, const Rest&... rest) {
    comma(out);
    writeJson(out, name);
    out += ':';
    writeJson(out, value);
    if constexpr (sizeof...(rest) > 0) writeMembers(out, rest...);
}
}

/// Finished JSON; an object that grows member by member, if nothing else is put in.
struct JsonText {
    std::string text = "{}";

    /// Names and values in turn: add("id", 7, "status", 1).
    template <class... Members> JsonText& add(const Members&... members) {
        text.pop_back();
        detail::writeMembers(text, members...);
        text += '}';
        return *this;
    }
};
template <class... Members> JsonText object(const Members&... members) {
    JsonText json;
    json.text.reserve(100); // grows once instead of several times
    json.add(members...);
    return json;
}

template <class T> void writeJson(std::string& out, const T& value) {
    // Records are written by the function that also reads them, which is not const.
    T& record = const_cast<T&>(value);
    if constexpr (std::is_same_v<T, JsonText>) {
        out += value.text;
    } else if constexpr (std::is_same_v<T, Json>) {
        out += value.dump();
    } else if constexpr (std::is_enum_v<T>) {
        writeJson(out, int64_t(value));
    } else if constexpr (std::is_integral_v<T>) {
        char digits[24];
        out.append(digits, std::to_chars(digits, std::end(digits), int64_t(value)).ptr);
    } else if constexpr (std::convertible_to<const T&, std::string_view>) {
        writeJson(out, std::string_view(value));
    } else if constexpr (Record<T>) {
        out += '{';
        record.fields([&](const char* name, const auto& member) { detail::writeMembers(out, name, member); });
        out += '}';
    } else if constexpr (ListRecord<T>) {
        writeJson(out, record.values());
    } else if constexpr (detail::isTuple<T>) {
        out += '[';
        std::apply([&](const auto&... part) { ((detail::comma(out), writeJson(out, part)), ...); }, value);
        out += ']';
    } else if constexpr (requires { typename T::mapped_type; }) {
        out += '{';
        for (const auto& [key, member] : value) detail::writeMembers(out, text(key), member);
        out += '}';
    } else {
        out += '[';
        for (const auto& item : value) detail::comma(out), writeJson(out, item);
        out += ']';
    }
}

namespace detail {
template <Record T> struct Reader<T> {
    static T from(const Json& json) {
        if (!json.is_object()) wrongJson("an object", json);
        T record;
        record.fields([&]<class Member>(const char* name, Member& member) {
            if (const auto found = json.find(name); found != json.end()) member = read<Member>(*found);
        });
        return record;
    }
};
template <ListRecord T> struct Reader<T> {
    static T from(const Json& json) {
        if (!json.is_array()) wrongJson("a list", json);
        T record;
        size_t at = 0;
        std::apply(
            [&]<class... Member>(Member&... member) {
                ((at < json.size() ? void(member = read<Member>(json[at++])) : void()), ...);
            },
            record.values());
        return record;
    }
};
template <class T, size_t N> struct Reader<std::array<T, N>> {
    static std::array<T, N> from(const Json& json) {
        std::array<T, N> list;
        if (!json.is_array() || json.size() != N) wrongJson("a list of the right length", json);
        for (size_t i = 0; i < N; ++i) list[i] = read<T>(json[i]);
        return list;
    }
};
}
