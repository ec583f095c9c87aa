#include "tests/battle/KindField.h"

class PaceTest : public KindField {
protected:
    /// Seconds between two strikes. Nothing makes a beam quicker.
    static double promised(const Tower& fighter) {
        return fighter.csv().Type == 7 ? fighter.skill(AttackKind::Basic).csv.CD : fighter.getCD();
    }
    /// Basic attacks for each that was due, over some time: what he does may make him faster.
    double keeps(Tower& fighter) {
        constexpr int ATTACKS = 20;
        int& counted = fighter.skill(AttackKind::Trigger).mTriggerCount;
        double due = 0;
        for (int attacks = -1, step = 0; attacks < ATTACKS && step < 3000; ++step) {
            if (attacks >= 0) due += 1 / 60. / promised(fighter);
            counted = 0;
            const double power = fighter.getNowPower();
            steps(1);
            // Each strike gives power, also of those whose attacks are not counted.
            attacks += fighter.kind->countsAttacks() ? counted : fighter.getNowPower() > power;
        }
        return ATTACKS / due;
    }
};

/// However little faster a weapon or a square makes them.
TEST_F(PaceTest, HeroesStrikeAsOftenAsTheyPromise) {
    for (int type = 1; type <= 15; ++type)
        for (const char* step : {"S1T1", "S4T1", "S4T2"})
            for (const char* square : {"", "rg3"}) {
                lay(4, {{91, 98}}).changeStatus(BattleStatus::Start);
                if (*square) battle->map->createRoadGrid(square, *battle->map->getGrid(85));
                Tower& fighter = build(3, 85, hero(type, {text(type, "B1", step)}));
                stand(type == 13 ? ROAD + MapPoint{140, 0} : ROAD); // he does not shoot at his own feet
                EXPECT_NEAR(keeps(fighter), 1, 0.02)
                    << type << step << ' ' << square << " promises " << promised(fighter);
            }
}
