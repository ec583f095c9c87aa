#include "tests/battle/Dummy.h"
#include "tests/battle/KindField.h"

class KindEggplantTest : public KindField {};

TEST_F(KindEggplantTest, GhostsOfTheSecondBranchStrikeTheFrightenedHardest) {
    for (const char* fan : {"12B1S3T1", "12B1S3T2"}) {
        Tower& fighter = build(1, 84, hero(12, {fan}));
        const auto target = make<Dummy>();
        fighter.setTarget(target.get());
        fighter.kind->normalSkillAttack(1);
        seconds(2);
        EXPECT_EQ(target->hit.critMode, fan[7] == '2' ? CritMode::OnAfraid : CritMode::Roll);
    }
}

TEST_F(KindEggplantTest, WhoUsesASkillNearHimIsSilencedWithAllAroundHim) {
    Tower& fighter = build(1, 85, hero(12));
    const float y = fighter.getPosition().y;
    Monster &caster = stand(ROAD), &near = standBody({ROAD.x, y + 200}), &far = standBody({ROAD.x, y + 201});
    const auto silent = [](const Monster& one) { return one.buffExist(StatusKind::NoSkill); };
    battle->towers->judgeWhetherSilent(caster);
    EXPECT_FALSE(silent(caster)) << "not from the first build level";
    fighter.upGradeFree();
    battle->towers->judgeWhetherSilent(far);
    EXPECT_FALSE(silent(caster));
    battle->towers->judgeWhetherSilent(caster);
    EXPECT_TRUE(silent(caster) && silent(near));
    EXPECT_FALSE(silent(far));
    seconds(20);
    EXPECT_EQ(fighter.skill(AttackKind::Trigger).mTriggerCount, 0) << "his attacks do not lead to it";

    build(2, 85, hero(12, {"", "12B2S3T2"}));
    Monster& infected = stand(ROAD);
    battle->towers->judgeWhetherSilent(infected);
    EXPECT_FALSE(infected.canUseSkill()) << "he also passes it on";
}

TEST_F(KindEggplantTest, GhostsHauntTheRoadForAsLongAsHeCasts) {
    using enum StatusKind;
    for (const auto& [hat, fear] :
         {std::pair{"12B3S1T1", Fear}, std::pair{"12B3S3T1", None}, std::pair{"12B3S3T2", FearBack}}) {
        SCOPED_TRACE(hat);
        Tower& fighter = build(3, FAR, hero(12, {"", "", hat}));
        Monster& monster = stand({ROAD.x + 150, ROAD.y});
        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill(ROAD));
        seconds(2);
        EXPECT_EQ(monster.buffExist(fear), fear != None);
        EXPECT_EQ(monster.canMove(), fear != None);
        EXPECT_EQ(lost(monster) > 0, fear == None);
        EXPECT_TRUE(fighter.isCasting());
        seconds(4);
        EXPECT_FALSE(fighter.isCasting());
        kill(monster);

        fillPower(fighter);
        ASSERT_TRUE(fighter.useSkill({ROAD.x, ROAD.y - 80}));
        seconds(0.7);
        EXPECT_FALSE(fighter.isCasting()) << "beside the road";
        fighter.disappear();
    }
}
