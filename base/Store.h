#pragma once
#include "base/Std.h"

#include <filesystem>

/// Settings that outlive the program: whole numbers and texts by key.
/// They include the number that opens the player's account, so they stand in two files, and neither a damaged
/// one nor a full disk stops the game.
class Store {
public:
    explicit Store(const std::filesystem::path& file);
    ~Store() { flush(); }
    Store(const Store&) = delete;

    int64_t getInteger(const std::string& key, int64_t fallback = 0) const;
    std::string getText(const std::string& key, const std::string& fallback = "") const;
    void set(const std::string& key, int64_t value) { set(key, std::to_string(value)); }
    void set(const std::string& key, std::string value);

    /// Puts all of them safely on disk. What the disk refuses is kept for the next time.
    void flush();

    /// Whether there were settings and none could be read, so that these are new.
    bool isLost() const { return mLost; }

private:
    std::array<std::filesystem::path, 2> mFiles;
    std::map<std::string, std::string> mValues;
    bool mChanged = false, mLost = false;
};
