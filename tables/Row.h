#pragma once
#include "base/Csv.h"
#include "base/Text.h"

/// A row of a table names each of its columns once:
///
///     struct MonsterRow {
///         std::string ID = col("ID");
///         double HP = col("HP");
///         int Queue = col("Queue", 0);            // 0 when the table has no such column
///         Rank Type = col("Type", {"Normal", "Elite", "Boss"});
///         Cols<std::string, 3> Drop{"Drop"};      // Drop1, Drop2, Drop3
///         Cols<int, 5> Number{"Tools", "Number"}; // Tools1Number to Tools5Number
///         std::array<int, 2> Need{col("Need"), col("Need2")};
///     };
///
/// A missing or misspelt column is an error that names file and column; so is a text column in a number
/// member or the other way round, and a fraction in a whole one. A member of any other type is made from the
/// cell's text.
///
/// Rows are used with this header alone. Whoever makes them from a text includes TableReader.h.

/// Two number keys, the left column first.
using KeyPair = std::pair<int, int>;

namespace detail {
/// A column on its way into a member of any type.
struct Column {
    const char* name;
    template <class T> operator T() const;
};

/// A column of words on its way into an enumerator, or into a truth value.
struct WordColumn {
    const char* name;
    std::initializer_list<std::string_view> words;
    template <class T>
    requires(std::is_enum_v<T> || std::is_same_v<T, bool>) operator T() const;
};
}

inline detail::Column col(const char* name) { return {name}; }

/// The fallback stands in for a missing column.
template <class T> T col(const char* name, const T& fallback);
inline std::string col(const char* name, const char* fallback) { return col(name, std::string(fallback)); }

/// The column holds one of these words; they stand in the order of the enumerators.
inline detail::WordColumn col(const char* name, std::initializer_list<std::string_view> words) {
    return {name, words};
}

/// Numbered columns; the number, from 1, stands between name and tail.
template <class T, size_t N> struct Cols : std::array<T, N> {
    explicit Cols(const char* name, const char* tail = "");

private:
    template <size_t... I> Cols(const char* name, const char* tail, std::index_sequence<I...>);
};
