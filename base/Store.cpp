/*
 * Keeps settings as texts by key, in a JSON file and a copy of it. The constructor takes the first
 * of the two that can be read and turns to the old database only when neither exists. Changes stay
 * in memory until flush() writes both files in turn.
 */
#include "base/Store.h"

#include "base/Files.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Sqlite.h"

namespace fs = std::filesystem;

namespace {
using Values = std::map<std::string, std::string>;

std::optional<Values> readValues(const fs::path& file) {
    const auto json = parseJson(readFile(file).value_or(""));
    // An empty object still counts as read, unlike nothing.
    if (!json || !json->is_object()) return {};
    Values values;
    for (const auto& [key, value] : json->items())
        if (value.is_string()) values[key] = value;
    return values;
}

/// The first versions of the game kept them in a database.
Values readDatabase(const fs::path& file) {
    // Declared outside the try, so that rows read before an error are kept.
    Values values;
    try {
        Database database(file);
        Statement all = database.prepare("SELECT key, value FROM value");
        while (all.next()) values[all.text(0)] = all.text(1);
    } catch (const std::exception& error) { logLine("old settings", error.what()); }
    return values;
}
}

Store::Store(const fs::path& file) : mFiles{file, file.string() + ".copy"} {
    bool isRead = false;
    // Goes on after a good file, so that a broken copy is put aside too and mChanged has the next
    // flush() write it anew.
    for (const fs::path& each : mFiles) {
        if (std::error_code error; !fs::exists(each, error)) continue;
        const auto values = readValues(each);
        if (values && !isRead) mValues = *values;
        isRead |= values.has_value();
        if (!values) putAside(each), mChanged = mLost = true;
    }
    // Lost means that something was broken and nothing could be read; one good file of the two
    // clears it.
    mLost &= !isRead;
    const fs::path old = fs::path(file).replace_extension();
    if (std::error_code error; !isRead && !mLost && fs::exists(old, error)) mValues = readDatabase(old);
}

int64_t Store::getInteger(const std::string& key, int64_t fallback) const {
    const auto found = mValues.find(key);
    // A text that does not start with a number gives 0, not the fallback.
    return found == mValues.end() ? fallback : strtoll(found->second.c_str(), nullptr, 10);
}

std::string Store::getText(const std::string& key, const std::string& fallback) const {
    const auto found = mValues.find(key);
    return found == mValues.end() ? fallback : found->second;
}

void Store::set(const std::string& key, std::string value) {
    mValues[key] = std::move(value);
    mChanged = true;
}

void Store::flush() {
    if (!mChanged) return;
    try {
        // Bytes that are not UTF-8 are replaced; by default dump() would throw and nothing would
        // be saved.
        const std::string text = Json(mValues).dump(1, ' ', false, Json::error_handler_t::replace);
        for (const fs::path& file : mFiles) writeFile(file, text, true);
        // Reached only after both files are written; otherwise the next flush() tries again.
        mChanged = false;
    } catch (const std::exception& error) { logLine("settings not saved yet", error.what()); }
}
