#include "src/battle/towers/TowerBuffSkill.h"
#include "tests/battle/TowerField.h"

class TowerBuffTest : public TowerField {
protected:
    static constexpr MapPoint ROAD{360, 40};

    void SetUp() override {
        TowerField::SetUp();
        caster = &build(3);
    }
    void apply(const TowerBuffRow& row, Target& target, AttackKind source = AttackKind::Active) {
        applyBuff(row, source, *caster, battle->random, target);
    }
    /// One that lasts and always works.
    static TowerBuffRow sure(BuffEffect effect) {
        for (TowerBuffRow row : tables().TowerBuff)
            if (row.effect() == effect && row.Time > 0) {
                row.Percent = 0;
                return row;
            }
        throw std::logic_error("no such buff");
    }
    static double lost(const Monster& monster) { return monster.mMaxHp - monster.getHp(); }

    Tower* caster = nullptr;
};

TEST_F(TowerBuffTest, EachGivesItsStatus) {
    using enum StatusKind;
    for (const auto& [effect, status] : {std::pair{BuffEffect::Burn, Burn},
                                         {BuffEffect::SlowByPercentNoColor, SlowByPercentNoColor},
                                         {BuffEffect::SlowByPercent, SlowByPercent},
                                         {BuffEffect::PDefence, PDefence},
                                         {BuffEffect::MDefence, MDefence},
                                         {BuffEffect::AntiCritLv, AntiCritLv},
                                         {BuffEffect::HitAddPower, HitAddPower},
                                         {BuffEffect::Squash, Squash},
                                         {BuffEffect::Dizzy, Dizzy},
                                         {BuffEffect::Move, Move},
                                         {BuffEffect::NoSkill, NoSkill},
                                         {BuffEffect::Fear, Fear},
                                         {BuffEffect::Rope, Rope},
                                         {BuffEffect::NoSkillInfect, NoSkillInfect},
                                         {BuffEffect::Morph, Morph},
                                         {BuffEffect::MorphCrit, MorphCrit},
                                         {BuffEffect::MorphBoom, MorphBoom},
                                         {BuffEffect::SavingPot, SavingPot}}) {
        SCOPED_TRACE(wordOf(status));
        Monster &monster = place(ROAD), &boss = place(ROAD, "M00113");
        const TowerBuffRow row = sure(effect);
        apply(row, monster, AttackKind::Trigger);
        apply(row, boss, AttackKind::Trigger);
        EXPECT_TRUE(monster.buffExist(status));
        EXPECT_FALSE(boss.buffExist(status));
        apply(row, boss);
        EXPECT_TRUE(boss.buffExist(status)) << "only an active skill reaches a boss";
        apply(row, *caster);
        EXPECT_FALSE(caster->buffExist(status)) << "nothing weakens a tower";
    }
}

TEST_F(TowerBuffTest, ChangesAddUpOrReplaceEachOther) {
    using enum StatusKind;
    Monster& monster = place(ROAD);
    for (const char* id : {"a", "b"})
        for (const BuffEffect effect : {BuffEffect::Burn, BuffEffect::SlowByPercent}) {
            TowerBuffRow row = sure(effect);
            row.ID = id;
            row.Number = -0.1;
            apply(row, monster);
        }
    EXPECT_NEAR(lost(monster), 0.2 * caster->getDamage(AttackKind::Active, 1), 1e-6);
    EXPECT_NEAR(monster.stats().mCurrentSpeed, 0.9 * monsterSpeed(monster.csv.MoveSpeedLevel), 1e-6);

    TowerBuffRow freeze = sure(BuffEffect::FreezeSlowed);
    apply(freeze, monster);
    EXPECT_TRUE(monster.buffExist(Freeze));
    Monster& fast = place(ROAD);
    apply(freeze, fast);
    EXPECT_FALSE(fast.buffExist(Freeze));

    apply(sure(BuffEffect::Morph), monster);
    apply(sure(BuffEffect::SavingPot), monster);
    EXPECT_FALSE(monster.buffExist(Morph));
    EXPECT_TRUE(monster.buffExist(SavingPot) && monster.buffExist(PDefence));

    monster.propertyChange({.kind = Hide, .duration = 9, .tag = "Buff_Monster1"}, AttackKind::Basic);
    monster.propertyChange({.kind = Speed, .duration = 9, .tag = "Buff_Monster1"}, AttackKind::Basic);
    TowerBuffRow end = freeze;
    end.Flag = int(BuffEffect::EndHide) % 100;
    apply(end, monster);
    EXPECT_TRUE(!monster.buffExist(Hide) && monster.buffExist(Speed));
    end.Flag = int(BuffEffect::EndBuffs) % 100;
    apply(end, monster);
    EXPECT_TRUE(!monster.buffExist(Speed) && monster.buffExist(SavingPot));
}

TEST_F(TowerBuffTest, PushesBackAndSometimesToTheStart) {
    TowerBuffRow push = sure(BuffEffect::Burn);
    push.Type = 2;
    push.Number = 1;
    for (const auto& [effect, chance, back] : {std::tuple{BuffEffect::MoveBack, 0.0, 1},
                                               {BuffEffect::MoveFarBack, 0.0, 1},
                                               {BuffEffect::MoveFarBack, 1.0, 3}}) {
        Monster& monster = battle->monsters->spawnMonster("M00001", 1, 1, {0, 1000}, false);
        monster.moveForward(3 * CELL);
        const MapPoint from = monster.getPosition();
        push.Flag = int(effect) % 100;
        push.Percent = chance;
        apply(push, monster);
        EXPECT_NEAR(distance(monster.getPosition(), from), back * CELL, 0.1);
    }
}

TEST_F(TowerBuffTest, AChangedOneBlastsOnceAtItsDeathOrInTheEnd) {
    const TowerBuffRow row = sure(BuffEffect::MorphBoom);
    const double damage = caster->getDamage(AttackKind::Active, 1);
    for (const bool dies : {false, true}) {
        Monster &changed = place(ROAD), &near = place({ROAD.x + 30, ROAD.y}),
                &far = place({ROAD.x + 200, ROAD.y});
        const Ref<Monster> held = &changed;
        apply(row, changed);
        if (dies) changed.beAttackByHurt(nullptr, AttackKind::Obstacle, 1e9, "");
        EXPECT_NEAR(lost(near), dies ? damage : 0, 1e-6);
        seconds(row.Time + 0.1);
        EXPECT_NEAR(lost(near), damage, 1e-6);
        EXPECT_EQ(lost(far), 0);
        EXPECT_TRUE(dies || std::abs(lost(changed) - damage) < 1e-6);
        EXPECT_FALSE(changed.buffExist(StatusKind::MorphBoom));
        for (Monster* monster : {&changed, &near, &far}) monster->remove();
    }
}
