#include "tables/Tables.h"

#include <gmock/gmock.h>
#include <set>

using testing::ElementsAre;
using testing::Pair;

TEST(SkillTables, EveryCharacterHasThreeSkillsInThreeBranchesOfFiveLevels) {
    const auto& skills = tables().TowerSkillCsv;
    ASSERT_EQ(skills.size(), 675u);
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
}

TEST(SkillTables, ColumnsAreFilledWhereTheyShould) {
    const std::pair<std::string TowerSkillRow::*, int> cases[]{
        {&TowerSkillRow::AttackEffect, 160},       {&TowerSkillRow::BulletEffect, 350},
        {&TowerSkillRow::MonsterHitedEffect, 330}, {&TowerSkillRow::MonsterStatusChangeEffect, 50},
        {&TowerSkillRow::SkillEffectChange, 60},   {&TowerSkillRow::SpecialHitedEffect, 15},
        {&TowerSkillRow::WeaponEffName, 210},      {&TowerSkillRow::TowerBuff, 405},
        {&TowerSkillRow::AfterSkill, 80},
    };
    for (const auto& [column, filled] : cases)
        EXPECT_EQ(
            std::count_if(tables().TowerSkillCsv.begin(), tables().TowerSkillCsv.end(),
                          [column = column](const TowerSkillRow& row) { return !(row.*column).empty(); }),
            filled);
}

TEST(SkillTables, SkillsHoldTheirNumbers) {
    // The rule of a family, or the one row that breaks it.
    const struct {
        const char* skill;
        double TowerSkillRow::*column;
        double value;
    } cases[]{
        {"mage_basicattack0003", &TowerSkillRow::CD, 1.8},
        {"potato_basicattack0204", &TowerSkillRow::CD, 1},
        {"chestnut_basicattack0104", &TowerSkillRow::CD, 0.885},
        {"eggplant_basicattack0001", &TowerSkillRow::ZoppyEnergy, 1.25},
        {"eggplant_basicattack0101", &TowerSkillRow::ZoppyEnergy, 1.1},
        {"PChainBullet0005", &TowerSkillRow::ZoppyEnergy, 5},
        {"PAxeWave0204", &TowerSkillRow::PDamage, 3},
        {"AShotGun0203", &TowerSkillRow::PDamage, 8},
        {"AIceNova0104", &TowerSkillRow::MDamage, 4.6},
        {"potato_basicattack0104", &TowerSkillRow::Range, 2.15},
        {"PIronFist0203", &TowerSkillRow::DamageRange, 1},
        {"AThunderSlash0004", &TowerSkillRow::ChainNumber, 7},
        {"ATeleport0104", &TowerSkillRow::ChainNumber, 4},
        {"ABulletStorm0203", &TowerSkillRow::MonsterHitDamage, -0.7},
        {"swordsman_basicattack0104", &TowerSkillRow::MonsterHitDamage, 0.6},
        {"ATitanOfPower0203", &TowerSkillRow::BulletSpeed, 0.06},
    };
    for (const auto& [skill, column, value] : cases)
        EXPECT_DOUBLE_EQ(tables().TowerSkillCsv.at(skill).*column, value) << skill;

    EXPECT_EQ(tables().TowerSkillCsv.at("ABulletStorm0004").AttackAnimationLoops, 18);
    EXPECT_EQ(tables().TowerSkillCsv.at("AThrowAxe0103").Casting, CastEnd::AfterPlays);
    EXPECT_EQ(tables().TowerSkillCsv.at("AThrowAxe0204").Casting, CastEnd::ByCharacter);
    EXPECT_EQ(tables().TowerSkillCsv.at("cherry_basicattack0203").animationEndings().size(), 3u);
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
    EXPECT_EQ(skill.reach(), 3.5);
    EXPECT_EQ(skill.blindReach(), 1.5);
    EXPECT_EQ(tables().TowerSkillCsv.at("PTripleShoot0001").blindReach(), 0);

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

TEST(SkillTables, BuffsHoldTheirNumbers) {
    const struct {
        const char* skill;
        size_t place;
        BuffEffect effect;
        double number, time, percent;
    } cases[]{
        {"PSmite0201", 0, BuffEffect::Dizzy, 0, 3, 0}, // the first level holds longest
        {"PSmite0202", 0, BuffEffect::Dizzy, 0, 1.5, 0},
        {"PSmite0204", 1, BuffEffect::Power, 15, 0, 0},
        {"PPenetratingIce0203", 0, BuffEffect::FreezeSlowed, 0, 1.9, 0}, // before the slow of the same hit
        {"PPenetratingIce0203", 1, BuffEffect::SlowByPercent, -0.4, 3.7, 0},
        {"AIceNova0204", 0, BuffEffect::Burn, -0.2, 0, 0},
        {"PThrowRope0204", 0, BuffEffect::Rope, 0.25, 4.5, 0},
        {"ATeleport0203", 0, BuffEffect::MoveFarBack, 4, 0, 0.12},
        {"PShapeI0104", 0, BuffEffect::MorphBoom, 0.6, 6, 0},
        {"PTrueEye0204", 2, BuffEffect::MDefence, -0.35, 2, 0},
        {"AZoppySon0104", 1, BuffEffect::Crit, 0.22, 10, 0},
        {"ARainOfFire0203", 0, BuffEffect::Fear, 0, 2, 0.2},
    };
    for (const auto& [skill, place, effect, number, time, percent] : cases) {
        SCOPED_TRACE(skill);
        const TowerBuffRow& buff = *tables().TowerSkillCsv.at(skill).buffs().at(place);
        EXPECT_EQ(buff.effect(), effect);
        EXPECT_DOUBLE_EQ(buff.Number, number);
        EXPECT_DOUBLE_EQ(buff.Time, time);
        EXPECT_DOUBLE_EQ(buff.Percent, percent);
    }
    const TowerBuffRow& restraint = tables().TowerBuff.at("TB00706");
    EXPECT_EQ(restraint.effect(), BuffEffect::Move);
    EXPECT_EQ(restraint.Time, 3);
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

TEST(SkillTables, ZonesHurtByTheirPlacer) {
    const AfterSkillRow& fire = tables().AfterSkill.at("ASRainofFire3");
    EXPECT_EQ(fire.sustain, 10);
    EXPECT_EQ(fire.hurtCD, 0.3);
    EXPECT_DOUBLE_EQ(fire.hitDamage(200), 20);
    EXPECT_EQ(tables().AfterSkill.at("AFlyingAxe3").hurtCD, 0.34);
    EXPECT_EQ(tables().AfterSkill.at("AKamiKaze1").XiGuai, ZoneMode::Launch);

    const AfterSkillRow& syrup = tables().AfterSkill.at("OSyrup");
    EXPECT_EQ(syrup.hitDamage(200), 0);
    EXPECT_EQ(syrup.SpecialNumber, -0.3);
}
