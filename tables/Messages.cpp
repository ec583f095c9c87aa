#include "tables/Messages.h"

#include "tables/Tables.h"

namespace {
const TextTable& textTable(std::string_view key) {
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

const char* systemLanguage() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* locale = getenv(variable); locale && *locale)
            return std::string_view(locale).starts_with("zh") ? "CN" : "EN";
    return "EN";
}

std::string getMessage(std::string_view key) {
    return std::string(textTable(key).find(key, messageLanguage).value_or(key));
}

std::string getTowerName(std::string_view id) {
    return id.empty() ? std::string() : getMessage(text("TowerName_", id));
}

std::string getTowerNameByString(std::string_view value) {
    return value.starts_with('T') ? getTowerName(value) : std::string(value);
}

std::string getObjectiveText(std::string_view id, std::string_view prop1, std::string_view prop2) {
    const std::string words = getMessage(text(id, "_Describe"));
    if (prop1.empty()) return words;
    const std::string first = getTowerNameByString(prop1);
    return prop2.empty() ? fillText(words, first) : fillText(words, first, getTowerNameByString(prop2));
}

std::string getMailAge(int64_t seconds) {
    if (seconds <= 60) return getMessage("MailTimeJust");
    if (seconds < 3600) return fillText(getMessage("MailTimeNMin"), seconds / 60);
    if (seconds < 86400) return fillText(getMessage("MailTimeNHour"), seconds / 3600);
    return fillText(getMessage("MailTimeNDay"), seconds / 86400);
}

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
