#pragma once
#include "base/Sqlite.h"

/// Settings that outlive the program: whole numbers and texts by key.
/// A value can be read back at once; flush() puts all of them safely on disk.
class Store {
public:
    explicit Store(const std::string& path);
    ~Store();

    int64_t getInteger(const std::string& key, int64_t fallback = 0) const;
    std::string getText(const std::string& key, const std::string& fallback = "") const;
    void set(const std::string& key, int64_t value) { set(key, std::to_string(value)); }
    void set(const std::string& key, std::string value);
    void flush();

private:
    Database mDatabase;
    std::unordered_map<std::string, std::string> mValues;
    std::vector<std::string> mChanged;
};
