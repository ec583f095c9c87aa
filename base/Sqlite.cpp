/*
 * Ties SQLite handles to objects and turns error codes into exceptions through check(). A
 * Statement or Transaction must be gone before its Database, since sqlite3_close() refuses while
 * statements are left.
 */
#include "base/Sqlite.h"

#include <sqlite3.h>

namespace {
void check(sqlite3* database, int code) {
    if (code == SQLITE_OK || code == SQLITE_ROW || code == SQLITE_DONE) return;
    const std::string message = std::string("database: ") + sqlite3_errmsg(database);
    // Extended codes carry the basic one in their low byte: 779 & 0xff is 11, SQLITE_CORRUPT.
    if ((code & 0xff) == SQLITE_CORRUPT || code == SQLITE_NOTADB) throw DamagedDatabase(message);
    throw std::runtime_error(message);
}
}

Statement::Statement(sqlite3* database, const char* sql) : mDatabase(database) {
    check(database, sqlite3_prepare_v3(database, sql, -1, SQLITE_PREPARE_PERSISTENT, &mStatement, nullptr));
}

Statement::~Statement() { sqlite3_finalize(mStatement); }

bool Statement::next() {
    const int code = sqlite3_step(mStatement);
    check(mDatabase, code);
    return code == SQLITE_ROW;
}

std::optional<int64_t> Statement::number() {
    std::optional<int64_t> found;
    if (next()) found = integer(0);
    // Ends the read at once instead of leaving the statement open on its row.
    reset();
    return found;
}

void Statement::reset() { sqlite3_reset(mStatement); }

int64_t Statement::integer(int column) const { return sqlite3_column_int64(mStatement, column); }

std::string Statement::text(int column) const {
    const void* bytes = sqlite3_column_blob(mStatement, column);
    return {static_cast<const char*>(bytes), size_t(sqlite3_column_bytes(mStatement, column))};
}

void Statement::set(int at, int64_t value) { check(mDatabase, sqlite3_bind_int64(mStatement, at, value)); }

void Statement::set(int at, std::string_view value) {
    // SQLITE_TRANSIENT makes SQLite copy the bytes, as the view may be gone before the statement
    // runs.
    check(mDatabase,
          sqlite3_bind_text64(mStatement, at, value.data(), value.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
}

Database::Database(const std::string& path) {
    try {
        check(mHandle, sqlite3_open(path.c_str(), &mHandle));
        run("PRAGMA busy_timeout = 5000; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL");
    } catch (...) {
        // The destructor does not run when a constructor throws, and sqlite3_open() can leave a
        // handle even when it fails.
        sqlite3_close(mHandle);
        throw;
    }
}

Database::~Database() { sqlite3_close(mHandle); }

void Database::run(const char* sql) { check(mHandle, sqlite3_exec(mHandle, sql, nullptr, nullptr, nullptr)); }

Transaction::~Transaction() {
    // A COMMIT that throws leaves mDone false and is rolled back here. The result is ignored, as a
    // destructor must not throw.
    if (!mDone) sqlite3_exec(mDatabase, "ROLLBACK", nullptr, nullptr, nullptr);
}
