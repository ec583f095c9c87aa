#include "tables/TableReader.h"
#include "tables/Tables.h"

#include <gmock/gmock.h>

#include <set>

namespace {
const MonsterRow& monster(std::string_view id) { return tables().MonsterCsv.at(id); }

/// Every id here has a row; one of at most one character means none.
void expectEffects(std::initializer_list<std::string> effects) {
    for (const std::string& id : effects)
        EXPECT_TRUE(id.size() <= 1 || tables().MonsterEffectCsv.find(id)) << "no effect " << id;
}
}

TEST(Table, WordsAreEnumerators) {
    struct Row {
        MonsterType Type = col("Type", {"Normal", "Elite", "Boss"});
    };
    ListTable<Row> table{"Ranks"};
    table.read("Rank\n$Type_s\nBoss\n", "Ranks.csv");
    EXPECT_EQ(table[0].Type, MonsterType::Boss);
    EXPECT_THAT([&] { table.read("Rank\n$Type_s\nBoss\nboss\n", "Ranks.csv"); },
                testing::ThrowsMessage<std::exception>(testing::HasSubstr("\"boss\"")));
}

TEST(MonsterTables, MonstersGrowWithTheirLevel) {
    MonsterRow row = monster("M00001");
    row.HP = row.DdgLevel = 100;
    row.HPperLevel = row.DdgLevelPerLevel = 0.15;
    EXPECT_EQ(row.hp(1), 115) << "a whole result that the plain product just misses";
    EXPECT_EQ(row.dodge(2), 130);
    for (const auto& [level, speed] :
         std::map<int, double>{{-1, 0}, {0, 12.5}, {4, 62.5}, {15, 200}, {99, 200}})
        EXPECT_EQ(monsterSpeed(level), speed) << level;
}

TEST(MonsterTables, EveryMonsterWalksAndHasItsCounters) {
    for (const MonsterRow& row : tables().MonsterCsv) {
        SCOPED_TRACE(row.ID);
        EXPECT_TRUE(row.ModelFile.ends_with(armatureFile("", row.ModelID)));
        EXPECT_GT(row.Cost, 0) << "the goal takes no other hurt";
        for (const int trait : {row.BeiKe, row.JianSu, row.FanYin, row.XuanYun, row.KeBuff}) {
            bool countered = !trait;
            for (int tower = 1; tower <= 15; ++tower)
                countered |= tables().Restrain.find({trait, tower}) != nullptr;
            EXPECT_TRUE(countered) << trait;
        }
        // A level ends only when all have walked or died, and hidden ones are hard to hit.
        bool walks = monsterSpeed(row.MoveSpeedLevel) > 0;
        for (const MonsterSkillRow* skill : row.skills())
            walks |= skill->BuffProperty == StatusKind::Sandworm && skill->Trigger == SkillTrigger::Schedule
                     && monsterSpeed(row.MoveSpeedLevel + int(skill->Delta)) >= 25 && skill->Duration >= 7
                     && skill->CoolDown <= 15;
        EXPECT_TRUE(walks);
    }
}

TEST(MonsterTables, SkillsCanBeCast) {
    for (const MonsterSkillRow& skill : tables().MonsterSkillCsv) {
        SCOPED_TRACE(skill.ID);
        expectEffects(
            {skill.CasterFrontEffect, skill.CasterBackEffect, skill.TargetEffect, skill.TargetEffect02});
        for (const std::string& effect : splitList(skill.IdleEffect)) expectEffects({effect});
        EXPECT_TRUE(skill.SummonID.empty() || tables().MonsterCsv.find(skill.SummonID));

        EXPECT_EQ(skill.Type == MonsterSkillType::Trait, skill.Trigger == SkillTrigger::None);
        EXPECT_EQ(skill.Type == MonsterSkillType::Summon, skill.SummonNum > 0);
        EXPECT_TRUE(skill.Type != MonsterSkillType::Debuff || skill.TargetType == SkillTarget::Tower);
        EXPECT_TRUE(skill.CasterType != SkillCaster::OneCaster || !skill.CasterAnimation.empty());
        EXPECT_TRUE(skill.BuffAnimation.empty() || skill.Duration > 0);
        // The attack interval is divided by 1 + Delta.
        EXPECT_TRUE(skill.BuffProperty != StatusKind::Speed || skill.Delta > -1);
    }
}

TEST(MonsterTables, HandbookShowsFamilies) {
    const auto families = monsterFamilies();
    ASSERT_GT(families.size(), 4u);
    std::set<int> classes;
    for (const auto& family : families) {
        EXPECT_LE(family.size(), 3u) << family[0]->ID;
        EXPECT_TRUE(classes.insert(family[0]->Class).second) << family[0]->ID << " stands in two places";
    }
}

TEST(MonsterTables, EndlessRunsHaveMonstersOfEachKindAndTier) {
    for (const char* kind : {"Normal", "Elite", "Boss", "Eboss"})
        for (int tier = 1; tier <= 3; ++tier) EXPECT_FALSE(endlessPool(kind, tier).empty()) << kind << tier;
}

TEST(MonsterTables, EffectsHavePictureOrSound) {
    for (const EffectRow& effect : tables().MonsterEffectCsv) {
        SCOPED_TRACE(effect.ID);
        EXPECT_EQ(effect.Path.empty(), effect.Name.empty());
        EXPECT_TRUE(!effect.Path.empty() || !effect.Sound.empty());
        EXPECT_TRUE(effect.SoundEvent.empty() || !effect.Sound.empty());
        EXPECT_EQ(effect.AttachType == AttachPlace::Bone, !effect.AttachBone.empty());
    }
}

TEST(MonsterTables, ObstaclesFillTheirCells) {
    for (const ObstacleRow& block : tables().BlockCsv) {
        SCOPED_TRACE(block.ID);
        EXPECT_EQ(block.GridNumber, block.Width / 80 * (block.Height / 80));
        expectEffects({block.Animation1, block.Animation2, block.HitEffect});
        EXPECT_TRUE(block.AfterSkill.size() <= 1 || tables().AfterSkill.find(block.AfterSkill));
        EXPECT_TRUE(block.FriendlyArmy.empty() || tables().BlockInteraction.find(block.FriendlyArmy));
        if (block.IsInteractionOrNot < BlockKind::Lever) continue;
        // Levers and traps sound by the effect of their own id.
        const EffectRow* sound = tables().MonsterEffectCsv.find(block.ID);
        EXPECT_TRUE(sound && !sound->Sound.empty());
        EXPECT_TRUE(block.Animation2.empty() == (block.IsInteractionOrNot == BlockKind::Lever));
    }
}
