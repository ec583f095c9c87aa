#pragma once
#include "tables/Row.h"

#include <bit>

/// What all kinds of tables share. Tables are members of a set:
///
///     struct MonsterTables {
///         Table<std::string, MonsterRow> MonsterCsv{"MonsterCsv"};
///     };
class AnyTable {
public:
    explicit AnyTable(const char* name);
    virtual ~AnyTable() = default;

    const char* name() const { return mName; }
    virtual size_t size() const = 0;
    /// Replaces all rows. Throws, naming file and line, when the text is no such table.
    virtual void read(std::string csv, const std::string& file) = 0;
    /// Takes the rows of the same table in another set.
    virtual void copy(const AnyTable& same) = 0;

protected:
    [[noreturn]] void noRow(const std::string& key) const;

private:
    const char* mName;
};

/// Lists the tables that its heirs have as members:
///
///     struct Tables : TableSet, MonsterTables {
///         Tables() { complete(); }
///     };
class TableSet {
public:
    const std::vector<AnyTable*>& all() const { return mAll; }
    TableSet(const TableSet&) = delete;

protected:
    TableSet() : mOuter(std::exchange(open, this)) {}
    /// Called when all members are made.
    void complete() { open = mOuter; }

private:
    friend class AnyTable;
    static inline thread_local TableSet* open = nullptr;
    TableSet* mOuter;
    std::vector<AnyTable*> mAll;
};

/// Rows 1 to n without a key; the first one is [0].
template <class Row> class ListTable : public AnyTable {
public:
    explicit ListTable(const char* name);
    size_t size() const override { return mRows.size(); }
    auto begin() const { return mRows.begin(); }
    auto end() const { return mRows.end(); }
    const Row& operator[](size_t index) const { return mRows[index]; }

    void read(std::string csv, const std::string& file) override;
    void copy(const AnyTable& same) override;

private:
    std::vector<Row> mRows;
};

/// Numbers different keys from 0 on, and finds their numbers.
template <class Key> class KeyIndex {
public:
    /// -1 when the key is unknown.
    template <class Like> int find(const Like& key) const { return mSlots.empty() ? -1 : mSlots[slot(key)]; }
    /// The number of the key, a new one if it is unknown.
    int add(Key key) {
        if (mKeys.size() * 2 >= mSlots.size()) reserve(mKeys.size() * 2 + 8);
        int& number = mSlots[slot(key)];
        if (number < 0) {
            number = int(mKeys.size());
            mKeys.push_back(std::move(key));
        }
        return number;
    }
    /// Makes room for so many keys.
    void reserve(size_t count) {
        mKeys.reserve(count);
        mSlots.assign(std::bit_ceil(count * 2), -1);
        for (size_t i = 0; i < mKeys.size(); ++i) mSlots[slot(mKeys[i])] = int(i);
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
    static size_t hash(int key) { return size_t(key); }
    static size_t hash(KeyPair key) { return size_t(key.first) * 61 + size_t(key.second); }
    static size_t hash(std::string_view key) { return std::hash<std::string_view>()(key); }

    std::vector<Key> mKeys;
    std::vector<int> mSlots; ///< hashed; -1 is free, at least half are
};

/// Rows by a text, a number or a pair of numbers; the text "20" and the number 20 are different keys. They
/// are walked in the order of the file. A later row replaces an earlier one with the same key.
template <class Key, class Row> class Table : public AnyTable {
    static constexpr bool isText = std::is_same_v<Key, std::string>, isPair = std::is_same_v<Key, KeyPair>;

public:
    using KeyView = std::conditional_t<isText, std::string_view, Key>;

    /// Keyed by the columns that the header marks as keys, or by the given ones.
    explicit Table(const char* name, std::vector<std::string> keys = {});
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

    void read(std::string csv, const std::string& file) override;
    void copy(const AnyTable& same) override;

private:
    std::vector<std::string> mKeyColumns;
    std::vector<Row> mRows;
    KeyIndex<Key> mKeys;
};

/// Rows by two numbers: find({type, level}).
template <class Row> using PairTable = Table<KeyPair, Row>;

/// Lists of rows by a number. The rows of a list stand together in the file.
template <class Row> class GroupTable : public AnyTable {
public:
    explicit GroupTable(const char* name);
    size_t size() const override { return mRows.size(); }
    /// The keys, in the order of the file.
    const std::vector<int>& keys() const { return mKeys.keys(); }
    /// Empty when there is no such list.
    std::span<const Row> find(int key) const {
        const int list = mKeys.find(key);
        if (list < 0) return {};
        const size_t* const start = &mStarts[size_t(list)];
        return {&mRows[start[0]], start[1] - start[0]};
    }

    void read(std::string csv, const std::string& file) override;
    void copy(const AnyTable& same) override;

private:
    std::vector<Row> mRows;
    KeyIndex<int> mKeys;
    std::vector<size_t> mStarts; ///< where each list begins, and the end
};
