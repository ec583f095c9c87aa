#include "tables/Tables.h"

#include <gmock/gmock.h>
#include <set>

using testing::ElementsAre;
using testing::Pair;

TEST(SkillTables, EveryCharacterHasThreeSkillsInThreeBranchesOfFiveLevels) {
    const auto& skills = tables().TowerSkillCsv;
    int row = 0;
    for (const TowerSkillRow& skill : skills) {
        SCOPED_TRACE(skill.SkillID);
        const int level = row % 5 + 1, branch = row / 5 % 3, kind = row / 15 % 3 + 1;
        const std::string family = skill.SkillID.substr(0, skill.SkillID.size() - 4);
        EXPECT_EQ(skill.SkillID, skillID(family, branch, level));
        EXPECT_EQ(skill.SkillFamily, branch);
        EXPECT_EQ(int(skill.SkillType), kind);
        EXPECT_EQ(skill.CostNumber, kind == 3 ? 100 : 0);
        EXPECT_TRUE(skill.PDamage == 0 || skill.MDamage == 0);

        // Levels differ in strength, never in kind: buffs and zones come in runs of five.
        const TowerSkillRow& first = skills.at(skillID(family, branch, 1));
        const auto buffs = skill.buffs(), firstBuffs = first.buffs();
        ASSERT_EQ(buffs.size(), firstBuffs.size());
        for (size_t i = 0; i < buffs.size(); ++i) {
            EXPECT_EQ(buffs[i]->effect(), firstBuffs[i]->effect());
            EXPECT_EQ(std::stoi(buffs[i]->ID.substr(2)) - std::stoi(firstBuffs[i]->ID.substr(2)), level - 1);
        }
        EXPECT_TRUE(skill.AfterSkill.empty() || skill.AfterSkill.ends_with(char('0' + level)));
        EXPECT_NO_THROW(skill.effects()) << "no such zone";
        EXPECT_EQ(skill.AttackAnimation, first.AttackAnimation);
        EXPECT_EQ(skill.BulletEffect, first.BulletEffect);
        ++row;
    }
    EXPECT_EQ(row % 45, 0);
}

TEST(SkillTables, AimsFollowTheirShape) {
    std::vector<std::string> odd;
    for (const TowerSkillRow& skill : tables().TowerSkillCsv) {
        if (skill.SkillType != AttackKind::Active) continue;
        if (skill.SkillRange != (skill.TargateRange == AimShape::Circle)) odd.push_back(skill.SkillID);
    }
    EXPECT_THAT(odd, ElementsAre("AKamiKaze0105")) << "a circle that may be aimed anywhere";
}

TEST(SkillTables, AttacksAreSplit) {
    TowerSkillRow skill = tables().TowerSkillCsv.at("greens_basicattack0001");
    skill.PDamage = skill.MDamage = 0.5;
    const struct {
        bool doubleAttack;
        int strike;
        double physical, magic, damage;
    } cases[]{
        {false, 1, 100, 50, 150}, {false, 2, 40, 20, 150}, {true, 1, 60, 30, 90}, {true, 2, 40, 20, 60}};
    for (const auto& [doubleAttack, strike, physical, magic, damage] : cases) {
        SCOPED_TRACE(text(doubleAttack, strike));
        const Attack part = skill.getAtt(doubleAttack, strike, {200, 100});
        EXPECT_DOUBLE_EQ(part.physical, physical);
        EXPECT_DOUBLE_EQ(part.magic, magic);
        EXPECT_DOUBLE_EQ(skill.getDamage(doubleAttack, strike, {200, 100}), damage);
    }
}

TEST(SkillTables, EffectsToLoadIncludeTheZone) {
    EXPECT_THAT(
        tables().TowerSkillCsv.at("ACallGhost0002").effects(),
        ElementsAre("eff_eggplant_ASummonGhost", "OniSummon_Hit", "eff_eggplant_ASummonGhost_Bullet"));
    EXPECT_THAT(
        tables().TowerSkillCsv.at("gunner_basicattack0103").effects(),
        ElementsAre("eff_gunner_BasicAttack", "Bullet_Hit", "Ex_RoadGrid_Speed", "Ex_RoadGrid_Speed"));
}

TEST(SkillTables, BuffsCanWork) {
    for (const TowerBuffRow& buff : tables().TowerBuff) {
        SCOPED_TRACE(buff.ID);
        EXPECT_TRUE(buff.Type == 3 || buff.Type == 0 || buff.Target == 2) << "strikes its own caster";
        EXPECT_TRUE(buff.effect() != BuffEffect::Power || (buff.Number > 0 && !buff.SustainEffect.empty()))
            << "power comes with its effect only";
        EXPECT_TRUE(buff.effect() != BuffEffect::MorphBoom || !buff.TriggerEffect.empty());
    }
}
