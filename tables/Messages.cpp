/*
 * Finds the words of a message key in the current language and fills in their numbers. The start
 * of the key chooses the text table; if the words hold a percent sign, numbersIn() collects the
 * numbers from the rules or from the row that the key describes. The getters for objectives and
 * mail ages go through getMessage() too, then put in values that only their callers know. A key
 * without words comes back as it is.
 */
#include "tables/Messages.h"

#include "tables/Rules.h"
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
    // The first match wins, so a prefix that begins with another one has to stand before it.
    for (const auto& [prefix, table] : tablesByPrefix)
        if (key.starts_with(prefix)) return tables().*table;
    return tables().LangOtherCsv;
}

/// Numbers that goods tell of themselves.
std::vector<int> numbersIn(const GoodsRow& goods) {
    if (const ToolRow* const tool = tables().ToolCsv.find(goods.ToolsID)) return {int(tool->toolEff1)};
    const ShopPackageRow* const pack = tables().ShopPackageCsv.find(goods.ToolsID);
    if (!pack) return {goods.BuyNumber, goods.GiftNumber};
    std::vector<int> counts;
    // Empty places of the pack are skipped, so the counts that follow move up and must meet the
    // places of the text in that order.
    for (const PackItem& item : pack->items)
        if (item.type != PackItemType::None) counts.push_back(item.count);
    counts.push_back(MORNING); // when they can be bought again
    return counts;
}

/// Numbers that a text tells of a rule, or of the row that it describes.
std::vector<int> numbersIn(std::string_view key) {
    // Whole keys are looked up here before the prefixes below are tried. The numbers stand in the
    // order in which the text uses them.
    static const std::map<std::string_view, std::vector<int>> RULES{
        {"HintCorpsItemNotEnough", {EVENING}},
        {"HintEnough", {MOST_STAMINA}},
        {"HintNameLen", {LONGEST_NAME}},
        {"HintNoEnergy2", {STAMINA_GIFTS[0].first, STAMINA_GIFTS[0].second}},
        {"HintNoEnergy3", {STAMINA_GIFTS[1].first, STAMINA_GIFTS[1].second}},
        {"HintNoEnergy4", {STAMINA_GIFTS[2].first, STAMINA_GIFTS[2].second}},
        {"HintRaidRefresh_1", {TRIES_PRICE}},
        {"HintUiNewMail_1", {MOST_MAILS, MAIL_DAYS}},
        {"HintUiPvp_Reward_1", {EVENING}},
        {"Hintpvp02", {EVENING}},
        {"tips1", {STAMINA_SECONDS / 60}},
    };
    if (const auto rule = RULES.find(key); rule != RULES.end()) return rule->second;

    // Without an underscore, npos + 1 wraps to 0 and the id is the whole key.
    const std::string id(key.substr(key.find('_') + 1));
    if (key.starts_with("AchivementDescription_"))
        for (const AchievementRow& row : tables().AchievementCsv)
            if (row.AchievementID == id) return {row.Condition1};
    if (key.starts_with("TaskDescription_"))
        if (const TaskRow* const task = tables().TaskCsv.find(std::stoi(id)))
            return {!task->Start.empty() ? task->reward.count // its name tells what to do
                    : task->Condition2   ? task->Condition2
                                         : task->Condition1};
    if (key.starts_with("ShopItemName_"))
        if (const GoodsRow* const goods = findGoods(id)) return {goods->BuyNumber};
    if (key.starts_with("ShopItemDescription_"))
        if (const GoodsRow* const goods = findGoods(id)) return numbersIn(*goods);
    for (const ToolRow& tool : tables().ToolCsv)
        if (tool.ExplanationKey == key) return {int(tool.toolEff1)};
    // Here the id stands before the underscore, not after it.
    if (const KillPropRow* const gift = tables().KillPropCsv.find(std::string(key.substr(0, key.find('_')))))
        return {int(gift->EffectData)};
    return {};
}

/// "15,000"
std::string grouped(int number) {
    std::string digits = text(number);
    // The index is signed so that it can fall below 0 and end the loop. For 1234567 the commas go
    // in at 4 and then at 1, from the back, so that those already set do not shift the next place.
    for (auto end = int(digits.size()) - 3; end > 0; end -= 3) digits.insert(size_t(end), 1, ',');
    return digits;
}
}

const char* systemLanguage() {
    // The first variable that is set and not empty decides alone, even if a later one names
    // another language.
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* locale = getenv(variable); locale && *locale)
            return std::string_view(locale).starts_with("zh") ? "CN" : "EN";
    return "EN";
}

std::string getMessage(std::string_view key) {
    const auto words = textTable(key).find(key, messageLanguage);
    if (!words || words->find('%') == words->npos) return std::string(words.value_or(key));
    std::vector<std::string> numbers;
    // When there are no numbers, the places stay in the text, and a caller such as getMailAge()
    // can fill them afterwards.
    for (const int number : numbersIn(key)) numbers.push_back(grouped(number));
    return detail::fillText(*words, numbers);
}

std::string getTowerName(std::string_view id) {
    return id.empty() ? std::string() : getMessage(text("TowerName_", id));
}

std::string getTowerNameByString(std::string_view value) {
    // Parameters of objectives are tower ids or plain values: one that begins with T becomes a
    // name, while "3" stays "3".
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
    // Units are whole and rounded down: 119 seconds are 1 minute, 7199 are 1 hour. Exactly 60
    // still count as just now.
    if (seconds < 3600) return fillText(getMessage("MailTimeNMin"), seconds / 60);
    if (seconds < 86400) return fillText(getMessage("MailTimeNHour"), seconds / 3600);
    return fillText(getMessage("MailTimeNDay"), seconds / 86400);
}

std::string detail::fillText(std::string_view pattern, const std::vector<std::string>& values) {
    std::string filled;
    auto value = values.begin();
    for (size_t i = 0; i < pattern.size(); ++i) {
        const std::string_view place = pattern.substr(i, 2);
        // Both kinds of place take the next value as text. Places beyond the last value stay as
        // they are, and so does a percent sign before anything else.
        if (value != values.end() && (place == "%d" || place == "%s")) {
            filled += *value++;
            // Skips the letter of the place. What was filled in is not searched again, so a value
            // may itself contain "%d".
            ++i;
        } else {
            filled += pattern[i];
        }
    }
    return filled;
}
