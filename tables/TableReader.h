#pragma once
#include "tables/Table.h"

/// How tables are filled, for whoever does it. All others compile faster without.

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

template <class T> Column::operator T() const { return RowReader::current->take<T>(name, 0, "", nullptr); }

template <class T>
requires(std::is_enum_v<T> || std::is_same_v<T, bool>) WordColumn::operator T() const {
    const auto word = RowReader::current->take<std::string_view>(name, 0, "", nullptr);
    const auto place = std::find(words.begin(), words.end(), word);
    if (place == words.end()) RowReader::current->fail(text("column ", name, " holds no \"", word, "\""));
    return T(place - words.begin());
}
}

template <class T> T col(const char* name, const T& fallback) {
    return detail::RowReader::current->take<T>(name, 0, "", &fallback);
}

template <class T, size_t N>
Cols<T, N>::Cols(const char* name, const char* tail) : Cols(name, tail, std::make_index_sequence<N>()) {}

template <class T, size_t N>
template <size_t... I>
Cols<T, N>::Cols(const char* name, const char* tail, std::index_sequence<I...>)
    : std::array<T, N>{detail::RowReader::current->take<T>(name, I + 1, tail, nullptr)...} {}

// --- Tables ---

template <class Row> ListTable<Row>::ListTable(const char* name) : AnyTable(name) {}
template <class Row> GroupTable<Row>::GroupTable(const char* name) : AnyTable(name) {}
template <class Key, class Row>
Table<Key, Row>::Table(const char* name, std::vector<std::string> keys)
    : AnyTable(name), mKeyColumns(std::move(keys)) {}

template <class Row> void ListTable<Row>::read(std::string csv, const std::string& file) {
    mRows.clear();
    detail::RowReader reader(std::move(csv), file);
    while (reader.next()) {
        if (mRows.empty()) mRows.reserve(reader.guessRows());
        mRows.emplace_back();
    }
}
template <class Row> void ListTable<Row>::copy(const AnyTable& same) {
    *this = static_cast<const ListTable&>(same);
}

template <class Key, class Row> void Table<Key, Row>::read(std::string csv, const std::string& file) {
    mRows.clear();
    mKeys = {};
    detail::RowReader reader(std::move(csv), file);
    reader.setKeys(isText ? "s" : isPair ? "nn" : "n", mKeyColumns);
    while (reader.next()) {
        if (mRows.empty()) {
            const size_t guess = reader.guessRows();
            mRows.reserve(guess);
            mKeys.reserve(guess);
        }
        const auto row = size_t(mKeys.add(reader.key<Key>()));
        if (row == mRows.size())
            mRows.emplace_back();
        else
            mRows[row] = Row();
    }
}
template <class Key, class Row> void Table<Key, Row>::copy(const AnyTable& same) {
    *this = static_cast<const Table&>(same);
}

template <class Row> void GroupTable<Row>::read(std::string csv, const std::string& file) {
    mRows.clear();
    mStarts.clear();
    mKeys = {};
    detail::RowReader reader(std::move(csv), file);
    reader.setKeys("n", {});
    while (reader.next()) {
        if (mRows.empty()) mRows.reserve(reader.guessRows());
        if (const int key = reader.key<int>(); mRows.empty() || key != mKeys.keys().back()) {
            if (mKeys.find(key) >= 0) reader.fail(text("the rows of ", key, " do not stand together"));
            mKeys.add(key);
            mStarts.push_back(mRows.size());
        }
        mRows.emplace_back();
    }
    mStarts.push_back(mRows.size());
}
template <class Row> void GroupTable<Row>::copy(const AnyTable& same) {
    *this = static_cast<const GroupTable&>(same);
}
