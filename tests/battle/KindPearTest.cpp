#include "tests/battle/Dummy.h"
#include "tests/battle/KindField.h"

class KindPearTest : public KindField {
protected:
    Tower& boxer(const char* slot1 = "", const char* slot2 = "", const char* slot3 = "") {
        return build(3, FAR, hero(9, {slot1, slot2, slot3}));
    }
};

TEST_F(KindPearTest, SomePunchesStunAndCriticalOnesWeaken) {
    struct Case {
        const char* glove;
        Struck struck;
        StatusKind status;
    };
    const Struck miss{Struck::None, HitResult::Miss}, critical{Struck::Alive, HitResult::Critical},
        kill{Struck::Killed, HitResult::Critical};
    for (const auto& [glove, struck, status] :
         {Case{"9B1S3T1", miss, StatusKind::Dizzy}, Case{"9B1S3T1", kill, StatusKind::None},
          Case{"9B1S3T2", miss, StatusKind::None}, Case{"9B1S3T2", critical, StatusKind::PDefence}}) {
        Tower& fighter = boxer(glove);
        const auto target = make<Dummy>();
        target->answer = struck;
        for (int i = 0; i < 400; ++i) { // one in twenty stuns
            fighter.setTarget(target.get());
            fighter.kind->normalSkillAttack(1);
        }
        EXPECT_EQ(target->statuses.empty() ? StatusKind::None : target->statuses[0], status) << glove;
    }
}

TEST_F(KindPearTest, TheIronFistSquashesAllAroundItsTarget) {
    for (const char* bowl : {"9B2S3T1", "9B2S3T2"}) {
        Tower& fighter = boxer("", bowl);
        Monster &aimed = stand(ROAD), &near = stand({ROAD.x + 56, ROAD.y}),
                &apart = stand({ROAD.x + 80, ROAD.y}), &far = stand({ROAD.x + 81, ROAD.y});
        fighter.setTarget(&aimed);
        fighter.kind->triggerSkillAttack();
        EXPECT_TRUE(aimed.buffExist(StatusKind::Squash) && near.buffExist(StatusKind::Squash));
        EXPECT_EQ(apart.buffExist(StatusKind::Squash), bowl[6] == '2')
            << "that of the second branch is wider";
        EXPECT_FALSE(far.buffExist(StatusKind::Squash));
        for (Monster* monster : {&aimed, &near, &apart, &far}) kill(*monster);
    }
}

TEST_F(KindPearTest, TheVortexSendsAllBackWhomItHasHeld) {
    const size_t before = inFlight();
    const MapPoint start{40, ROAD.y};
    Monster &early = stand(start), &late = stand(start), &apart = stand(start);
    for (Monster* monster : {&early, &late, &apart}) monster->moveForward(300);
    early.setAllPosition({ROAD.x - 50, ROAD.y});
    late.setAllPosition({ROAD.x - 60, ROAD.y});
    apart.setAllPosition({ROAD.x + 60, ROAD.y});
    Tower& fighter = boxer();
    fillPower(fighter);
    ASSERT_TRUE(fighter.useSkill({ROAD.x + 30, ROAD.y - 30})); // it lies in the middle of the cell
    seconds(0.65);
    EXPECT_FALSE(early.canMove());
    EXPECT_TRUE(late.canMove() && apart.canMove());
    fighter.sell();
    early.setAllPosition({ROAD.x - 70, ROAD.y});
    late.setAllPosition(ROAD);
    seconds(0.8);
    EXPECT_FALSE(early.canMove() || late.canMove());
    const double walked = early.way.mPathDistance;
    seconds(0.8);
    EXPECT_EQ(early.way.mPathDistance, walked - 240);
    EXPECT_EQ(late.way.mPathDistance, walked - 240);
    EXPECT_EQ(apart.way.mPathDistance, walked);
    EXPECT_TRUE(early.canMove() && late.canMove());
    seconds(1);
    EXPECT_EQ(inFlight(), before);
}

TEST_F(KindPearTest, ThereIsNoVortexBesideTheMap) {
    Tower& fighter = boxer();
    const size_t before = inFlight();
    fillPower(fighter);
    ASSERT_TRUE(fighter.useSkill({641, 300}));
    seconds(1.2);
    EXPECT_FALSE(fighter.isCasting());
    EXPECT_EQ(inFlight(), before);
}
