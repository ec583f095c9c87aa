#include "src/battle/Formula.h"
#include "tables/Rules.h"

#include <gmock/gmock.h>

TEST(Formula, HitsByChance) {
    struct Case {
        double hit, dodge, critical;
        double criticals, misses; ///< expected shares
    };
    for (const auto& [hit, dodge, critical, criticals, misses] :
         {Case{9500, 0, 0, 0, 0.05}, Case{9500, 4500, 0.2, 0.2, 0.5}, Case{20000, 0, 0.8, 0.5, 0},
          Case{1000, 2000, 0, 0, 1}, Case{1000, 2000, 0.3, 0.3, 0.7}}) {
        Random random(3);
        int count[4] = {};
        for (int i = 0; i < 20'000; ++i) ++count[int(Formula::Hit(random, hit, dodge, critical))];
        EXPECT_NEAR(count[int(HitResult::Critical)] / 20'000.0, criticals, 0.02);
        EXPECT_NEAR(count[int(HitResult::Miss)] / 20'000.0, misses, 0.02);
    }
}

TEST(Formula, DefenceStaysBetweenOneAndAHundredPercent) {
    const auto damage = [](double defence, HitResult result) {
        Random random(1);
        double sum = 0;
        for (int i = 0; i < 10'000; ++i) sum += Formula::Damage(random, {1000, 0}, defence, 0, result, 0.5);
        return sum / 10'000;
    };
    EXPECT_NEAR(damage(-20, HitResult::Hit), 495, 3);
    EXPECT_NEAR(damage(50, HitResult::Critical), 375, 3);
    EXPECT_EQ(damage(150, HitResult::Hit), 0);
    EXPECT_EQ(damage(0, HitResult::Miss), 0);
}

TEST(Formula, NumberRules) {
    EXPECT_EQ(Formula::countCritPer(0, 3), 0);
    EXPECT_DOUBLE_EQ(Formula::countCritPer(100, 1), 0.33);
    EXPECT_EQ(Formula::CalcScore4OneMonster(100, 50, 50, 50, true, 2000), 20 * MOST_KILL_FACTOR);
    EXPECT_EQ(Formula::countPvpHurt({0, 0}, 10, 10, false), 1);
    EXPECT_DOUBLE_EQ(Formula::countPvpHurt({110, 0}, 100, 10, false), 0.0826 * 121 * 2 / 3);
    EXPECT_DOUBLE_EQ(Formula::getBombABlockHurt(Formula::Blow::Weak, 100, 2005, 50), 260);
    EXPECT_EQ(Formula::getRockCdTimer("4"), 0);
}
