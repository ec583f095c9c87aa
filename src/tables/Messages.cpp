/*
 * Looks up display texts by key and fills values into patterns. Names pass from
 * getTowerNameByString through getTowerName to getMessage, which asks the table that textTable
 * picks by the key's prefix. All lookups go through tables(), so they throw until loadTables has
 * run.
 */
#include "src/tables/Messages.h"

#include "src/tables/Tables.h"

namespace {
const TextTable& textTable(std::string_view key) {
    // Pointers to members rather than to tables keep this static list valid when loadTables puts
    // another generation in use.
    static constexpr std::pair<std::string_view, TextTable TextTables::*> tablesByPrefix[]{
        {"Hint", &TextTables::LangHintCsv},
        {"Equip", &TextTables::LangEquipCsv},
        {"Tower", &TextTables::LangTowerCsv},
        {"Monster", &TextTables::LangMonsterCsv},
        {"Achivement", &TextTables::LangAchievementCsv}, // so spelt in all keys
        {"Task", &TextTables::LangTaskCsv},
        {"Material", &TextTables::LangMaterialCsv},
    };
    for (const auto& [prefix, table] : tablesByPrefix)
        if (key.starts_with(prefix)) return tables().*table;
    return tables().LangOtherCsv;
}
}

std::string getMessage(std::string_view key) {
    // A key without a text comes back as itself.
    return std::string(textTable(key).find(key, messageLanguage).value_or(key));
}

std::string getTowerName(std::string_view id) {
    return id.empty() ? std::string() : getMessage(text("TowerName_", id));
}

std::string getTowerNameByString(std::string_view value) {
    return value.starts_with('T') ? getTowerName(value) : std::string(value);
}

// Values are used in order, whichever mark stands there: "%d/%s" with "3" and "5" gives "3/5".
// Marks left over stay as they are, surplus values are dropped, and inserted text is not searched
// for marks.
std::string detail::fillText(std::string_view pattern, std::initializer_list<std::string> values) {
    std::string filled;
    auto value = values.begin();
    for (size_t i = 0; i < pattern.size(); ++i) {
        const std::string_view place = pattern.substr(i, 2);
        if (value != values.end() && (place == "%d" || place == "%s")) {
            filled += *value++;
            ++i;
        } else {
            filled += pattern[i];
        }
    }
    return filled;
}
