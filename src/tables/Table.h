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
/// The rows of one table on their way into typed ones.
class RowReader {
public:
    RowReader(std::string csv, const std::string& file);

    /// Steps to the next row; false after the last one.
    bool next();
    [[noreturn]] void fail(std::string_view message) const { mReader.fail(message); }

    /// Throws unless the key columns are these: 's' for a text, 'n' for a number.
    void expectKeys(std::string_view codes) const;
    template <class Key> Key key() {
        if constexpr (std::is_same_v<Key, KeyPair>)
            return {value<int>(mKeys[0]), value<int>(mKeys[1])};
        else
            return value<Key>(mKeys[0]);
    }

    template <class Row> Row row() {
        RowReader* const outer = std::exchange(current, this);
        struct Back {
            RowReader* outer;
            ~Back() { current = outer; }
        } back{outer};
        mTaken = 0;
        return Row();
    }

    /// The next value that the row being made asks for. All rows ask for the same columns in the same order,
    /// so only the first one looks up names.
    template <class T> T take(const char* name, size_t number, const char* tail, const T* fallback) {
        if (mTaken == mOrder.size())
            mOrder.push_back(find(name, number, tail, std::is_same_v<T, std::string>, fallback));
        const int column = mOrder[mTaken++];
        return column < 0 ? *fallback : value<T>(column);
    }

    /// The one whose row is being made.
    static inline thread_local RowReader* current = nullptr;

private:
    int find(const char* name, size_t number, const char* tail, bool isText, bool optional) const;
    double number(std::string_view cell) const;
    int wholeNumber(std::string_view cell) const;
    std::string textOf(std::string_view cell) const;

    template <class T> T value(int column) {
        const std::string_view cell = mReader.cells()[size_t(column)];
        if constexpr (std::is_same_v<T, std::string>)
            return textOf(cell);
        else if constexpr (std::is_same_v<T, bool>)
            return number(cell) != 0;
        else if constexpr (std::is_floating_point_v<T>)
            return T(number(cell));
        else
            return T(wholeNumber(cell));
    }

    CsvReader mReader;
    std::vector<CsvColumn> mColumns;
    std::vector<int> mKeys;  ///< the key columns
    std::vector<int> mOrder; ///< the columns in the order in which rows ask for them; -1 is a missing one
    size_t mTaken = 0;       ///< how many the present row has got
    bool mBreaks;            ///< whether a backslash and an "n" stand for a line feed anywhere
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
        while (reader.next()) mRows.push_back(reader.row<Row>());
    }
    void copy(const AnyTable& same) override { *this = static_cast<const ListTable&>(same); }

private:
    std::vector<Row> mRows;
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
        const auto place = mPlaces.find(key);
        return place == mPlaces.end() ? nullptr : &mRows[place->second];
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
        mPlaces.clear();
        detail::RowReader reader(std::move(csv), file);
        reader.expectKeys(isText ? "s" : isPair ? "nn" : "n");
        while (reader.next()) {
            const auto [place, isNew] = mPlaces.try_emplace(reader.key<Key>(), mRows.size());
            if (isNew)
                mRows.push_back(reader.row<Row>());
            else
                mRows[place->second] = reader.row<Row>();
        }
    }
    void copy(const AnyTable& same) override { *this = static_cast<const Table&>(same); }

private:
    struct Hash {
        using is_transparent = void;
        size_t operator()(KeyView key) const {
            if constexpr (isPair)
                return std::hash<int64_t>()(int64_t(key.first) << 32 ^ key.second);
            else
                return std::hash<KeyView>()(key);
        }
    };
    std::vector<Row> mRows;
    std::unordered_map<Key, size_t, Hash, std::equal_to<>> mPlaces;
};

/// Rows by two numbers: find({type, level}).
template <class Row> using PairTable = Table<KeyPair, Row>;
