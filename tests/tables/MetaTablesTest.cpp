#include "tables/Prizes.h"
#include "tables/Tables.h"

#include <gmock/gmock.h>

#include <set>

using testing::ElementsAre;

namespace {
bool isItem(RewardType type, const std::string& item) {
    switch (type) {
    case RewardType::Tower: return tables().TowerCsv.find(item);
    case RewardType::Tool: return tables().ToolCsv.find(item);
    case RewardType::TowerPieces: return tables().TowerPieces.find(item);
    case RewardType::Equipment: return tables().EquipCsv.find(item);
    case RewardType::Material: return tables().Material.find(item);
    case RewardType::Pack: return tables().ShopPackageCsv.find(item);
    default: return item.empty();
    }
}
void expectReward(const Reward& reward) {
    EXPECT_TRUE(isItem(reward.type, reward.item)) << reward.item;
    EXPECT_EQ(reward.count > 0, reward.type != RewardType::None);
}
}

TEST(MetaTables, RewardsCanBeGiven) {
    for (const TaskRow& task : tables().TaskCsv) {
        SCOPED_TRACE(task.TaskID);
        if (task.TaskSystem == TaskKind::Activity) {
            EXPECT_EQ(task.reward.type, RewardType::ActivityPoints);
            EXPECT_TRUE(task.JumpMap >= JumpTarget::WorldMap && task.JumpMap <= JumpTarget::Stamina);
        } else {
            expectReward(task.reward);
        }
        EXPECT_GT(task.Condition1, 0);
        EXPECT_EQ(!task.Start.empty(), task.TaskID >= 106 && task.TaskID <= 123);
    }
    for (int points = 20; points <= 100; points += 20)
        for (const Reward& reward : tables().ActiveRewardCsv.at(std::to_string(points)).rewards)
            expectReward(reward);
    for (int day = 1; day <= 14; ++day) expectReward(tables().DailyRewardCsv.at(day).reward);
    for (const AchievementRow& level : tables().AchievementCsv) expectReward(level.reward);
}

TEST(MetaTables, TasksCountOneKindOfMonster) {
    for (const auto& [task, model] :
         std::map<int, const char*>{{128, "Bear"}, {129, "Witch"}, {130, "Scorpion"}, {131, "Snail"}}) {
        const MonsterRow& monster =
            tables().MonsterCsv.at("M" + padded(tables().TaskCsv.at(task).TaskType3, 5));
        EXPECT_EQ(monster.Type, MonsterType::Boss);
        EXPECT_THAT(monster.ModelID, testing::HasSubstr(model));
    }
    for (const int task : {306, 307, 308})
        EXPECT_EQ(tables().MonsterCsv.at("M" + padded(tables().TaskCsv.at(task).TaskType3, 5)).Type,
                  MonsterType::Normal);
}

TEST(MetaTables, AchievementsHaveThreeLevels) {
    std::set<int> groups;
    for (const AchievementRow& row : tables().AchievementCsv) groups.insert(row.GroupID);
    for (const int group : groups)
        for (int level = 1; level <= 3; ++level)
            EXPECT_TRUE(tables().AchievementCsv.find({group, level})) << group;
}

TEST(MetaTables, MoneyBuysThroughChargePoints) {
    const auto expectPoint = [](const std::string& id, int price) {
        EXPECT_EQ(tables().ChargePointCsv.at(id).Point, std::to_string(price)) << id;
    };
    for (const auto* shop : {&tables().NormalShop, &tables().SalesShop, &tables().GiftPackCsv})
        for (const GoodsRow& row : *shop) {
            if (row.UseType == PriceType::Money) expectPoint(row.ID, row.UseNumber);
            EXPECT_TRUE(row.BuyType != GoodsType::Tool || tables().ToolCsv.find(row.ToolsID));
            EXPECT_TRUE(row.BuyType != GoodsType::ToolPack || tables().ShopPackageCsv.find(row.ToolsID));
        }
    for (const TreasureRow& draw : tables().Treasure)
        if (draw.CostType == DrawPrice::Money) expectPoint(draw.ID, draw.CostCount);
}

TEST(MetaTables, PacksHoldItems) {
    for (const ShopPackageRow& pack : tables().ShopPackageCsv)
        for (const PackItem& item : pack.items) {
            SCOPED_TRACE(pack.PackageID + " " + item.id);
            EXPECT_EQ(item.count > 0, item.type != PackItemType::None);
            switch (item.type) {
            case PackItemType::Tool: EXPECT_TRUE(tables().ToolCsv.find(item.id)); break;
            case PackItemType::Tower: EXPECT_TRUE(tables().TowerCsv.find(item.id)); break;
            case PackItemType::TowerPieces: EXPECT_TRUE(tables().TowerPieces.find(item.id)); break;
            case PackItemType::Equipment: EXPECT_TRUE(tables().EquipCsv.find(unpackEquip(item.id).ID)); break;
            default: EXPECT_EQ(item.id, "");
            }
        }
}

TEST(MetaTables, LevelsAndBandsIncludeTheirEnds) {
    int start = 0, last = 0;
    for (const RoleExpRow& row : tables().RoleExp) {
        for (const int inside : {0, row.ExpRequired - 1}) {
            EXPECT_EQ(playerLevel(start + inside).level, row.ItemLevel);
            EXPECT_EQ(playerLevel(start + inside).inside, inside);
        }
        start += row.ExpRequired;
        last = row.ItemLevel;
    }
    EXPECT_EQ(mostExperience(), start - 1);
    EXPECT_EQ(playerLevel(9'999'999).level, last);

    for (const PvpRankRow& band : tables().PvpRank)
        for (const int rank : {band.RankingTag1, band.RankingTag2}) EXPECT_EQ(&pvpRankBand(rank), &band);
    EXPECT_NO_THROW(pvpRankBand(999'999));
    EXPECT_THROW(pvpRankBand(0), std::out_of_range);

    const int offers = int(tables().EnergyPrice.size());
    for (int n = 1; n <= offers; ++n) EXPECT_EQ(staminaOffer(n)->Times, n);
    EXPECT_FALSE(staminaOffer(offers + 1));
}

TEST(MetaTables, SoldiersGrowAndDress) {
    for (int level = 1; level <= 90; ++level) {
        const CorpsEquipRow& dress = corpsEquip(1, level);
        EXPECT_TRUE(dress.Type == 1 && dress.LevelStart < level && level <= dress.LevelEnd) << level;
    }
    EXPECT_THROW(corpsEquip(1, 91), std::out_of_range);

    for (const CorpsRow& row : tables().Corps) {
        SCOPED_TRACE(row.ID);
        EXPECT_GT(row.attack().base, 0);
        EXPECT_TRUE(row.PDefence.base > 0 && row.MDefence.base > 0) << "damage is divided by them";
        const TowerRow* const lord = tables().TowerCsv.find(row.ID);
        EXPECT_TRUE(!lord || row.AtkType == lord->AtkType);
    }
}

TEST(MetaTables, RandomNamesAreShort) {
    size_t first = 0, last = 0, englishFirst = 0, englishLast = 0;
    for (const NameRow& name : tables().NameCsv) {
        EXPECT_EQ(name.MidName, tables().NameCsv[0].MidName);
        first = std::max(first, decodeUtf8(name.FirstName).size());
        last = std::max(last, decodeUtf8(name.LastName).size());
        englishFirst = std::max(englishFirst, name.EnglishFirst.size());
        englishLast = std::max(englishLast, name.EnglishLast.size());
    }
    EXPECT_LE(first + 1 + last, 8u);
    EXPECT_LE(englishFirst + englishLast, 8u);
}

/// What goes out with a code must come back as the same, whatever else has that code.
TEST(MetaTables, CodesOfPrizesAreReadAsTheyWereWritten) {
    for (const auto where : {&PrizeCodes::mail, &PrizeCodes::gift, &PrizeCodes::offer, &PrizeCodes::drop})
        for (const std::string id : {"gold", "Diamonds", "strength", "merit", "DJ012", "T0101", "T0101_pi",
                                     "1B1S1T1", "Material_03_01"})
            EXPECT_EQ(idOf(where, codeOf(id, where), id), id);
}
