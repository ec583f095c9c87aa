#pragma once
#include "base/Std.h"

struct sqlite3;
struct sqlite3_stmt;

/// A prepared statement; kept and run many times. Values are always bound, never pasted into the text.
class Statement {
public:
    Statement(sqlite3* database, const char* sql);
    ~Statement();
    Statement(const Statement&) = delete;

    /// Starts the statement anew with these values for its question marks.
    template <class... Values> Statement& bind(const Values&... values) {
        reset();
        int at = 0;
        (set(++at, values), ...);
        return *this;
    }
    /// Steps to the next row; false after the last one. Throws on an error.
    bool next();
    /// Runs a statement that answers no rows.
    void run() { next(), reset(); }
    /// Runs a statement that answers one number; nothing when there is no row.
    std::optional<int64_t> number();

    int64_t integer(int column) const;
    std::string text(int column) const;

private:
    void reset();
    void set(int at, int64_t value);
    void set(int at, int value) { set(at, int64_t(value)); }
    void set(int at, std::string_view value);

    sqlite3* mDatabase;
    sqlite3_stmt* mStatement = nullptr;
};

/// Thrown instead of a plain error when the file itself makes no sense.
struct DamagedDatabase : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// An SQLite file in write-ahead mode: a crash loses nothing that was committed.
class Database {
public:
    explicit Database(const std::string& path);
    ~Database();
    Database(const Database&) = delete;

    void run(const char* sql);
    Statement prepare(const char* sql) { return {mHandle, sql}; }
    operator sqlite3*() { return mHandle; }

private:
    sqlite3* mHandle = nullptr;
};

/// Changes between its making and commit() happen all together or not at all.
class Transaction {
public:
    explicit Transaction(Database& database) : mDatabase(database) { mDatabase.run("BEGIN IMMEDIATE"); }
    ~Transaction();
    Transaction(const Transaction&) = delete;
    void commit() { mDatabase.run("COMMIT"), mDone = true; }

private:
    Database& mDatabase;
    bool mDone = false;
};
