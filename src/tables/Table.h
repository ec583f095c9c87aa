#pragma once
#include "base/Csv.h"
#include "base/Text.h"

/// A row names each of its columns once, and tables are members of a group:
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
///     struct MonsterTables {
///         Table<std::string, MonsterRow> MonsterCsv{"MonsterCsv"};
///     };
///
/// A missing or misspelt column is an error that names table and column; so is a text column in a number
/// member or the other way round, and a broken number in a whole one. Rows never change or move.

/// Two number keys, the left column first.
using KeyPair = std::pair<int, int>;

namespace detail {
/// A number in plain form, as nearly all cells hold one: at most nine digits, perhaps with a point.
struct PlainNumber {
    int digits = 0;
    int decimals = 0; ///< how many digits stand behind the point; -1 when the text has another form

    explicit PlainNumber(std::string_view cell) {
        size_t point = cell.size();
        for (size_t i = 0; i < cell.size(); ++i) {
            if (cell[i] >= '0' && cell[i] <= '9' && i < 9) {
                digits = digits * 10 + (cell[i] - '0');
            } else if (cell[i] == '.' && point == cell.size()) {
                point = i + 1;
            } else {
                decimals = -1;
                return;
            }
        }
        decimals = int(cell.size() - point);
    }
};

/// The rows of one table on their way into typed ones. While it lives, rows made in its thread read from it.
class RowReader {
public:
    RowReader(std::string csv, const std::string& file);
    ~RowReader() { current = mOuter; }
    RowReader(const RowReader&) = delete;

    /// Steps to the next row; false after the last one.
    bool next();
    /// About how many rows there are, judged by the length of the present one.
    size_t guessRows() const { return mReader.guessRecords(); }
    [[noreturn]] void fail(std::string_view message) const { mReader.fail(message); }

    /// Throws unless the key columns are these: 's' for a text, 'n' for a number.
    void expectKeys(std::string_view codes) const;
    template <class Key> Key key() const {
        if constexpr (std::is_same_v<Key, KeyPair>)
            return {value<int>(mKeys[0]), value<int>(mKeys[1])};
        else
            return value<Key>(mKeys[0]);
    }

    /// The next value that the row being made asks for. All rows ask for the same columns in the same order,
    /// so only the first one looks up names.
    template <class T> T take(const char* name, size_t number, const char* tail, const T* fallback) {
        int column = *mNextColumn++;
        if (column < 0) column = findColumn(name, number, tail, std::is_same_v<T, std::string>, fallback);
        return column < 0 ? *fallback : value<T>(column);
    }

    static inline thread_local RowReader* current = nullptr;

private:
    int findColumn(const char* name, size_t number, const char* tail, bool isText, bool optional);
    double anyNumber(std::string_view cell) const;
    int anyWholeNumber(std::string_view cell) const;
    std::string textWithBreaks(std::string_view cell) const;

    template <class T> T value(int column) const {
        const std::string_view cell = mReader.cells()[size_t(column)];
        if constexpr (std::is_same_v<T, std::string>) {
            if (cell.empty()) return {};
            if (mBreaks) return textWithBreaks(cell);
            return std::string(cell);
        } else {
            const PlainNumber number(cell);
            if (number.decimals == 0) return T(number.digits);
            if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>) {
                static constexpr double POWERS[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8};
                if (number.decimals > 0) return T(number.digits / POWERS[number.decimals]);
                return T(anyNumber(cell));
            } else {
                return T(anyWholeNumber(cell));
            }
        }
    }

    CsvReader mReader;
    std::vector<CsvColumn> mColumns;
    std::vector<int> mKeys; ///< the key columns
    static constexpr int MISSING = -1, UNKNOWN = -2;
    std::vector<int> mOrder{UNKNOWN}; ///< the columns in the order in which rows ask for them
    const int* mNextColumn;
    bool mBreaks; ///< whether a backslash and an "n" stand for a line feed anywhere
    RowReader* mOuter;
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
        const auto word = RowReader::current->take<std::string>(name, 0, "", nullptr);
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
    explicit Cols(const char* name, const char* tail = "") {
        for (size_t i = 0; i < N; ++i)
            (*this)[i] = detail::RowReader::current->take<T>(name, i + 1, tail, nullptr);
    }
};

/// What all kinds of tables share. They are filled when a generation of tables is loaded.
class AnyTable {
public:
    explicit AnyTable(const char* name);
    virtual ~AnyTable() = default;

    const char* name() const { return mName; }
    virtual size_t size() const = 0;
    /// Replaces all rows. Throws, naming file and line, when the text is no such table.
    virtual void read(std::string csv, const std::string& file) = 0;
    /// Takes the rows of the same table in another generation.
    virtual void copy(const AnyTable& same) = 0;

    /// Tables made from now on in this thread add themselves to the list; returns the one before.
    static std::vector<AnyTable*>* collect(std::vector<AnyTable*>* tables);

protected:
    [[noreturn]] void noRow(const std::string& key) const;

private:
    const char* mName;
};

/// Rows 1 to n without a key; the first one is [0].
template <class Row> class ListTable : public AnyTable {
public:
    using AnyTable::AnyTable;
    size_t size() const override { return mRows.size(); }
    auto begin() const { return mRows.begin(); }
    auto end() const { return mRows.end(); }
    const Row& operator[](size_t index) const { return mRows[index]; }

    void read(std::string csv, const std::string& file) override {
        mRows.clear();
        detail::RowReader reader(std::move(csv), file);
        while (reader.next()) {
            if (mRows.empty()) mRows.reserve(reader.guessRows());
            mRows.emplace_back();
        }
    }
    void copy(const AnyTable& same) override { *this = static_cast<const ListTable&>(same); }

private:
    std::vector<Row> mRows;
};

/// Numbers the different keys that are added from 0 on, and finds their numbers.
template <class Key> class KeyIndex {
public:
    /// -1 when the key is unknown.
    template <class Like> int find(const Like& key) const { return mSlots.empty() ? -1 : mSlots[slot(key)]; }
    /// The number of the key, a new one if it is unknown.
    int add(Key key) {
        if (mKeys.size() * 2 >= mSlots.size()) grow();
        int& number = mSlots[slot(key)];
        if (number < 0) {
            number = int(mKeys.size());
            mKeys.push_back(std::move(key));
        }
        return number;
    }
    const std::vector<Key>& keys() const { return mKeys; }

private:
    /// Where the key stands, or the free slot where it would.
    template <class Like> size_t slot(const Like& key) const {
        const size_t mask = mSlots.size() - 1;
        size_t at = hash(key) & mask;
        while (mSlots[at] >= 0 && mKeys[size_t(mSlots[at])] != key) at = (at + 1) & mask;
        return at;
    }
    void grow() {
        mSlots.assign(std::max<size_t>(16, mSlots.size() * 4), -1);
        for (size_t i = 0; i < mKeys.size(); ++i) mSlots[slot(mKeys[i])] = int(i);
    }
    static size_t hash(int key) { return size_t(key); }
    static size_t hash(KeyPair key) { return size_t(key.first) * 61 + size_t(key.second); }
    static size_t hash(std::string_view key) { return std::hash<std::string_view>()(key); }

    std::vector<Key> mKeys;
    std::vector<int> mSlots; ///< hashed; -1 is free, at most half are taken
};

/// Rows by a text, a number or a pair of numbers; the text "20" and the number 20 are different keys. They
/// are walked in the order of the file. A later row replaces an earlier one with the same key.
template <class Key, class Row> class Table : public AnyTable {
    static constexpr bool isText = std::is_same_v<Key, std::string>, isPair = std::is_same_v<Key, KeyPair>;

public:
    using KeyView = std::conditional_t<isText, std::string_view, Key>;

    using AnyTable::AnyTable;
    size_t size() const override { return mRows.size(); }
    auto begin() const { return mRows.begin(); }
    auto end() const { return mRows.end(); }

    /// Null when there is no such row.
    const Row* find(KeyView key) const {
        const int row = mKeys.find(key);
        return row < 0 ? nullptr : &mRows[size_t(row)];
    }
    /// Throws when there is no such row.
    const Row& at(KeyView key) const {
        if (const Row* row = find(key)) return *row;
        if constexpr (isPair)
            noRow(text(key.first, ", ", key.second));
        else
            noRow(text(key));
    }

    void read(std::string csv, const std::string& file) override {
        mRows.clear();
        mKeys = {};
        detail::RowReader reader(std::move(csv), file);
        reader.expectKeys(isText ? "s" : isPair ? "nn" : "n");
        while (reader.next()) {
            if (mRows.empty()) mRows.reserve(reader.guessRows());
            const auto row = size_t(mKeys.add(reader.key<Key>()));
            if (row == mRows.size())
                mRows.emplace_back();
            else
                mRows[row] = Row();
        }
    }
    void copy(const AnyTable& same) override { *this = static_cast<const Table&>(same); }

private:
    std::vector<Row> mRows;
    KeyIndex<Key> mKeys;
};

/// Rows by two numbers: find({type, level}).
template <class Row> using PairTable = Table<KeyPair, Row>;
