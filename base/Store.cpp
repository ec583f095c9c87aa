#include "base/Store.h"

#include "base/Log.h"

Store::Store(const std::string& path) : mDatabase(path) {
    mDatabase.run("CREATE TABLE IF NOT EXISTS value (key TEXT PRIMARY KEY, value TEXT) WITHOUT ROWID");
    Statement all = mDatabase.prepare("SELECT key, value FROM value");
    while (all.next()) mValues[all.text(0)] = all.text(1);
}

Store::~Store() {
    try {
        flush();
    } catch (const std::exception& error) { logLine(error.what()); }
}

int64_t Store::getInteger(const std::string& key, int64_t fallback) const {
    const auto found = mValues.find(key);
    return found == mValues.end() ? fallback : strtoll(found->second.c_str(), nullptr, 10);
}

std::string Store::getText(const std::string& key, const std::string& fallback) const {
    const auto found = mValues.find(key);
    return found == mValues.end() ? fallback : found->second;
}

void Store::set(const std::string& key, std::string value) {
    mValues[key] = std::move(value);
    mChanged.push_back(key);
}

void Store::flush() {
    if (mChanged.empty()) return;
    Transaction transaction(mDatabase);
    Statement put = mDatabase.prepare("INSERT OR REPLACE INTO value VALUES (?, ?)");
    for (const std::string& key : mChanged) put.bind(key, mValues[key]).run();
    transaction.commit();
    mChanged.clear();
}
