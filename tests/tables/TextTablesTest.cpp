#include "tables/Messages.h"
#include "tables/Rules.h"
#include "tables/Tables.h"

#include <gmock/gmock.h>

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

/// Expects a number that stands in the text of a key itself, "1,000" or "1000".
void expectNumber(const std::string& key, int number) {
    for (const char* language : {"CN", "EN"}) {
        const std::string words = message(language, key);
        const std::string plain = std::regex_replace(words, std::regex("(\\d)(,|，)(?=\\d)"), "$1");
        EXPECT_THAT(findAll(plain, std::regex("(\\d+)")), testing::Contains(std::to_string(number))) << key;
    }
}
}

TEST(TextTables, SayEverythingInBothLanguages) {
    const TextTable* const all[]{&tables().LangHintCsv,        &tables().LangMonsterCsv,
                                 &tables().LangTowerCsv,       &tables().LangEquipCsv,
                                 &tables().LangMaterialCsv,    &tables().LangTaskCsv,
                                 &tables().LangAchievementCsv, &tables().LangOtherCsv};
    const std::set<std::string_view> blank{"", "Activity20004", "Activity20006", "usercenter"};
    // Callers fill these places in their order; all other texts are shown as they stand.
    const std::map<std::string, std::string> keysByPlaces{
        {"%d", "HintBuyEnergy2 HintCharacterLevel1 HintCharacterLevel2 HintDailyBuyEnergy HintGatherStar "
               "HintLevelUp HintLocked HintHardWaits HintUiSettlement_Extra HintUnlockBag HintKilltype_10004 "
               "HintKilltype_10005 "
               "HintKilltype_10006 HintKilltype_10007 "
               "HintKilltype_10008 HintKilltype_10009 HintKilltype_10010 HintNotEnoughGold "
               "HintNotEnoughItem HintRestrictionBuy HintSalesShop HintShopItem HintTollgate "
               "HintUnlockEquipUpgrade HintUnlockWeaponOil Hintpvp01 Hintpvp04 "
               "MailTimeNMin MailTimeNHour MailTimeNDay ChallengeChance_2 ChallengeChance_3 Raid_Times "
               "RaidGainGold UnlockTollgate ActivityUnlock Shopitem_TimeLimit TreasureOff "
               "BuyItemShortCut BuyItemShortCut_2 "
               "TG005_Describe TG006_Describe TG007_Describe TG009_Describe TG015_Describe "
               "TG016_Describe TG017_Describe TG018_Describe TG021_Describe"},
        {"%d%d", "HintBuyEnergy1 HintBuyGold HintKilltype_10001 HintKilltype_10002 HintKilltype_10003 "
                 "HintNotEnoughStamina ChallengeChance_4"},
        {"%s%d", "Hintpvp03 TG010_Describe TG011_Describe Bonus5_Describe"},
        {"%d%s", "TG020_Describe"},
        {"%s", "TG013_Describe TG019_Describe Bonus3_Describe ShareTemplate_T003 ShareTemplate_T005 "
               "ShareTemplate_T007 ShareTemplate_T008"},
        {"%s%s", "TG012_Describe TG014_Describe ShareTemplate_T001"},
        {"#", "MailTemplate_T001"},
    };
    // Levels write their numbers as texts, so that both kinds of places take them.
    const std::set<std::string_view> textsInEnglish{"TG016_Describe", "TG017_Describe", "TG018_Describe",
                                                    "TG021_Describe"};
    std::map<std::string, std::string, std::less<>> places;
    for (const auto& [expected, keys] : keysByPlaces)
        for (const std::string& key : splitAll(keys, ' ')) places[key] = expected;

    const std::regex place("(%[a-z]|#)");
    size_t withPlaces = 0;
    for (const TextTable* table : all) {
        for (const std::string_view key : table->keys()) {
            const auto expected = places.find(key);
            withPlaces += expected != places.end();
            for (const char* language : {"CN", "EN"}) {
                const std::string words = message(language, key);
                EXPECT_EQ(words.empty(), blank.contains(key)) << language << " " << key;
                std::string found;
                for (const std::string& each : findAll(words, place)) found += each;
                const bool asText = language == std::string_view("EN") && textsInEnglish.contains(key);
                EXPECT_EQ(found, asText ? "%s" : expected == places.end() ? "" : expected->second) << key;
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

    for (const TaskRow& task : tables().TaskCsv) {
        if (task.TaskSystem == TaskKind::Daily) expect({"TaskName_"}, text(task.TaskID));
        expect({"TaskDescription_"}, text(task.TaskID));
    }
    for (const AchievementRow& level : tables().AchievementCsv)
        expect({"AchivementName_", "AchivementDescription_"}, level.AchievementID);
    for (const TollgateDropRow& drop : tables().TollgateDrop)
        if (drop.IsPieces == DropKind::Material) expect({"MaterialName_", "MaterialDescribe_"}, drop.ID);

    for (const auto* goods : {&tables().NormalShop, &tables().SalesShop, &tables().GiftPackCsv})
        for (const GoodsRow& row : *goods) expect({"ShopItemName_", "ShopItemDescription_"}, row.ID);
    for (const TreasureRow& draw : tables().Treasure)
        if (draw.CostType == DrawPrice::Money) expect({"ShopItemName_"}, draw.ID);
    for (const auto& family : killPropFamilies()) {
        const std::string stem = family[0]->ID.substr(0, family[0]->ID.size() - 3);
        for (const char* ending : {"_Name", "_Describe"}) {
            keys.push_back(stem + ending);
            for (const KillPropRow* item : family) keys.push_back(item->ID + ending);
        }
    }

    for (const MissionRow& mission : tables().MissionCsv)
        if (!mission.ID.empty()) keys.push_back(mission.ID + "_Describe");
    for (const BonusRow& bonus : tables().BonusCsv) keys.push_back(bonus.ID + "_Describe");
    for (const TollgateRow& level : tables().TollgateScv)
        expect({isEventLevel(level.ID) ? "Activity" : "TollgateName_"},
               isEventLevel(level.ID) ? text(level.ID) : level.MapID);
    for (const EndlessRankRow& band : tables().EndlessRank) expect({"MailTemplate_"}, band.MailTemplate);
    for (int tip = 1; tip <= tables().globalCsv.at(1).TipsNumber; ++tip) expect({"tips"}, text(tip));
    for (int world = 1; world <= 3; ++world) expect({"WorldName"}, text(world));

    for (const std::string& key : keys) EXPECT_NE(getMessage(key), key);
}

TEST(TextTables, NameEquipmentBySteps) {
    std::set<std::string> names;
    for (const EquipRow& piece : tables().EquipCsv) {
        const std::string key = "EquipName_" + piece.ID, base = "EquipName_" + piece.EquipProto;
        const std::string step = piece.ID.substr(piece.EquipProto.size());
        for (const char* language : {"CN", "EN"}) {
            std::string name = message(language, base);
            if (!step.empty()) name += text(language == std::string_view("EN") ? " +" : "+", step.substr(1));
            EXPECT_EQ(message(language, key), name);
            EXPECT_NE(message(language, key), key);
            EXPECT_EQ(message(language, key + "Describe"), message(language, base + "Describe"));
            EXPECT_TRUE(names.insert(name).second) << "two pieces are called " << name;
        }
    }
    for (const MaterialRow& material : tables().Material) {
        const EquipRow* const piece = shardEquip(material.ID);
        if (!piece) continue;
        for (const auto& [language, shard] : {std::pair{"CN", "碎片"}, {"EN", " Shard"}})
            EXPECT_EQ(message(language, "MaterialName_" + material.ID),
                      message(language, "EquipName_" + piece->ID) + shard);
    }
}

TEST(TextTables, NameHeroesBySteps) {
    for (const TowerRow& tower : tables().TowerCsv) {
        const size_t line = tower.ID.find('_');
        const int step = line == std::string::npos ? 1 : std::stoi(tower.ID.substr(line + 1));
        for (const char* language : {"CN", "EN"}) {
            const std::string name = message(language, "TowerName_" + tower.Prototype);
            EXPECT_EQ(message(language, "TowerName_" + tower.ID),
                      step == 1 ? name : text(name, "+", step - 1));
            EXPECT_EQ(message(language, "TowerName_" + tower.UpgradeMaterial),
                      name + (language == std::string_view("EN") ? " Shard" : "碎片"));
            EXPECT_EQ(message(language, "TowerDescription_" + tower.ID),
                      message(language, "TowerDescription_" + tower.Prototype));
        }
    }
}

TEST(TextTables, AgreeWithTheTablesThatTheyDescribe) {
    for (const TaskRow& task : tables().TaskCsv) {
        if (task.reward.type != RewardType::TowerPieces) continue;
        const char* const family = task.Start.empty() ? "TaskName_" : "TaskDescription_";
        EXPECT_THAT(getMessage(text(family, task.TaskID)),
                    testing::HasSubstr(getTowerName(task.reward.item)));
    }
    for (const GoodsRow& pack : tables().GiftPackCsv)
        for (const PackItem& item : tables().ShopPackageCsv.at(pack.ToolsID).items) {
            if (item.type != PackItemType::Equipment) continue;
            EXPECT_THAT(getMessage("ShopItemDescription_" + pack.ID),
                        testing::HasSubstr(getMessage("EquipName_" + item.id)));
        }
}

TEST(TextTables, TellTheNumbersOfRulesAndRows) {
    for (const auto& [key, told] : std::map<std::string, int>{
             {"HintEnough", MOST_STAMINA},
             {"ShopItemName_RefreshCard_5", tables().NormalShop.at("RefreshCard_5").BuyNumber},
             {"ShopItemDescription_Dmd_206", tables().NormalShop.at("Dmd_206").GiftNumber},
             {"ShopItemDescription_Time_5", MORNING},
             {"ShopItemDescription_IndianOil_M", int(tables().ToolCsv.at("DJ014").toolEff1)},
             {"DragProtect001_Describe", int(tables().KillPropCsv.at("DragProtect001").EffectData)},
             {"AchivementDescription_1113", tables().AchievementCsv.at({1041, 2}).Condition1},
             {"TaskDescription_106", tables().TaskCsv.at(106).reward.count},
             {"TaskDescription_125", tables().TaskCsv.at(125).Condition2},
             {"TaskDescription_301", tables().TaskCsv.at(301).Condition1}})
        expectNumber(key, told);
    EXPECT_THAT(getMessage("ShopItemDescription_Gold_204"), testing::ContainsRegex("[0-9],000"));
    EXPECT_EQ(getMessage("TaskDescription_%d"), "TaskDescription_%d") << "a finished text, from anywhere";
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
    const std::regex member("member\\(\"\\w+\"\\)"), shown("getMessage\\(\"(.+?)\"\\)"),
        hint("\"(Hint\\w+)\"");
    for (const char* room : {"src", "server"}) {
        if (!std::filesystem::exists(room)) continue;
        for (const auto& file : std::filesystem::recursive_directory_iterator(room)) {
            if (!file.is_regular_file()) continue;
            std::ifstream stream(file.path());
            std::string code(std::istreambuf_iterator<char>(stream), {});
            if (code.find("getMessage(\"") == code.npos && code.find("\"Hint") == code.npos) continue;
            code = std::regex_replace(code, member, "");
            for (const std::string& key : findAll(code, shown)) EXPECT_NE(getMessage(key), key) << file;
            for (const std::string& key : findAll(code, hint))
                EXPECT_TRUE(neverShown.contains(key) || isHint(key)) << file << ": " << key;
        }
    }
}

TEST(Messages, ComeFromTheTableOfTheirKey) {
    const Tables& t = tables();
    for (const auto& [key, table] : std::map<const char*, const TextTable*>{
             {"HintReLogin", &t.LangHintCsv},
             {"TowerName_T0104_4", &t.LangTowerCsv},
             {"MonsterName_M00113", &t.LangMonsterCsv},
             {"EquipName_9B3S4T1_3", &t.LangEquipCsv},
             {"MaterialName_Material_04_01", &t.LangMaterialCsv},
             {"TaskName_136", &t.LangTaskCsv},
             {"AchivementName_1018", &t.LangAchievementCsv},
             {"TollgateName_A", &t.LangOtherCsv},
             {"", &t.LangOtherCsv},
         }) {
        for (const char* language : {"CN", "EN"})
            EXPECT_EQ(message(language, key), table->find(key, language)) << key;
        EXPECT_EQ(message("FR", key), key) << "no text in that language";
    }
    // No such row, or one that its key does not lead to.
    for (const char* key : {"Hint", "hintReLogin", "AchievementName_1018", "TowerName_T1601_pi"})
        EXPECT_EQ(message("EN", key), key);
}

TEST(Messages, NameCharactersInObjectives) {
    const std::string peanut = getMessage("TowerName_T0401");
    EXPECT_EQ(getTowerNameByString("T0401"), peanut);
    EXPECT_EQ(getTowerNameByString("1000"), "1000");
    EXPECT_EQ(getTowerNameByString(""), "");
    EXPECT_EQ(getTowerName(""), "");

    const auto words = [](const char* id) { return getMessage(text(id, "_Describe")); };
    EXPECT_EQ(getObjectiveText("Bonus5", "T0401", "2"), fillText(words("Bonus5"), peanut, 2));
    EXPECT_EQ(getObjectiveText("TG018", "700", ""), fillText(words("TG018"), 700));
    EXPECT_EQ(getObjectiveText("TG005", "", "3"), words("TG005")) << "no second value without a first";
}

TEST(Messages, TellTheAgeOfMails) {
    const auto age = [](const char* unit, int count) { return fillText(getMessage(unit), count); };
    const std::string now = getMessage("MailTimeJust");
    for (const auto& [seconds, words] : std::map<int64_t, std::string>{{-5, now},
                                                                       {60, now},
                                                                       {61, age("MailTimeNMin", 1)},
                                                                       {3599, age("MailTimeNMin", 59)},
                                                                       {3600, age("MailTimeNHour", 1)},
                                                                       {86399, age("MailTimeNHour", 23)},
                                                                       {86400, age("MailTimeNDay", 1)},
                                                                       {200000, age("MailTimeNDay", 2)}})
        EXPECT_EQ(getMailAge(seconds), words);
}

TEST(Messages, TakeValuesInTheirPlaces) {
    EXPECT_EQ(fillText("At %s you were %d.", "20:00", 7), "At 20:00 you were 7.");
    EXPECT_EQ(fillText("%d of %d", 3), "3 of %d");
    EXPECT_EQ(fillText("%s!", "50%d", 8), "50%d!") << "a value is no pattern, and the second has no place";
    EXPECT_EQ(fillText("100% of %d%", 15000.0), "100% of 15000%");
}
