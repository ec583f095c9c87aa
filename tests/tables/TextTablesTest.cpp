#include "src/tables/Messages.h"
#include "src/tables/Tables.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

namespace {
/// The text that a player of that language reads.
std::string message(const char* language, std::string_view key) {
    const std::string before = std::exchange(messageLanguage, language);
    std::string text = getMessage(key);
    messageLanguage = before;
    return text;
}

/// All that the first group of the pattern matches, in order.
std::vector<std::string> findAll(const std::string& text, const std::regex& pattern) {
    return {std::sregex_token_iterator(text.begin(), text.end(), pattern, 1), {}};
}
}

TEST(TextTables, SayEverythingInBothLanguages) {
    const std::vector<std::pair<const TextTable*, size_t>> rows{
        {&tables().LangHintCsv, 358},
        {&tables().LangMonsterCsv, 296},
        {&tables().LangTowerCsv, 1691},
    };
    const std::set<std::string_view> blank{""};
    // Callers fill these places in their order; all other texts are shown as they stand.
    const std::map<std::string, std::string> keysByPlaces{
        {"%d", "HintBuyEnergy2 HintCharacterLevel1 HintCharacterLevel2 HintDailyBuyEnergy HintGatherStar "
               "HintKilltype_10004 HintKilltype_10005 HintKilltype_10006 HintKilltype_10007 "
               "HintKilltype_10008 HintKilltype_10009 HintKilltype_10010 HintNotEnoughGold "
               "HintNotEnoughItem HintRestrictionBuy HintSalesShop HintShopItem HintTollgate "
               "HintUnlockEquipUpgrade HintUnlockWeaponOil Hintpvp01 Hintpvp04"},
        {"%d%d", "HintBuyEnergy1 HintBuyGold HintKilltype_10001 HintKilltype_10002 HintKilltype_10003 "
                 "HintNotEnoughStamina"},
        {"%s%d", "Hintpvp03"},
    };
    std::map<std::string, std::string, std::less<>> places;
    for (const auto& [expected, keys] : keysByPlaces)
        for (const std::string& key : splitAll(keys, ' ')) places[key] = expected;

    size_t withPlaces = 0;
    for (const auto& [table, size] : rows) {
        EXPECT_EQ(table->size(), size) << table->name();
        for (const std::string_view key : table->keys()) {
            const auto expected = places.find(key);
            withPlaces += expected != places.end();
            for (const char* language : {"CN", "EN"}) {
                const std::string words(table->find(key, language).value());
                EXPECT_EQ(words.empty(), blank.contains(key)) << language << " " << key;
                std::string found;
                for (const std::string& place : findAll(words, std::regex("(%[a-z])"))) found += place;
                EXPECT_EQ(found, expected == places.end() ? "" : expected->second) << key << ": " << words;
            }
        }
    }
    EXPECT_EQ(withPlaces, places.size());
}

TEST(TextTables, NameAllThatPlayersMeet) {
    std::vector<std::string> keys;
    const auto expect = [&](std::initializer_list<const char*> families, const std::string& id) {
        for (const char* family : families) keys.push_back(family + id);
    };
    for (const TowerRow& tower : tables().TowerCsv)
        for (const std::string& id : {tower.ID, tower.UpgradeMaterial})
            expect({"TowerName_", "TowerDescription_"}, id);
    for (const TowerSkillRow& skill : tables().TowerSkillCsv)
        expect({"TowerSkillName_", "TowerSkillDescription_"}, skill.SkillID);
    for (const MonsterRow& monster : tables().MonsterCsv) {
        if (!monster.IsAtlas) continue;
        expect({"MonsterName_"}, monster.ID);
        for (const MonsterSkillRow* skill : monster.skills()) expect({"MonsterSkillDescription_"}, skill->ID);
    }
    for (const KilltypeRow& award : tables().KilltypeCsv) expect({"HintKilltype_"}, award.ID);

    for (const std::string& key : keys) EXPECT_NE(getMessage(key), key);
}

TEST(TextTables, HoldTheKeysThatTheCodeNames) {
    const std::set<std::string> neverShown{"HintInvalidPurchase", "HintAlreadyDelivery"};
    // Code may also name what numbered keys begin with.
    const auto isHint = [](const std::string& name) {
        const auto& keys = tables().LangHintCsv.keys();
        return std::any_of(keys.begin(), keys.end(), [&](std::string_view key) {
            return key.starts_with(name) && (key == name || std::isdigit(key[name.size()]));
        });
    };
    for (const char* room : {"src", "server"}) {
        if (!std::filesystem::exists(room)) continue;
        for (const auto& file : std::filesystem::recursive_directory_iterator(room)) {
            if (!file.is_regular_file()) continue;
            std::ifstream stream(file.path());
            const std::string code(std::istreambuf_iterator<char>(stream), {});
            for (const std::string& key : findAll(code, std::regex("getMessage\\(\"(.+?)\"\\)")))
                EXPECT_NE(getMessage(key), key) << file;
            for (const std::string& key : findAll(code, std::regex("\"(Hint\\w+)\"")))
                EXPECT_TRUE(neverShown.contains(key) || isHint(key)) << file << ": " << key;
        }
    }
}

TEST(Messages, ComeFromTheTableOfTheirKey) {
    const struct {
        const char *key, *chinese, *english;
    } cases[]{
        {"HintReLogin", "网络错误，请重新登录", "Network error, please re-login"},
        {"TowerName_T0401", "花生枪手", "Peanut Gunner"},
        {"TowerName_T0104_1", "洋葱剑士", "Onion Swordsman"},
        {"TowerName_T0104_4", "洋葱剑士+3", "Onion Swordsman+3"},
        {"MonsterName_M00113", "蜂蜜大熊", "Honey Bear"},
        {"", "", ""},
        // No such row, or one that its key does not lead to.
        {"Hint", "Hint", "Hint"},
        {"hintReLogin", "hintReLogin", "hintReLogin"},
        {"TowerName_T1601_pi", "TowerName_T1601_pi", "TowerName_T1601_pi"},
        {"TowerSkillDescription_M00216_2", "TowerSkillDescription_M00216_2",
         "TowerSkillDescription_M00216_2"},
    };
    for (const auto& [key, chinese, english] : cases) {
        EXPECT_EQ(message("CN", key), chinese);
        EXPECT_EQ(message("EN", key), english);
        EXPECT_EQ(message("FR", key), key) << "no text in that language";
    }
}

TEST(Messages, NameCharactersInObjectives) {
    EXPECT_EQ(getTowerNameByString("T0401"), "花生枪手");
    EXPECT_EQ(getTowerNameByString("1000"), "1000");
    EXPECT_EQ(getTowerNameByString(""), "");
    EXPECT_EQ(getTowerName(""), "");
}

TEST(Messages, TakeValuesInTheirPlaces) {
    EXPECT_EQ(fillText("At %s you were %d.", "20:00", 7), "At 20:00 you were 7.");
    EXPECT_EQ(fillText("%d of %d", 3), "3 of %d");
    EXPECT_EQ(fillText("%s!", "50%d", 8), "50%d!") << "a value is no pattern, and the second has no place";
    EXPECT_EQ(fillText("100% of %d%", 15000.0), "100% of 15000%");
}
