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

/// Two number keys, the left column first.
using KeyPair = std::pair<int, int>;

namespace detail {
/// The rows of one table on their way into typed ones. While it lives, rows made in its thread read from it.
class RowReader {
public:
    RowReader(std::string csv, const std::string& file);
    ~RowReader() { current = mOuter; }
    RowReader(const RowReader&) = delete;

    /// Steps to the next row; false after the last one.
    bool next();
    /// About how many rows there are from the present one on.
    size_t guessRows() const { return mReader.guessRecords(); }
    [[noreturn]] void fail(std::string_view message) const { mReader.fail(message); }

    /// Chooses the key columns: those that the header marks, if no names are given. Throws unless they hold
    /// what the codes say, 's' for a text and 'n' for a number.
    void setKeys(std::string_view codes, const std::vector<std::string>& names);
    template <class Key> Key key() const {
        if constexpr (std::is_same_v<Key, KeyPair>)
            return {value<int>(mKeys[0]), value<int>(mKeys[1])};
        else
            return value<Key>(mKeys[0]);
    }

    /// The next value that the row being made asks for. All rows ask for the same columns in the same order,
    /// so only the first one looks up names. Inlined, since a hundred thousand cells come this way at every
    /// start.
    template <class T>
    [[gnu::always_inline]] T take(const char* name, size_t number, const char* tail, const T* fallback) {
        const int known = *mNextColumn++;
        if (known >= 0) return value<T>(known);
        const int column = findColumn(name, number, tail, kindOf<T>(), fallback);
        return column < 0 ? *fallback : value<T>(column);
    }

    static inline thread_local RowReader* current = nullptr;

private:
    enum Kind { Text, Number, Other };
    template <class T> static constexpr Kind kindOf() {
        if (std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>) return Text;
        return std::is_class_v<T> ? Other : Number;
    }
    int columnNamed(std::string_view name) const;
    [[gnu::cold]] int findColumn(const char* name, size_t number, const char* tail, Kind kind, bool optional);
    double anyNumber(std::string_view cell) const;
    int anyWholeNumber(int column) const;
    std::string textWithBreaks(std::string_view cell) const;

    template <class T> [[gnu::always_inline]] T value(int column) const {
        const std::string_view cell = mReader.cells()[size_t(column)];
        if constexpr (std::is_same_v<T, std::string>) {
            if (cell.empty()) return {};
            if (mBreaks) return textWithBreaks(cell);
            return std::string(cell);
        } else if constexpr (std::is_class_v<T>) {
            try {
                return T(cell);
            } catch (const std::exception& error) { fail(error.what()); }
        } else {
            int digits = 0; // most numbers are a few of them
            const char *at = cell.data(), *const end = at + cell.size();
            for (const char* stop = at + std::min<size_t>(cell.size(), 9); at != stop; ++at) {
                if (*at < '0' || *at > '9') break;
                digits = digits * 10 + (*at - '0');
            }
            if (at == end) return T(digits);
            if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>)
                return T(anyNumber(cell));
            else
                return T(anyWholeNumber(column));
        }
    }

    CsvReader mReader;
    std::vector<CsvColumn> mColumns;
    std::vector<int> mKeys; ///< the key columns
    static constexpr int MISSING = -1, UNKNOWN = -2;
    std::vector<int> mOrder{UNKNOWN}; ///< the columns in the order in which rows ask for them
    const int* mNextColumn;
    bool mBreaks; ///< whether a backslash and an "n" stand for a line feed anywhere
    RowReader* mOuter = nullptr;
};

/// A column on its way into a member of any type.
struct Column {
    const char* name;
    template <class T> operator T() const { return RowReader::current->take<T>(name, 0, "", nullptr); }
};

/// A column of words on its way into an enumerator, or into a truth value.
struct WordColumn {
    const char* name;
    std::initializer_list<std::string_view> words;
    template <class T>
    requires(std::is_enum_v<T> || std::is_same_v<T, bool>) operator T() const {
        const auto word = RowReader::current->take<std::string_view>(name, 0, "", nullptr);
        const auto place = std::find(words.begin(), words.end(), word);
        if (place == words.end()) RowReader::current->fail(text("column ", name, " holds no \"", word, "\""));
        return T(place - words.begin());
    }
};
}

inline detail::Column col(const char* name) { return {name}; }

/// The fallback stands in for a missing column.
template <class T> T col(const char* name, const T& fallback) {
    return detail::RowReader::current->take<T>(name, 0, "", &fallback);
}
inline std::string col(const char* name, const char* fallback) { return col(name, std::string(fallback)); }

/// The column holds one of these words; they stand in the order of the enumerators.
inline detail::WordColumn col(const char* name, std::initializer_list<std::string_view> words) {
    return {name, words};
}

/// Numbered columns; the number, from 1, stands between name and tail.
template <class T, size_t N> struct Cols : std::array<T, N> {
    explicit Cols(const char* name, const char* tail = "")
        : Cols(name, tail, std::make_index_sequence<N>()) {}

private:
    template <size_t... I>
    Cols(const char* name, const char* tail, std::index_sequence<I...>)
        : std::array<T, N>{detail::RowReader::current->take<T>(name, I + 1, tail, nullptr)...} {}
};
